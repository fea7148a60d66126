const { createApp, reactive } = Vue
const columns = (...texts) => texts.map((text) => ({ text, value: text }))
const tree = (all) =>
  Object.entries(all).map(([text, names]) => ({ text, value: text, children: columns(...names) }))
const places = tree({
  浙江省: ['杭州市', '宁波市', '温州市', '嘉兴市', '湖州市', '绍兴市', '金华市', '舟山市'],
  江苏省: ['南京市', '苏州市'],
  上海市: ['浦东新区', '徐汇区'],
})
// Which of these has a post is nothing that people know.
const posts = tree({
  前厅部: ['前台接待', '礼宾员'],
  餐饮部: ['宴会统筹', '咖啡师'],
  市场部: ['活动策划'],
})

createApp({
  setup() {
    const form = reactive({ skills: [] })
    const open = reactive({})
    const close = (name, value) => {
      form[name] = value
      open[name] = false
    }
    const start = new Date(1980, 0, 1)
    window.answers = () => form
    return { form, open, close, places, posts, columns, start, end: new Date(2030, 11, 31) }
  },
  template: `
<van-nav-bar title="校招报名" />
<van-form><van-cell-group inset>
  <van-field v-model="form.name" label="姓名" placeholder="请输入姓名" />
  <van-field v-model="form.phone" label="手机号" type="tel" placeholder="请输入手机号" />
  <van-field label="性别"><template #input><van-radio-group v-model="form.gender" direction="horizontal"><van-radio name="M">男</van-radio><van-radio name="F">女</van-radio></van-radio-group></template></van-field>
  <van-field :model-value="form.birthday?.join('-')" is-link readonly label="出生日期" placeholder="点击选择" @click="open.birthday = true" />
  <van-popup v-model:show="open.birthday" position="bottom"><van-date-picker :min-date="start" :max-date="end" @confirm="(one) => close('birthday', one.selectedValues)" @cancel="open.birthday = false" /></van-popup>
  <van-field :model-value="form.degree" is-link readonly label="学历" placeholder="点击选择" @click="open.degree = true" />
  <van-popup v-model:show="open.degree" position="bottom"><van-picker :columns="columns('专科','本科','硕士','博士')" @confirm="(one) => close('degree', one.selectedValues[0])" @cancel="open.degree = false" /></van-popup>
  <van-field :model-value="form.home?.join('/')" is-link readonly label="籍贯" placeholder="点击选择" @click="open.home = true" />
  <van-popup v-model:show="open.home" position="bottom"><van-picker :columns="places" @confirm="(one) => close('home', one.selectedValues)" @cancel="open.home = false" /></van-popup>
  <van-field :model-value="form.post?.join(' - ')" is-link readonly label="意向岗位" placeholder="点击选择" @click="open.post = true" />
  <van-popup v-model:show="open.post" position="bottom"><van-picker :columns="posts" @confirm="(one) => close('post', one.selectedValues)" @cancel="open.post = false" /></van-popup>
  <van-field :model-value="form.city?.join('/')" is-link readonly label="现居地" placeholder="点击选择" @click="open.city = true" />
  <van-popup v-model:show="open.city" position="bottom"><van-cascader title="现居地" :options="places" @finish="(one) => close('city', one.selectedOptions.map(({ value }) => value))" @close="open.city = false" /></van-popup>
  <van-field :model-value="form.meeting" is-link readonly label="面试日期" placeholder="点击选择" @click="open.meeting = true" />
  <van-calendar v-model:show="open.meeting" @confirm="(day) => close('meeting', day.getMonth() + 1 + '/' + day.getDate())" />
  <van-field :model-value="form.study?.join(' 至 ')" is-link readonly label="在校时间" placeholder="点击选择" @click="open.study = true" />
  <van-popup v-model:show="open.study" position="bottom"><van-picker-group title="在校时间" :tabs="['开始时间','结束时间']" next-step-text="下一步" @confirm="([from, to]) => close('study', [from, to].map((one) => one.selectedValues.join('-')))" @cancel="open.study = false"><van-date-picker :columns-type="['year','month']" :min-date="start" :max-date="end" /><van-date-picker :columns-type="['year','month']" :min-date="start" :max-date="end" /></van-picker-group></van-popup>
  <van-field label="掌握技能"><template #input><van-checkbox-group v-model="form.skills"><van-checkbox name="js">JavaScript</van-checkbox><van-checkbox name="py">Python</van-checkbox></van-checkbox-group></template></van-field>
  <van-field label="服从调剂"><template #input><van-switch v-model="form.flexible" /></template></van-field>
  <van-field label="实习月数"><template #input><van-stepper v-model="form.months" min="0" /></template></van-field>
  <van-field label="英语水平"><template #input><van-rate v-model="form.english" /></template></van-field>
  <van-field v-model="form.about" label="自我评价" type="textarea" rows="2" placeholder="请输入" />
</van-cell-group>
<van-button round block type="primary" @click="window.wasSent = true">提交</van-button></van-form>`,
})
  .use(vant)
  .mount('#app')
