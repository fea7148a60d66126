const { createApp, reactive, ref } = Vue
const schools = ['江州大学', '江州理工大学', '复旦大学', '浙江大学']
const places = [
  ['浙江省', ['杭州市', '宁波市']],
  ['江苏省', ['南京市', '苏州市']],
].map(([label, children]) => ({
  value: label,
  label,
  children: children.map((name) => ({ value: name, label: name })),
}))
// Far down a list, what is looked for moves the page, too.
const far = Array.from({ length: 15 }, (_, at) => ({ value: `${at}`, label: `云山 ${at + 1} 区` }))
const jobs = [
  { key: 'tech', title: '技术类', selectable: false, children: [{ key: 'fe', title: '前端开发' }] },
  { key: 'pm', title: '产品类', children: [{ key: 'apm', title: '产品经理' }] },
]

createApp({
  setup() {
    const form = reactive({ cities: [], skills: [], tags: [] })
    const found = ref([])
    const find = (text) =>
      setTimeout(() => (found.value = schools.filter((name) => text && name.includes(text))), 300)
    window.answers = () => form
    return { form, places, allPlaces: [...far, ...places], jobs, found, find }
  },
  template: `
<a-form :model="form" style="max-width:800px;padding:20px">
  <a-form-item label="姓名" required><a-input v-model="form.name" allow-clear /></a-form-item>
  <a-form-item label="性别"><a-radio-group v-model="form.gender" :options="[{label:'男',value:'M'},{label:'女',value:'F'}]" /></a-form-item>
  <a-form-item label="出生日期"><a-date-picker v-model="form.birthday" /></a-form-item>
  <a-form-item label="毕业年月"><a-month-picker v-model="form.graduation" /></a-form-item>
  <a-form-item label="在校时间"><a-range-picker v-model="form.study" /></a-form-item>
  <a-form-item label="最高学历"><a-select v-model="form.degree" placeholder="请选择" :options="['专科','本科','硕士','博士']" /></a-form-item>
  <a-form-item label="毕业院校"><a-auto-complete v-model="form.school" :data="found" @search="find" placeholder="请输入" /></a-form-item>
  <a-form-item label="籍贯"><a-cascader v-model="form.home" path-mode :options="places" placeholder="请选择" /></a-form-item>
  <a-form-item label="意向岗位"><a-tree-select v-model="form.job" :data="jobs" placeholder="请选择" /></a-form-item>
  <a-form-item label="期望城市"><a-select v-model="form.cities" multiple :options="['北京','上海','杭州','深圳']" /></a-form-item>
  <a-form-item label="掌握技能"><a-checkbox-group v-model="form.skills" :options="['JavaScript','Python']" /></a-form-item>
  <a-form-item label="服从调剂"><a-switch v-model="form.flexible" /></a-form-item>
  <a-form-item label="实习月数"><a-input-number v-model="form.months" /></a-form-item>
  <a-form-item label="面试时间"><a-time-picker v-model="form.time" format="HH:mm" /></a-form-item>
  <a-form-item label="沟通能力"><a-slider v-model="form.talk" /></a-form-item>
  <a-form-item label="个人简介"><a-textarea v-model="form.about" /></a-form-item>
  <a-button type="primary" @click="window.wasSent = true">提交</a-button>
</a-form>
<a-form :model="form" layout="vertical" style="width:400px;padding:20px 20px 900px">
  <a-form-item label="生源地"><a-cascader v-model="form.origin" :options="allPlaces" placeholder="省 / 市" allow-search /></a-form-item>
  <a-form-item label="调剂岗位"><a-tree-select v-model="form.other" :data="jobs" placeholder="请选择岗位" allow-search :filter-tree-node="(word, { title }) => title.includes(word)" /></a-form-item>
</a-form>`,
})
  .use(ArcoVue)
  .mount('#app')
