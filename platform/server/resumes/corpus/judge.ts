import { canonicalTestName } from '@/web/model/profile-form/standardized-tests'
import type { ProfileRecord } from '@/web/model/profiles/profile-record'

/** A school, job, project or activity as a careful reader writes it down. */
interface Entry {
  org: string
  post?: string
  from: string
  to: string
  points: string[]
}

/** What a careful person reads in a résumé. What it doesn't show is left out. */
export interface Reading {
  name: string
  phone: string
  email: string
  position?: string
  education?: { school: string; level: string; major: string; from: string; to: string }[]
  work?: Entry[]
  projects?: Entry[]
  research?: Entry[]
  campus?: Entry[]
  /** Name and month. */
  honors?: [string, string][]
  /** Name and score. */
  tests?: [string, string][]
  skills?: string[]
  evaluation?: string
}

export interface Verdict {
  field: string
  expected: string
  found: string
}

const bare = (text = '') => text.replace(/[\s。；;，,.]/g, '')
const lines = (text = '') => text.split('\n').map(bare).join('\n')

interface Found {
  key: string
  fields: Record<string, string | undefined>
}

/** Pairs what was expected with what was found; the rest of what was found was invented. */
function compare(what: string, expected: Found[], found: Found[]): Verdict[] {
  const left = [...found]
  const verdicts = expected.flatMap(({ key, fields }) => {
    const same = left.findIndex((one) => bare(one.key) === bare(key))
    const at = same >= 0 ? same : left.findIndex((one) => one.fields['时间'] === fields['时间'])
    const [match] = at >= 0 ? left.splice(at, 1) : []
    return [
      { field: what, expected: bare(key), found: bare(match?.key) },
      ...Object.entries(fields).map(([field, value = '']) => ({
        field: `${what}·${field}`,
        expected: lines(value),
        found: lines(match?.fields[field]),
      })),
    ]
  })
  const invented = left.map(({ key }) => ({
    field: '凭空多出',
    expected: '',
    found: `${what} ${key}`,
  }))
  return [...verdicts, ...invented]
}

const entry = ({ org, post = '', from, to, points }: Entry): Found => ({
  key: org,
  fields: { 职务: post, 时间: `${from}/${to}`, 内容: points.join('\n') },
})

export function judge(expected: Reading, record: ProfileRecord): Verdict[] {
  const { basic_info: person, skills } = record
  const single = (field: string, value: string, found = '') => ({
    field,
    expected: bare(value),
    found: bare(found),
  })
  const schools = record.education_background.map((one) => ({
    key: one.school,
    fields: {
      学历: one.education_level,
      专业: one.major,
      时间: `${one.start_time}/${one.end_time}`,
    },
  }))
  const jobs = record.work_experience.map((one) =>
    entry({
      org: one.company,
      post: one.position,
      from: one.start_time,
      to: one.end_time,
      points: [one.job_description ?? ''],
    }),
  )
  // Whether a project was research is a matter of taste.
  const projects = [
    ...record.project_experience.map((one) => ({ ...one, text: one.project_description })),
    ...record.research_experience.map((one) => ({ ...one, text: one.description })),
  ].map((one) =>
    entry({
      org: one.project_name,
      post: one.role ?? '',
      from: one.start_time,
      to: one.end_time,
      points: [one.text ?? ''],
    }),
  )
  const activities = record.extracurricular.map((one) =>
    entry({
      org: one.organization,
      post: one.position ?? '',
      from: one.start_time,
      to: one.end_time,
      points: [one.description ?? ''],
    }),
  )
  const known = [skills?.computer_skills, skills?.other_skills]
    .flatMap((list) => list ?? [])
    .map(bare)
  return [
    single('姓名', expected.name, person.name),
    single('电话', expected.phone, person.phone_number),
    single('邮箱', expected.email, person.email),
    ...(expected.position
      ? [single('求职意向', expected.position, record.job_intentions?.[0]?.intended_position)]
      : []),
    ...compare(
      '学校',
      (expected.education ?? []).map((one) => ({
        key: one.school,
        fields: { 学历: one.level, 专业: one.major, 时间: `${one.from}/${one.to}` },
      })),
      schools,
    ),
    ...compare('单位', (expected.work ?? []).map(entry), jobs),
    ...compare(
      '项目',
      [...(expected.projects ?? []), ...(expected.research ?? [])].map(entry),
      projects,
    ),
    ...compare('校园', (expected.campus ?? []).map(entry), activities),
    ...(expected.honors
      ? compare(
          '荣誉',
          expected.honors.map(([key, date]) => ({ key, fields: { 时间: date } })),
          record.honors.map((one) => ({ key: one.honor_name, fields: { 时间: one.honor_date } })),
        )
      : []),
    ...(expected.tests
      ? compare(
          '考试',
          expected.tests.map(([key, score]) => ({
            key: canonicalTestName(key),
            fields: { 成绩: score },
          })),
          record.standardized_tests.map((one) => ({
            key: canonicalTestName(one.test_name),
            fields: { 成绩: one.score },
          })),
        )
      : []),
    ...(expected.skills ?? []).map((skill) =>
      single(
        '技能',
        skill,
        known.find((one) => one === bare(skill)),
      ),
    ),
    ...(expected.evaluation
      ? [single('自我评价', expected.evaluation, record.self_evaluation?.content)]
      : []),
  ]
}
