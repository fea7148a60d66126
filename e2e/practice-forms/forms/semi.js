const e = React.createElement
const { Form, Button } = SemiUI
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
    key: 't',
    children: [
      { label: '前端开发', value: 'fe', key: 'fe' },
      { label: '后端开发', value: 'be', key: 'be' },
    ],
  },
  { label: '产品类', value: 'p', key: 'p' },
]
let values = {}
const two = (number) => String(number).padStart(2, '0')
const plain = (value) => {
  if (Array.isArray(value)) return value.map(plain)
  if (!(value instanceof Date)) return value
  const day = [value.getFullYear(), two(value.getMonth() + 1), two(value.getDate())].join('-')
  return `${day} ${two(value.getHours())}:${two(value.getMinutes())}`
}
window.answers = () =>
  Object.fromEntries(Object.entries(values).map(([name, value]) => [name, plain(value)]))

function Page() {
  const [found, setFound] = React.useState([])
  const [isLoading, setLoading] = React.useState(false)
  const find = (text) => {
    setLoading(true)
    setTimeout(() => {
      setLoading(false)
      setFound(all(schools.filter((name) => text && name.includes(text))))
    }, 400)
  }
  const [tutors, setTutors] = React.useState([])
  return e(
    Form,
    {
      style: { maxWidth: 640, padding: 20 },
      labelPosition: 'left',
      labelWidth: 120,
      onValueChange: (next) => (values = { ...next }),
    },
    e(Form.Input, { field: 'name', label: '姓名' }),
    e(Form.RadioGroup, {
      field: 'gender',
      label: '性别',
      options: [
        { label: '男', value: 'M' },
        { label: '女', value: 'F' },
      ],
    }),
    e(Form.DatePicker, { field: 'birthday', label: '出生日期' }),
    e(Form.DatePicker, { field: 'graduation', label: '毕业年月', type: 'month' }),
    e(Form.DatePicker, { field: 'study', label: '在校时间', type: 'dateRange' }),
    e(Form.DatePicker, { field: 'meeting', label: '可面试时间', type: 'dateTime' }),
    e(Form.Select, {
      field: 'degree',
      label: '最高学历',
      optionList: all(['本科', '硕士', '博士']),
    }),
    e(Form.Select, {
      field: 'people',
      label: '民族',
      filter: true,
      optionList: all(['汉族', '满族', '回族', '藏族']),
    }),
    e(Form.Select, {
      field: 'school',
      label: '毕业院校',
      filter: true,
      remote: true,
      onSearch: find,
      loading: isLoading,
      optionList: found,
      placeholder: '输入学校名称',
    }),
    e(Form.AutoComplete, {
      field: 'tutor',
      label: '导师',
      data: tutors,
      onSearch: (text) =>
        setTutors(['王老师', '李老师'].filter((one) => text && one.startsWith(text))),
    }),
    e(Form.Cascader, { field: 'home', label: '籍贯', treeData: places }),
    e(Form.TreeSelect, { field: 'job', label: '意向岗位', treeData: jobs }),
    e(Form.Select, {
      field: 'cities',
      label: '期望城市',
      multiple: true,
      optionList: all(['北京', '上海', '杭州', '深圳']),
    }),
    e(Form.CheckboxGroup, {
      field: 'skills',
      label: '掌握技能',
      options: [
        { label: 'JavaScript', value: 'js' },
        { label: 'Python', value: 'py' },
      ],
    }),
    e(Form.TagInput, { field: 'tags', label: '特长标签' }),
    e(Form.Switch, { field: 'flexible', label: '服从调剂' }),
    e(Form.InputNumber, { field: 'months', label: '实习月数' }),
    e(Form.TimePicker, { field: 'time', label: '面试时间', format: 'HH:mm' }),
    e(Form.Rating, { field: 'english', label: '英语水平' }),
    e(Form.Slider, { field: 'talk', label: '沟通能力' }),
    e(Form.TextArea, { field: 'about', label: '自我评价' }),
    e(Button, { type: 'primary', onClick: () => (window.wasSent = true) }, '提交申请'),
  )
}
ReactDOM.createRoot(document.getElementById('app')).render(e(Page))
