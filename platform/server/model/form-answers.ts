import { z } from 'zod'
import type { ProfileRecord } from '@/web/model/profile-record'
import { readJson } from '@/web/model/read-json'

type Profile = Partial<Pick<ProfileRecord, 'education_background' | 'work_experience'>> & {
  basic_info?: Partial<ProfileRecord['basic_info']>
  self_evaluation?: ProfileRecord['self_evaluation']
}
type Answer = string | string[] | undefined

// A profile of an older form is as good as far as it goes.
const Section = z.record(z.string(), z.unknown())
const LooseProfile = z.looseObject({
  basic_info: Section.optional(),
  education_background: z.array(Section).optional(),
  work_experience: z.array(Section).optional(),
  self_evaluation: Section.optional(),
})

/** The profile that a run brings along in its instructions. */
export function profileIn(system: string): Profile {
  const [, section = ''] = /^## 本轮档案.*\n\n([^]*?)(?=\n\n## |$(?![^]))/m.exec(system) ?? []
  const value = LooseProfile.safeParse(readJson(section)).data
  return (value ?? {}) as Profile
}

/** Labels that only look like the user's own data. */
const OTHERS = /证明人|推荐人|内推|父亲|母亲|家庭成员|联系人|导师|密码|验证码|短信码/

/** The first label that fits decides. */
const fields: [RegExp, (profile: Profile) => Answer][] = [
  [/英文名/, ({ basic_info: person }) => person?.english_name],
  [/姓名|^名字/, ({ basic_info: person }) => person?.name],
  [/手机|电话|联系方式/, ({ basic_info: person }) => person?.phone_number],
  [/邮箱|邮件|e-?mail/i, ({ basic_info: person }) => person?.email],
  [/性别/, ({ basic_info: person }) => person?.gender],
  [/出生|生日/, ({ basic_info: person }) => person?.date_of_birth],
  [/民族/, ({ basic_info: person }) => person?.ethnicity],
  [/政治面貌/, ({ basic_info: person }) => person?.political_affiliation],
  [/籍贯/, ({ basic_info: person }) => person?.hometown],
  [/期望.*(城市|地点)|意向.*(城市|地点)/, ({ basic_info: person }) => person?.expected_work_cities],
  [/现居|居住|所在城市/, ({ basic_info: person }) => person?.current_residence],
  [/微信/, ({ basic_info: person }) => person?.wechat],
  [/学校|院校|大学/, ({ education_background: [study] = [] }) => study?.school],
  [/专业/, ({ education_background: [study] = [] }) => study?.major],
  [/学历/, ({ education_background: [study] = [] }) => study?.education_level],
  [/学位/, ({ education_background: [study] = [] }) => study?.degree],
  [/入学/, ({ education_background: [study] = [] }) => study?.start_time],
  [/毕业/, ({ education_background: [study] = [] }) => study?.end_time],
  [/绩点|GPA|平均分/i, ({ education_background: [study] = [] }) => study?.score],
  [/(实习|工作).*(公司|单位)|公司名称/, ({ work_experience: [work] = [] }) => work?.company],
  [/(实习|工作).*(职位|岗位)/, ({ work_experience: [work] = [] }) => work?.position],
  [/工作内容|实习内容|工作描述/, ({ work_experience: [work] = [] }) => work?.job_description],
  [/自我评价|自我介绍|个人评价/, ({ self_evaluation: own }) => own?.content],
]

/** What the profile says to a form's question; nothing when it does not say it. */
export function answerFor(label: string, profile: Profile): string {
  if (OTHERS.test(label)) return ''
  const answer = fields.find(([pattern]) => pattern.test(label))?.[1](profile)
  return Array.isArray(answer) ? answer.join('、') : (answer ?? '')
}
