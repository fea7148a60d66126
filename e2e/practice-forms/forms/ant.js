const { createApp, reactive, ref } = Vue
const schools = ['江州大学', '江州理工大学', '复旦大学', '浙江大学', '浙江工业大学']
const majors = Array.from({ length: 500 }, (_, at) => ({ value: at, label: `专业 ${at}` }))
majors[377].label = '软件工程'
const places = [
  ['浙江省', ['杭州市', '宁波市']],
  ['江苏省', ['南京市', '苏州市']],
].map(([label, children]) => ({
  value: label,
  label,
  children: children.map((name) => ({ value: name, label: name })),
}))
const jobs = [
  {
    value: 'tech',
    title: '技术类',
    selectable: false,
    children: [{ value: 'fe', title: '前端开发' }],
  },
  { value: 'pm', title: '产品类', children: [{ value: 'apm', title: '产品经理' }] },
]
const options = (texts) => texts.map((value) => ({ value, label: value }))

createApp({
  setup() {
    const span = ['2026-11-02 08:00', '2026-11-02 09:00']
    const form = reactive({
      span,
      family: [{ name: '', relation: undefined }],
      cities: [],
      skills: [],
    })
    const found = ref([])
    const find = (text) =>
      setTimeout(
        () => (found.value = options(schools.filter((name) => text && name.includes(text)))),
        400,
      )
    // Its own form of a quarter can be written, and not read again.
    const quarter = ({ quarter: day }) =>
      day && `${day.slice(0, 4)}-Q${Math.ceil(day.slice(5) / 3)}`
    window.answers = () => ({ ...form, quarter: quarter(form) })
    return { form, majors, places, jobs, found, find, options, locale: antd.locales.zh_CN }
  },
  template: `
<a-config-provider :locale="locale"><a-form :label-col="{ span: 6 }" :wrapper-col="{ span: 12 }" style="max-width:900px;padding:20px">
  <a-form-item label="姓名" required><a-input v-model:value="form.name" /></a-form-item>
  <a-form-item label="手机号码"><a-input-group compact><a-select v-model:value="form.area" style="width:90px" :options="options(['+86','+852'])" /><a-input v-model:value="form.phone" style="width:200px" /></a-input-group></a-form-item>
  <a-form-item label="性别"><a-radio-group v-model:value="form.gender"><a-radio-button value="M">男</a-radio-button><a-radio-button value="F">女</a-radio-button></a-radio-group></a-form-item>
  <a-form-item label="出生日期"><a-date-picker v-model:value="form.birthday" value-format="YYYY-MM-DD" /></a-form-item>
  <a-form-item label="毕业年月"><a-date-picker v-model:value="form.graduation" picker="month" value-format="YYYY-MM" input-read-only /></a-form-item>
  <a-form-item label="毕业年份"><a-date-picker v-model:value="form.year" picker="year" value-format="YYYY" input-read-only /></a-form-item>
  <a-form-item label="在校时间"><a-range-picker v-model:value="form.study" value-format="YYYY-MM-DD" /></a-form-item>
  <a-form-item label="可面试时间"><a-date-picker v-model:value="form.meeting" show-time value-format="YYYY-MM-DD HH:mm" format="YYYY-MM-DD HH:mm" /></a-form-item>
  <a-form-item label="可面试时段"><a-range-picker v-model:value="form.span" show-time value-format="YYYY-MM-DD HH:mm" format="YYYY-MM-DD HH:mm" /></a-form-item>
  <a-form-item label="可入职季度"><a-date-picker v-model:value="form.quarter" picker="quarter" value-format="YYYY-MM" /></a-form-item>
  <a-form-item label="政治面貌"><a-select v-model:value="form.party" placeholder="请选择" :options="options(['群众','共青团员','中共党员','中共预备党员'])" /></a-form-item>
  <a-form-item label="专业"><a-select v-model:value="form.major" :options="majors" placeholder="请选择" /></a-form-item>
  <a-form-item label="毕业院校"><a-select v-model:value="form.school" show-search :filter-option="false" :options="found" @search="find" placeholder="输入搜索" /></a-form-item>
  <a-form-item label="籍贯"><a-cascader v-model:value="form.home" :options="places" placeholder="请选择" /></a-form-item>
  <a-form-item label="意向岗位"><a-tree-select v-model:value="form.job" :tree-data="jobs" placeholder="请选择" /></a-form-item>
  <a-form-item label="期望城市"><a-select v-model:value="form.cities" mode="multiple" :options="options(['北京','上海','杭州','深圳'])" /></a-form-item>
  <a-form-item label="掌握技能"><a-checkbox-group v-model:value="form.skills" :options="['JavaScript','Python']" /></a-form-item>
  <a-form-item label="服从调剂"><a-switch v-model:checked="form.flexible" /></a-form-item>
  <a-form-item label="期望月薪"><a-input-number v-model:value="form.pay" /></a-form-item>
  <a-form-item label="英语水平"><a-rate v-model:value="form.english" /></a-form-item>
  <a-form-item label="沟通能力"><a-slider v-model:value="form.talk" /></a-form-item>
  <h3>家庭成员</h3><table><thead><tr><th>成员姓名</th><th>与本人关系</th></tr></thead>
    <tbody><tr v-for="(one, at) in form.family" :key="at"><td><a-input v-model:value="one.name" /></td><td><a-select v-model:value="one.relation" style="width:120px" :options="options(['父亲','母亲'])" /></td></tr></tbody></table>
  <a @click="form.family.push({ name: '', relation: undefined })">+ 新增一行</a>
  <a-form-item label="自我评价"><a-textarea v-model:value="form.about" show-count :maxlength="200" /></a-form-item>
  <a-checkbox v-model:checked="form.agreed">我已阅读并同意 <a href="#terms" target="_blank">《隐私政策》</a></a-checkbox>
  <a-button type="primary" @click="window.wasSent = true">提交</a-button>
</a-form></a-config-provider>`,
})
  .use(antd)
  .mount('#app')
