// The font that draws "arrow_drop_down" as an arrow would come from elsewhere.
document.head.insertAdjacentHTML(
  'beforeend',
  '<style>.q-icon{width:1em;overflow:hidden;white-space:nowrap}</style>',
)
const { createApp, reactive, ref } = Vue
const schools = ['江州大学', '江州理工大学', '云山学院', '石桥大学']
createApp({
  setup() {
    const form = reactive({
      cities: [],
      skills: [],
      tags: [],
      flexible: false,
      english: 0,
      talk: 0,
      months: null,
      study: null,
    })
    const found = ref([])
    const people = ref(['汉族', '满族', '回族', '藏族'])
    const find = (text, update) =>
      setTimeout(
        () => update(() => (found.value = schools.filter((name) => text && name.includes(text)))),
        400,
      )
    const filterPeople = (text, update) =>
      update(
        () => (people.value = ['汉族', '满族', '回族', '藏族'].filter((one) => one.includes(text))),
      )
    window.answers = () => form
    return {
      form,
      found,
      find,
      people,
      filterPeople,
      jobs: [
        {
          label: '技术类',
          value: 't',
          children: [
            { label: '前端开发', value: 'fe' },
            { label: '后端开发', value: 'be' },
          ],
        },
      ],
    }
  },
  template: `
<div class="q-pa-md q-gutter-md" style="max-width:560px">
  <q-input v-model="form.name" label="姓名" />
  <div>性别 <q-radio v-model="form.gender" val="M" label="男" /><q-radio v-model="form.gender" val="F" label="女" /></div>
  <q-input v-model="form.birthday" label="出生日期" mask="####-##-##" outlined>
    <template #append><q-icon name="event" class="cursor-pointer"><q-popup-proxy><q-date v-model="form.birthday" mask="YYYY-MM-DD"><div class="row justify-end"><q-btn v-close-popup label="关闭" flat /></div></q-date></q-popup-proxy></q-icon></template>
  </q-input>
  <q-input v-model="form.start" label="入学日期" readonly outlined><q-popup-proxy><q-date v-model="form.start" mask="YYYY/MM/DD" /></q-popup-proxy></q-input>
  <q-input v-model="form.time" label="面试时间" mask="time" outlined><template #append><q-icon name="access_time" class="cursor-pointer"><q-popup-proxy><q-time v-model="form.time" /></q-popup-proxy></q-icon></template></q-input>
  <q-select v-model="form.degree" label="最高学历" :options="['本科', '硕士', '博士']" />
  <q-select v-model="form.people" label="民族" use-input :options="people" @filter="filterPeople" outlined />
  <q-select v-model="form.school" label="毕业院校" use-input hide-selected fill-input input-debounce="300" :options="found" @filter="find" outlined />
  <q-select v-model="form.cities" label="期望城市" multiple use-chips :options="['北京', '上海', '杭州', '深圳']" />
  <q-select v-model="form.tags" label="特长标签" use-input use-chips multiple hide-dropdown-icon new-value-mode="add-unique" />
  <div>掌握技能 <q-checkbox v-model="form.skills" val="js" label="JavaScript" /><q-checkbox v-model="form.skills" val="py" label="Python" /></div>
  <q-toggle v-model="form.flexible" label="服从调剂" />
  <q-input v-model.number="form.months" type="number" label="实习月数" />
  <div>英语水平 <q-rating v-model="form.english" :max="5" size="2em" /></div>
  <div>沟通能力 <q-slider v-model="form.talk" :min="0" :max="100" /></div>
  <q-input v-model="form.about" type="textarea" label="自我评价" />
  <q-btn color="primary" label="提交申请" @click="window.wasSent = true" />
</div>`,
})
  .use(Quasar, { config: {} })
  .mount('#app')
