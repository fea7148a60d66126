const e = React.createElement
const {
  Form,
  Input,
  Radio,
  DatePicker,
  Select,
  CascaderSelect,
  TreeSelect,
  Checkbox,
  Switch,
  NumberPicker,
  TimePicker,
  Rating,
  Range,
  Button,
  ConfigProvider,
} = Next
const all = (names) => names.map((name) => ({ label: name, value: name }))
const schools = ['江州大学', '江州理工大学', '云山学院', '石桥大学']
const places = [
  ['浙江省', ['杭州市', '宁波市', '温州市']],
  ['江苏省', ['南京市', '苏州市']],
].map(([label, children]) => ({ label, value: label, children: all(children) }))
const jobs = [
  {
    label: '技术类',
    value: 't',
    children: [
      { label: '前端开发', value: 'fe' },
      { label: '后端开发', value: 'be' },
    ],
  },
  { label: '产品类', value: 'p' },
]
let values = {}
const plain = (value) =>
  moment.isMoment(value)
    ? value.format('YYYY-MM-DD HH:mm')
    : Array.isArray(value)
      ? value.map(plain)
      : value
window.answers = () =>
  Object.fromEntries(Object.entries(values).map(([name, value]) => [name, plain(value)]))

function Page() {
  const [found, setFound] = React.useState([])
  const [tutors, setTutors] = React.useState([])
  const find = (text) =>
    setTimeout(() => setFound(all(schools.filter((name) => text && name.includes(text)))), 400)
  const item = (label, control) => e(Form.Item, { label, key: label }, control)
  return e(
    ConfigProvider,
    { locale: Next.locales['zh-cn'] },
    e(
      Form,
      {
        style: { maxWidth: 640, padding: 20 },
        labelCol: { span: 6 },
        wrapperCol: { span: 18 },
        onChange: (next) => (values = { ...next }),
      },
      item('姓名', e(Input, { name: 'name' })),
      item(
        '性别',
        e(Radio.Group, {
          name: 'gender',
          dataSource: [
            { label: '男', value: 'M' },
            { label: '女', value: 'F' },
          ],
        }),
      ),
      item('出生日期', e(DatePicker, { name: 'birthday' })),
      item('毕业年月', e(DatePicker.MonthPicker, { name: 'graduation' })),
      item('在校时间', e(DatePicker.RangePicker, { name: 'study' })),
      item('可面试时间', e(DatePicker, { name: 'meeting', showTime: { format: 'HH:mm' } })),
      item('最高学历', e(Select, { name: 'degree', dataSource: all(['本科', '硕士', '博士']) })),
      item(
        '民族',
        e(Select, {
          name: 'people',
          showSearch: true,
          dataSource: all(['汉族', '满族', '回族', '藏族']),
        }),
      ),
      item(
        '毕业院校',
        e(Select, {
          name: 'school',
          showSearch: true,
          filterLocal: false,
          onSearch: find,
          dataSource: found,
          placeholder: '输入学校名称',
        }),
      ),
      item(
        '导师',
        e(Select.AutoComplete, {
          name: 'tutor',
          dataSource: tutors,
          onChange: (text) =>
            setTutors(['王老师', '李老师'].filter((one) => text && one.startsWith(text))),
        }),
      ),
      item('籍贯', e(CascaderSelect, { name: 'home', dataSource: places })),
      item('意向岗位', e(TreeSelect, { name: 'job', dataSource: jobs })),
      item(
        '期望城市',
        e(Select, {
          name: 'cities',
          mode: 'multiple',
          dataSource: all(['北京', '上海', '杭州', '深圳']),
        }),
      ),
      item(
        '掌握技能',
        e(Checkbox.Group, {
          name: 'skills',
          dataSource: [
            { label: 'JavaScript', value: 'js' },
            { label: 'Python', value: 'py' },
          ],
        }),
      ),
      item('特长标签', e(Select, { name: 'tags', mode: 'tag', dataSource: [] })),
      item('服从调剂', e(Switch, { name: 'flexible' })),
      item('实习月数', e(NumberPicker, { name: 'months' })),
      item('面试时间', e(TimePicker, { name: 'time', format: 'HH:mm' })),
      item('英语水平', e(Rating, { name: 'english' })),
      item('沟通能力', e(Range, { name: 'talk' })),
      item('自我评价', e(Input.TextArea, { name: 'about' })),
      e(Button, { type: 'primary', onClick: () => (window.wasSent = true) }, '提交申请'),
    ),
  )
}
ReactDOM.createRoot(document.getElementById('app')).render(e(Page))
