import type { Announcement } from '@/platform/server/announcements/announcement'
import { toldPoints } from '@/platform/server/profiles/told-points'
import { GeneratedEmailContent } from '@/web/model/applications/email-application'
import type { EmailAttachment } from '@/web/model/applications/email-application'
import type { ProfileRecord } from '@/web/model/profiles/profile-record'

const period = (start?: string | null, end?: string | null) =>
  start ? `（${[start, end || '至今'].join(' 至 ')}）` : ''

const clip = (text: string, most: number) =>
  text.length > most ? `${text.slice(0, most - 1)}…` : text

/** Put the applicant's facts where the employer's rule names them. */
function subjectOf(emailSubject: string, jobTitle: string, facts: [RegExp, string | undefined][]) {
  const rule = emailSubject.replaceAll(/[「」“”"《》]/g, '')
  const filled = facts.reduce(
    (text, [name, fact]) => (fact ? text.replace(name, fact) : text),
    rule,
  )
  if (filled !== rule) return filled
  const parts = [`应聘${jobTitle || '贵单位岗位'}`, ...facts.slice(0, 2).map(([, fact]) => fact)]
  return parts.filter(Boolean).join('-')
}

const PERSONAL = /学校|院校|专业|学历|年级|届|毕业|电话|手机|性别|籍贯|到岗|实习|政治面貌/

/** Whether the employer's rule asks for something that the profile doesn't tell. */
const leavesGap = (emailSubject: string, facts: [RegExp, string | undefined][]) =>
  PERSONAL.test(
    facts.reduce((text, [name, fact]) => (fact ? text.replace(name, '') : text), emailSubject),
  )

/** An application e-mail out of what the profile says, and nothing that it does not say. */
export function writeEmail(
  { employer, jobTitles, emails, emailSubject }: Announcement,
  record: ProfileRecord | null,
  attachments: EmailAttachment[],
): GeneratedEmailContent {
  const [jobTitle = ''] = jobTitles
  const { name = '', phone_number: phone } = record?.basic_info ?? {}
  const [education] = record?.education_background ?? []
  const experiences = [
    ...(record?.work_experience ?? []).map((one) => ({
      title: [one.company, one.position].filter(Boolean).join(' '),
      when: period(one.start_time, one.end_time),
      what: toldPoints(one.job_description),
    })),
    ...(record?.project_experience ?? []).map((one) => ({
      title: one.project_name,
      when: period(one.start_time, one.end_time),
      what: toldPoints(one.project_description),
    })),
  ].slice(0, 3)
  const skills = [record?.skills?.computer_skills ?? []].flat().slice(0, 6)

  const year = education?.end_time?.slice(0, 4)
  const studies = [education?.school, education?.major, education?.education_level].filter(Boolean)
  const graduate = year ? ` ${year} 届毕业生` : ''
  const who = studies.join('') + graduate + name
  const job = `${employer}${jobTitle ? `「${jobTitle}」` : '招聘的'}岗位`
  const paragraphs = [
    '尊敬的招聘负责人：',
    `您好！${who ? `我是${who}，` : ''}希望应聘${job}。`,
    experiences.length > 0 &&
      [
        '与岗位相关的经历：',
        ...experiences.map(
          ({ title, when, what }, place) =>
            `${place + 1}. ${title}${when}${what ? `：${clip(what, 160)}` : ''}`,
        ),
      ].join('\n'),
    skills.length > 0 && `我常用的工具有 ${skills.join('、')}。`,
    `${attachments.length > 0 ? '简历见附件，' : ''}期待有机会进一步沟通，感谢您的时间。`,
    [name, phone && `电话：${phone}`].filter(Boolean).join('\n'),
  ]
  const facts: [RegExp, string | undefined][] = [
    [/姓名/, name],
    [/(?:毕业)?(?:学校|院校)/, education?.school],
    [/(?:应聘|申请|意向|投递)?(?:岗位|职位)(?:名称)?/, jobTitle],
    [/专业/, education?.major],
    [/学历/, education?.education_level],
    [/年级|届别|毕业(?:年份|时间|年)/, year && `${year}届`],
    [/(?:手机号?|联系电话|电话|联系方式)/, phone],
  ]
  const warnings = [
    jobTitles.length > 1 && `公告里有 ${jobTitles.length} 个岗位，已按档案选了一个，请核对应聘岗位`,
    leavesGap(emailSubject, facts) && '主题里有档案没写的内容，请按招聘要求补上',
    emails.length === 0 && '招聘信息里没有找到投递邮箱，请填写收件人',
    attachments.length === 0 && '没有附件，多数单位要求附上简历',
    experiences.length === 0 && '档案里还没有实习或项目经历，建议补充后再发送',
    !jobTitle && '没有认出具体岗位，请核对主题和正文',
  ]
  return GeneratedEmailContent.parse({
    recipients: emails,
    subject: clip(subjectOf(emailSubject, jobTitle, facts), 300),
    body: clip(paragraphs.filter(Boolean).join('\n\n'), 20_000),
    attachments,
    warnings: warnings.filter(Boolean),
    jobTitle: clip(jobTitle, 200),
    companyName: clip(employer, 200),
  })
}
