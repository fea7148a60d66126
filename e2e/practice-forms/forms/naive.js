const { createApp, reactive, ref } = Vue
const { dateZhCN, zhCN } = naive
const all = (names) => names.map((name) => ({ label: name, value: name }))
const schools = ['江州大学', '江州理工大学', '云山学院', '石桥大学']
const places = [
  ['浙江省', ['杭州市', '宁波市', '温州市']],
  ['江苏省', ['南京市', '苏州市']],
].map(([label, children]) => ({ label, value: label, children: all(children) }))

createApp({
  setup() {
    const form = reactive({
      cities: [],
      skills: [],
      tags: [],
      flexible: false,
      english: 0,
      talk: 0,
    })
    const found = ref([])
    const isLoading = ref(false)
    const find = (text) => {
      isLoading.value = true
      setTimeout(() => {
        isLoading.value = false
        found.value = all(schools.filter((name) => text && name.includes(text)))
      }, 400)
    }
    window.answers = () => form
    return { form, places, found, find, isLoading, all, zhCN, dateZhCN, schools }
  },
  template: `
<n-config-provider :locale="zhCN" :date-locale="dateZhCN"><n-form label-placement="left" :label-width="120" style="max-width:720px;padding:20px">
  <n-form-item label="姓名"><n-input v-model:value="form.name" /></n-form-item>
  <n-form-item label="性别"><n-radio-group v-model:value="form.gender"><n-radio value="M">男</n-radio><n-radio value="F">女</n-radio></n-radio-group></n-form-item>
  <n-form-item label="出生日期"><n-date-picker v-model:formatted-value="form.birthday" value-format="yyyy-MM-dd" type="date" /></n-form-item>
  <n-form-item label="毕业年月"><n-date-picker v-model:formatted-value="form.graduation" value-format="yyyy-MM" type="month" /></n-form-item>
  <n-form-item label="在校时间"><n-date-picker v-model:formatted-value="form.study" value-format="yyyy-MM-dd" type="daterange" /></n-form-item>
  <n-form-item label="可面试时间"><n-date-picker v-model:formatted-value="form.meeting" value-format="yyyy-MM-dd HH:mm:ss" type="datetime" /></n-form-item>
  <n-form-item label="最高学历"><n-select v-model:value="form.degree" :options="all(['本科', '硕士', '博士'])" /></n-form-item>
  <n-form-item label="民族"><n-select v-model:value="form.people" filterable :options="all(['汉族', '满族', '回族', '藏族'])" /></n-form-item>
  <n-form-item label="毕业院校"><n-select v-model:value="form.school" filterable remote :options="found" :loading="isLoading" @search="find" placeholder="输入学校名称" /></n-form-item>
  <n-form-item label="导师"><n-auto-complete v-model:value="form.tutor" :options="['王老师', '李老师'].filter((one) => form.tutor && one.startsWith(form.tutor))" /></n-form-item>
  <n-form-item label="籍贯"><n-cascader v-model:value="form.home" :options="places" check-strategy="child" /></n-form-item>
  <n-form-item label="意向岗位"><n-tree-select v-model:value="form.job" :options="[{ label: '技术类', key: 't', children: [{ label: '前端开发', key: 'fe' }, { label: '后端开发', key: 'be' }] }, { label: '产品类', key: 'p' }]" /></n-form-item>
  <n-form-item label="期望城市"><n-select v-model:value="form.cities" multiple :options="all(['北京', '上海', '杭州', '深圳'])" /></n-form-item>
  <n-form-item label="掌握技能"><n-checkbox-group v-model:value="form.skills"><n-checkbox value="js" label="JavaScript" /><n-checkbox value="py" label="Python" /></n-checkbox-group></n-form-item>
  <n-form-item label="特长标签"><n-dynamic-tags v-model:value="form.tags" /></n-form-item>
  <n-form-item label="服从调剂"><n-switch v-model:value="form.flexible" /></n-form-item>
  <n-form-item label="实习月数"><n-input-number v-model:value="form.months" /></n-form-item>
  <n-form-item label="面试时间"><n-time-picker v-model:formatted-value="form.time" value-format="HH:mm" format="HH:mm" /></n-form-item>
  <n-form-item label="英语水平"><n-rate v-model:value="form.english" /></n-form-item>
  <n-form-item label="沟通能力"><n-slider v-model:value="form.talk" /></n-form-item>
  <n-form-item label="自我评价"><n-input v-model:value="form.about" type="textarea" /></n-form-item>
  <n-button type="primary" @click="window.wasSent = true">提交申请</n-button>
</n-form></n-config-provider>`,
})
  .use(naive)
  .mount('#app')
