const { createApp, reactive, ref } = Vue
const schools = ['江州大学', '江州理工大学', '江州师范学院', '复旦大学', '浙江大学', '浙江工业大学']
const majors = Array.from({ length: 800 }, (_, at) => ({ value: at, label: `专业 ${at}` }))
majors[613].label = '软件工程'
const places = [
  ['浙江省', ['杭州市', '宁波市', '温州市']],
  ['江苏省', ['南京市', '苏州市']],
  ['上海市', ['浦东新区', '徐汇区']],
].map(([label, children]) => ({
  value: label,
  label,
  children: children.map((name) => ({ value: name, label: name })),
}))
const jobs = [
  {
    value: 'tech',
    label: '技术类',
    children: [
      { value: 'fe', label: '前端开发' },
      { value: 'be', label: '后端开发' },
    ],
  },
  { value: 'pm', label: '产品类', children: [{ value: 'apm', label: '产品经理' }] },
]
const suggest = (text, done) =>
  setTimeout(
    () => done(schools.filter((name) => name.includes(text)).map((value) => ({ value }))),
    300,
  )

createApp({
  setup() {
    const form = reactive({
      span: ['2026-11-02 08:00', '2026-11-02 09:00'],
      education: [{ school: '', major: '' }],
      cities: [],
      skills: [],
      files: [],
    })
    const found = ref([])
    const find = (text) => {
      setTimeout(() => (found.value = schools.filter((name) => text && name.includes(text))), 300)
    }
    window.answers = () => ({ ...form, files: form.files.map(({ name }) => name) })
    return { form, majors, places, jobs, suggest, found, find }
  },
  template: `
<el-form label-width="120px" style="max-width:760px">
  <h1>校园招聘报名表</h1>
  <el-form-item label="姓名" required><el-input v-model="form.name" placeholder="请输入" /></el-form-item>
  <el-form-item label="性别"><el-radio-group v-model="form.gender"><el-radio value="M">男</el-radio><el-radio value="F">女</el-radio></el-radio-group></el-form-item>
  <el-form-item label="出生日期"><el-date-picker v-model="form.birthday" value-format="YYYY-MM-DD" placeholder="选择日期" /></el-form-item>
  <el-form-item label="毕业年月"><el-date-picker v-model="form.graduation" type="month" value-format="YYYY-MM" placeholder="选择月份" :editable="false" /></el-form-item>
  <el-form-item label="在校时间"><el-date-picker v-model="form.study" type="daterange" value-format="YYYY-MM-DD" start-placeholder="开始日期" end-placeholder="结束日期" /></el-form-item>
  <el-form-item label="可面试时段"><el-date-picker v-model="form.span" type="datetimerange" format="YYYY-MM-DD HH:mm" value-format="YYYY-MM-DD HH:mm" /></el-form-item>
  <el-form-item label="民族"><el-select v-model="form.people" placeholder="请选择"><el-option v-for="one in ['汉族','回族','满族','藏族']" :key="one" :value="one" :label="one" /></el-select></el-form-item>
  <el-form-item label="专业"><el-select-v2 v-model="form.major" :options="majors" placeholder="请选择" /></el-form-item>
  <el-form-item label="毕业院校"><el-autocomplete v-model="form.school" :fetch-suggestions="suggest" placeholder="请输入学校" /></el-form-item>
  <el-form-item label="硕士院校"><el-select v-model="form.second" filterable remote :remote-method="find" placeholder="输入关键字搜索"><el-option v-for="one in found" :key="one" :value="one" :label="one" /></el-select></el-form-item>
  <el-form-item label="籍贯"><el-cascader v-model="form.home" :options="places" placeholder="请选择" /></el-form-item>
  <el-form-item label="意向岗位"><el-tree-select v-model="form.job" :data="jobs" placeholder="请选择" /></el-form-item>
  <el-form-item label="期望城市"><el-select v-model="form.cities" multiple placeholder="可多选"><el-option v-for="one in ['北京','上海','杭州','深圳']" :key="one" :value="one" :label="one" /></el-select></el-form-item>
  <el-form-item label="掌握技能"><el-checkbox-group v-model="form.skills"><el-checkbox value="js" label="JavaScript" /><el-checkbox value="py" label="Python" /></el-checkbox-group></el-form-item>
  <el-form-item label="服从调剂"><el-switch v-model="form.flexible" /></el-form-item>
  <el-form-item label="实习月数"><el-input-number v-model="form.months" :min="0" /></el-form-item>
  <el-form-item label="面试时间"><el-time-picker v-model="form.time" value-format="HH:mm" format="HH:mm" placeholder="选择时间" /></el-form-item>
  <el-form-item label="英语水平"><el-rate v-model="form.english" /></el-form-item>
  <fieldset v-for="(one, at) in form.education" :key="at"><legend>教育经历 {{ at + 1 }}</legend>
    <el-form-item label="学校名称"><el-input v-model="one.school" /></el-form-item>
    <el-form-item label="所学专业"><el-input v-model="one.major" /></el-form-item></fieldset>
  <el-button @click="form.education.push({ school: '', major: '' })">添加教育经历</el-button>
  <el-form-item label="简历附件"><el-upload v-model:file-list="form.files" :auto-upload="false"><el-button>点击上传</el-button></el-upload></el-form-item>
  <el-form-item label="自我评价"><el-input v-model="form.about" type="textarea" /></el-form-item>
  <el-button type="primary" @click="window.wasSent = true">提交申请</el-button>
</el-form>`,
})
  .use(ElementPlus, { locale: ElementPlusLocaleZhCn })
  .mount('#app')
