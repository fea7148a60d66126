import type { Material } from '@/web/model/profiles/material'

const counted = {
  education_background: '段教育经历',
  work_experience: '段工作或实习',
  project_experience: '个项目',
  research_experience: '段科研经历',
  extracurricular: '段校园经历',
  honors: '项荣誉',
}

const asked = { name: '姓名', phone_number: '电话', email: '邮箱' }

type Loose = Record<string, unknown>
const recordOf = (value: unknown) =>
  typeof value === 'object' && value !== null ? (value as Loose) : {}

/** How much was found in a résumé that was read, and what its owner has to add. */
export function resumeFindings({
  parseStatus,
  parsedData,
}: Pick<Material, 'parseStatus' | 'parsedData'>) {
  if (parseStatus !== 'PARSED') return ''
  const data = recordOf(parsedData)
  const person = recordOf(data['basic_info'])
  const found = Object.entries(counted).flatMap(([section, unit]) => {
    const entries = data[section]
    return Array.isArray(entries) && entries.length > 0 ? `${entries.length} ${unit}` : []
  })
  const missing = [
    ...Object.entries(asked).flatMap(([field, label]) => (person[field] ? [] : label)),
    ...(found[0]?.endsWith(counted.education_background) ? [] : ['教育经历']),
  ]
  return [
    found.length > 0 && `读到 ${found.join('、')}`,
    missing.length > 0 && `没有读到${missing.join('、')}，请自行补充`,
  ]
    .filter(Boolean)
    .join('；')
}
