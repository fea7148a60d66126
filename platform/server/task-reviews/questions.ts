import type { z } from 'zod'
import { startDays } from '@/platform/server/tasks/start-day'
import type { ReviewRound } from '@/web/model/review'
import { ReviewRoundField } from '@/web/model/review-field'

type Field = z.input<typeof ReviewRoundField>

/** The site's question that decides how the application goes on. */
export const START_DAY = 'startDay'
export const START_DAY_LABEL = '最早到岗时间'

const options = (...labels: string[]) => labels.map((label) => ({ value: label, label }))
const below = (...groups: [string, ...string[]][]) =>
  groups.flatMap(([group, ...labels]) =>
    labels.map((label) => ({ value: `${group}/${label}`, label, path: [group, label] })),
  )

/** What recruiting sites ask beyond a profile, one of every kind. */
const asked: Field[] = [
  {
    id: START_DAY,
    label: START_DAY_LABEL,
    kind: 'single',
    required: true,
    options: options(...startDays.map(({ label }) => label)),
    section: '求职意向',
  },
  {
    id: 'salary',
    label: '期望月薪（元）',
    kind: 'number',
    min: 1000,
    max: 100_000,
    help: '税前，填整数',
    section: '求职意向',
  },
  {
    id: 'city',
    label: '期望工作城市',
    kind: 'cascade',
    options: below(['浙江', '杭州', '宁波'], ['江苏', '南京', '苏州'], ['广东', '深圳', '广州']),
    section: '求职意向',
  },
  {
    id: 'field',
    label: '感兴趣的业务',
    kind: 'tree',
    options: below(['企业服务', '协同办公', '数据平台'], ['消费', '电商', '内容社区']),
    section: '求职意向',
  },
  {
    id: 'adjust',
    label: '是否接受岗位调剂',
    kind: 'single',
    options: options('接受', '不接受'),
    section: '求职意向',
  },
  {
    id: 'department',
    label: '希望调剂到的部门',
    kind: 'search',
    options: options('平台研发部', '终端研发部', '数据智能部', '质量保障部', '用户体验部'),
    visibleWhen: { field: 'adjust', values: ['接受'] },
    section: '求职意向',
  },
  {
    id: 'languages',
    label: '能用于工作的语言',
    kind: 'multi',
    options: options('英语', '日语', '德语', '法语'),
    section: '能力',
  },
  {
    id: 'referrer',
    label: '内推人工号',
    kind: 'text',
    maxLength: 8,
    pattern: '[A-Z]\\d{5}',
    help: '字母加 5 位数字，没有就留空',
    section: '其他',
  },
  { id: 'birthday', label: '出生日期', kind: 'date', section: '个人信息' },
  { id: 'holiday', label: '可以参加面试的日期', kind: 'date-range', section: '其他' },
  {
    id: 'about',
    label: '自我介绍',
    kind: 'textarea',
    maxLength: 300,
    section: '开放题',
  },
  {
    id: 'photo',
    label: '证件照',
    kind: 'photo',
    accept: ['image/jpeg', 'image/png'],
    section: '附件',
  },
  { id: 'transcript', label: '成绩单', kind: 'file', accept: ['.pdf'], section: '附件' },
  {
    id: 'awards',
    label: '获奖经历',
    kind: 'repeat',
    maxRows: 5,
    section: '个人信息',
    children: [
      { id: 'name', label: '奖项', kind: 'text', required: true, maxLength: 50 },
      { id: 'day', label: '获奖日期', kind: 'date' },
      { id: 'proof', label: '证明', kind: 'file', accept: ['.pdf', 'image/*'] },
    ],
  },
]

export const questionsFor = (page: string) =>
  asked.map((field) => ReviewRoundField.parse({ ...field, page }))

/** What helpers have answered to a question of the site, last of all. Drafts are nobody's answer. */
export function sharedAnswer(
  rounds: readonly Pick<ReviewRound, 'fields' | 'answers' | 'submittedAt'>[],
  label: string,
): string {
  for (const { fields, answers, submittedAt } of rounds.toReversed()) {
    const field = fields.find((one) => one.label === label)
    const answer = field && submittedAt && answers[field.id]
    if (typeof answer === 'string' && answer) return answer
  }
  return ''
}
