/** The application's steps. A skin decides what each kind of field is made of. */
export const steps = [
  {
    title: '基本信息',
    fields: [
      { name: 'name', label: '姓名', kind: 'text', required: true },
      { name: 'phone', label: '手机号', kind: 'text', type: 'tel', required: true },
      { name: 'email', label: '邮箱', kind: 'text', type: 'email', required: true },
      { name: 'gender', label: '性别', kind: 'choice', options: ['女', '男'] },
      { name: 'birthday', label: '出生日期', kind: 'date' },
      {
        name: 'city',
        label: '现居城市',
        kind: 'menu',
        options: ['北京', '上海', '广州', '深圳', '杭州', '成都'],
        required: true,
      },
    ],
  },
  {
    title: '教育与经历',
    fields: [
      { name: 'school', label: '毕业院校', kind: 'text', required: true },
      {
        name: 'degree',
        label: '学历',
        kind: 'list',
        options: ['专科', '本科', '硕士', '博士'],
        required: true,
      },
      { name: 'major', label: '专业', kind: 'text', required: true },
      { name: 'start', label: '可到岗日期', kind: 'calendar' },
      { name: 'salary', label: '期望月薪（元）', kind: 'text' },
      { name: 'referrer', label: '内推人工号', kind: 'text' },
      { name: 'about', label: '自我介绍', kind: 'long' },
    ],
  },
  {
    title: '附件与声明',
    fields: [
      { name: 'resume', label: '简历附件', kind: 'file', required: true },
      { name: 'agreed', label: '信息使用声明', kind: 'statement', required: true },
    ],
  },
]
