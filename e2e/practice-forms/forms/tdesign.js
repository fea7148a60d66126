const { createApp, reactive, ref } = Vue
const all = (names) => names.map((name) => ({ label: name, value: name }))
const schools = ['江州大学', '江州理工大学', '云山学院', '石桥大学']
const places = [
  ['浙江省', ['杭州市', '宁波市', '温州市']],
  ['江苏省', ['南京市', '苏州市']],
].map(([label, children]) => ({ label, value: label, children: all(children) }))
const jobs = [
  {
    label: '技术类',
    value: 'tech',
    children: [
      { label: '前端开发', value: 'fe' },
      { label: '后端开发', value: 'be' },
    ],
  },
  { label: '产品类', value: 'pm' },
]

createApp({
  setup() {
    const form = reactive({ cities: [], skills: [], tags: [], study: [], flexible: false, talk: 0 })
    const found = ref([])
    const find = (text) =>
      setTimeout(() => {
        found.value = all(schools.filter((name) => text && name.includes(text)))
      }, 400)
    window.answers = () => form
    return { form, places, jobs, found, find, all }
  },
  template: `
<t-form label-width="120px" style="max-width:720px;padding:20px">
  <t-form-item label="姓名"><t-input v-model="form.name" /></t-form-item>
  <t-form-item label="性别"><t-radio-group v-model="form.gender"><t-radio value="M">男</t-radio><t-radio value="F">女</t-radio></t-radio-group></t-form-item>
  <t-form-item label="出生日期"><t-date-picker v-model="form.birthday" /></t-form-item>
  <t-form-item label="毕业年月"><t-date-picker v-model="form.graduation" mode="month" /></t-form-item>
  <t-form-item label="在校时间"><t-date-range-picker v-model="form.study" /></t-form-item>
  <t-form-item label="入学日期"><t-date-picker v-model="form.entry" allow-input /></t-form-item>
  <t-form-item label="最高学历"><t-select v-model="form.degree" :options="all(['本科', '硕士', '博士'])" /></t-form-item>
  <t-form-item label="民族"><t-select v-model="form.people" filterable :options="all(['汉族', '满族', '回族', '藏族'])" /></t-form-item>
  <t-form-item label="毕业院校"><t-select v-model="form.school" filterable :options="found" @search="find" placeholder="输入学校名称" /></t-form-item>
  <t-form-item label="导师"><t-auto-complete v-model="form.tutor" :options="['王老师', '李老师']" filterable /></t-form-item>
  <t-form-item label="籍贯"><t-cascader v-model="form.home" :options="places" /></t-form-item>
  <t-form-item label="意向岗位"><t-tree-select v-model="form.job" :data="jobs" /></t-form-item>
  <t-form-item label="期望城市"><t-select v-model="form.cities" multiple :options="all(['北京', '上海', '杭州', '深圳'])" /></t-form-item>
  <t-form-item label="掌握技能"><t-checkbox-group v-model="form.skills" :options="['JavaScript', 'Python']" /></t-form-item>
  <t-form-item label="特长标签"><t-tag-input v-model="form.tags" placeholder="输入后按回车添加" /></t-form-item>
  <t-form-item label="服从调剂"><t-switch v-model="form.flexible" :label="['是', '否']" /></t-form-item>
  <t-form-item label="实习月数"><t-input-number v-model="form.months" /></t-form-item>
  <t-form-item label="面试时间"><t-time-picker v-model="form.time" format="HH:mm" /></t-form-item>
  <t-form-item label="英语水平"><t-rate v-model="form.english" /></t-form-item>
  <t-form-item label="沟通能力"><t-slider v-model="form.talk" /></t-form-item>
  <t-form-item label="自我评价"><t-textarea v-model="form.about" /></t-form-item>
  <t-button @click="window.wasSent = true">提交申请</t-button>
</t-form>`,
})
  .use(TDesign.default ?? TDesign)
  .mount('#app')
