import { demoCandidate } from './demo-records'

const { internships, ...facts } = demoCandidate
const internship = ({ company, role }: (typeof internships)[number]) => `${company} · ${role}`

/** The form as the employer's site asks for it, in the order in which it is filled in. */
export const formSections = [
  {
    title: '基本信息',
    fields: [
      { label: '姓名', value: facts.name },
      { label: '性别', value: facts.gender },
      { label: '手机号', value: facts.phone },
      { label: '邮箱', value: facts.email },
    ],
  },
  {
    title: '教育经历',
    fields: [
      { label: '毕业院校', value: facts.university },
      { label: '专业', value: facts.major },
      { label: '学历', value: facts.degree },
      { label: '毕业年份', value: facts.graduationYear },
    ],
  },
  {
    title: '实习经历',
    fields: [
      { label: '实习经历 1', value: internship(internships[0]) },
      { label: '实习经历 2', value: internship(internships[1]) },
    ],
  },
]
