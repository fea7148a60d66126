import type { Announcement } from './announcement'
import { COUNTED, jobsIn, listedJobs, numberedJobs, withoutFrame } from './job-list'

/** Announcements with long lists of jobs have 20,000 letters. */
const MOST_LETTERS = 40_000
/** No sentence is longer, and patterns take time by the square of what has no end. */
const LONGEST_LINE = 400

const inShortLines = (text: string) =>
  text.slice(0, MOST_LETTERS).replaceAll(new RegExp(`[^\\n]{${LONGEST_LINE}}`, 'gu'), '$&\n')

const ADDRESS = /(?<![\w.+-])[\w.+-]{1,64}@[a-z\d-]{1,63}(?:\.[a-z\d-]{1,63}){1,5}/gi
const MOST_ADDRESSES = 5
/** Some write against spam what is no address to a program. */
const plainAddresses = (text: string) =>
  text
    .replaceAll('＠', '@')
    .replaceAll(/(?<=[\w.+-])\s?(?:[([（【]at[)\]）】]|#)\s?(?=[a-z\d-]+\.[a-z])/gi, '@')

/** Every address that stands in the text. */
export const addressesIn = (text: string): string[] => [
  ...new Set(plainAddresses(text).match(ADDRESS) ?? []),
]

const FOR_OTHER_MATTERS =
  /(?:监督|举报|投诉|纪检|技术支持|客服|网管|(?:网站|系统)(?:管理|维护|建设|联系))[^\n。；;，,]*$/u

/** Unless it is the same address that takes the applications. */
const isForQuestions = (clause: string) =>
  /咨询|疑问|问题/u.test(clause) && !/[投简]|报名|应聘/u.test(clause)

function applicationAddresses(text: string): string[] {
  const plain = plainAddresses(text)
  const before = (address: string) => {
    const place = plain.indexOf(address)
    return plain.slice(Math.max(0, place - LONGEST_LINE), place)
  }
  const found = addressesIn(text).filter((address) => !FOR_OTHER_MATTERS.test(before(address)))
  const sure = found.filter(
    (address) =>
      !isForQuestions(
        before(address)
          .split(/[\n。；;，,]/u)
          .at(-1)!,
      ),
  )
  return (sure.length > 0 ? sure : found).slice(0, MOST_ADDRESSES)
}

const QUOTED = '[「“"‘《【]([^」”"’》】\\n]{2,60})[」”"’》】]'
const SUBJECT = '(?:主题|标题)'
const subjectRules = [
  `${SUBJECT}[^\\n。；;「“"‘《【]{0,12}${QUOTED}`,
  `以\\s*${QUOTED}[^\\n。；;]{0,8}(?:${SUBJECT}|命名)`,
  `${SUBJECT}[^\\n。；;，,：:]{0,8}[：:]\\s*([^\\n。；;，,]{2,60})`,
  `${SUBJECT}(?:请|统一|须|需)*(?:注明|写明|写上|标明|写|为|用)\\s*([^\\n。；;，,]{2,60})`,
  `以\\s*([^\\n。；;，,]{2,40}?)\\s*(?:的格式)?[为作](?:邮件)?(?:${SUBJECT}|命名)`,
].map((rule) => new RegExp(rule, 'u'))

const firstOf = (rules: RegExp[], text: string): string => {
  for (const rule of rules) {
    const found = rule.exec(text)?.[1]?.trim()
    if (found) return found
  }
  return ''
}

/** 公司名称：青禾科技 */
const labelled = (labels: string) =>
  new RegExp(`(?:^|[\\n。；;、\\s【])(?:${labels})[】\\s]*[：:]\\s*([^\\n\\t。；;]{2,80})`, 'u')
const EMPLOYER_LABEL = labelled('公司名称|单位名称|招聘单位|用人单位|企业名称|公司|单位|企业')
const JOB_LABEL = labelled(
  '(?:招聘|招募|实习|应聘|需求)?(?:岗位|职位)(?:名称)?|招聘(?:对象|方向)|(?:招聘|实习)(?:岗|职)',
)

const HIRING =
  /诚聘|急聘|招聘|招募|招收|招录|急招|校招|[想要在再拟需]招(?!募)|招(?=[\d一两几]|若干|人|实习|兼职)|想?找(?=[\d一两几])|(?<!工作|发展|业务|项目)需要/u
const clausesOf = (text: string) => text.split(/[\n。！!；;，,？?]/u)
const isHiring = (clause: string) => clause.split(HIRING).join('').length > 2 && HIRING.test(clause)
const ORGANISATION =
  /[\p{Script=Han}A-Za-z\d][\p{Script=Han}A-Za-z\d（）()·]{1,27}(?:公司|集团|银行|[分支]行|研究[院所]|医院|出版社|报社|杂志社|大学|学院|学校|[中小]学|幼儿园|[图博美]\p{Script=Han}{1,2}馆|档案馆|事务所|工作室|实验室|课题组|基金会|协会|委员会|中心|科技|传媒|[局厅])/u
/** What may stand between an employer's name and the word for hiring, or before the name. */
const AFTER_NAME =
  /(?:因|根据|由于|为了?)(?=.{2}).*$|(?:现|拟|正在?|近期|目前|计划|决定|将|急|长期|火热|公开|统一|面向.*|向?社会|校园|[春秋]季?|补充|(?:20)?\d\d\s*年?\s*届?|年度?|\s|的)+$/u
const BEFORE_NAME =
  /^(?:.{0,12}[：:]|我们(?:是|来自)?|我是|我在|这里是|大家好|同学们好|欢迎(?:加入|报考)?|关于|加入|本公司|我公司|我司|\s)+/u
const NOBODY =
  /^(?:一[家所个支]|某|该|本|其|用人|各|我|(?:公司|单位|课题组|实验室|团队)$|因|现|为)/u

/** The name in a clause such as 我们是青禾科技 or 江州市图书馆因工作需要现面向社会公开. */
function nameIn(clause: string, isSubject: boolean): string {
  let name = withoutFrame(clause)
    .replace(BEFORE_NAME, '')
    .replace(/是一[家所个支].*$/u, '')
  for (let before = ''; before !== name;) {
    before = name
    name = withoutFrame(name.replace(AFTER_NAME, ''))
  }
  const organisation = ORGANISATION.exec(name)?.[0]
  const isName = isSubject && /^[\p{Script=Han}A-Za-z\d（）()&· ]{2,20}$/u.test(name)
  const found = organisation ?? (isName ? name : '')
  return NOBODY.test(found) ? '' : found
}

function employerIn(text: string): string {
  const clauses = clausesOf(text)
  const hiring = clauses.findIndex(isHiring)
  const subject = clauses[hiring]?.split(HIRING)[0] ?? ''
  // 海棠银行2027届校园招聘 names the employer itself; else it was named before.
  const before = clauses.slice(0, Math.max(0, hiring)).toReversed()
  return (
    nameIn(subject, true) ||
    before.map((clause) => nameIn(clause, false)).find(Boolean) ||
    before.map((clause) => nameIn(clause, true)).find(Boolean) ||
    clauses.map((clause) => nameIn(clause, false)).find(Boolean) ||
    ''
  )
}

const JOB_LIST = /(?:岗位|职位)(?:包括|包含|有|为|是)[：:]?([^\n。；;]{2,80})/u

const cellsOf = (line: string) => line.split('\t').map((cell) => cell.trim())
const isJobHeading = (cell: string) => /^(?:招聘|招录|需求)?(?:岗位|职位)(?:名称)?$/u.test(cell)

/** Announcements list their jobs in a table, which a page's text keeps with tabs between its cells. */
function jobsInTable(text: string): string[] {
  const lines = text.split('\n').map(cellsOf)
  const head = lines.findIndex((cells) => cells.length > 1 && cells.some(isJobHeading))
  if (head < 0) return []
  // A cell that spans several rows, such as the department, stands in the first of them only.
  const fromEnd = lines[head]!.length - lines[head]!.findIndex(isJobHeading)
  const rows = lines.slice(head + 1)
  const end = rows.findIndex((cells) => cells.length < 2)
  return rows
    .slice(0, end < 0 ? undefined : end)
    .flatMap((cells) => jobsIn(cells.at(-fromEnd) ?? ''))
}

function jobTitlesIn(text: string): string[] {
  for (const jobsOf of [jobsInTable, listedJobs, numberedJobs]) {
    const jobs = jobsOf(text)
    if (jobs.length > 0) return jobs
  }
  const list = JOB_LABEL.exec(text)?.[1] ?? JOB_LIST.exec(text)?.[1]
  if (list) return jobsIn(list)
  const clauses = clausesOf(text)
  const offers = clauses.slice(Math.max(0, clauses.findIndex(isHiring))).map((clause) => ({
    isCounted: COUNTED.test(clause),
    jobs: isHiring(clause) || COUNTED.test(clause) ? jobsIn(clause.split(HIRING).at(-1)!) : [],
  }))
  const counted = offers.filter(({ isCounted }) => isCounted).flatMap(({ jobs }) => jobs)
  return counted.length > 0 ? counted : (offers.find(({ jobs }) => jobs.length > 0)?.jobs ?? [])
}

const DATE = '(20\\d\\d)\\s*[年./-]\\s*(\\d{1,2})\\s*[月./-]\\s*(\\d{1,2})\\s*日?'
const deadlines = [
  new RegExp(`(?:截止|截至)[^\\n。；;]{0,12}?${DATE}`, 'u'),
  new RegExp(`${DATE}[^\\n。；;，,]{0,10}(?:前|截止|止)`, 'u'),
]

function deadlineIn(text: string): string | null {
  for (const deadline of deadlines) {
    const [, year, month = '', day = ''] = deadline.exec(text) ?? []
    if (year) return [year, month.padStart(2, '0'), day.padStart(2, '0')].join('-')
  }
  return null
}

/** Reads a recruitment text as people write it: a form with labels, or a paragraph of prose. */
export function readByRules(whole: string): Announcement {
  const text = inShortLines(whole)
  // So begins the text that is made out of a job of the job hall.
  const [, company, job] = /^\s*([^\n·]{1,60}) · ([^\n]{1,80})/.exec(text) ?? []
  const employer = company ?? EMPLOYER_LABEL.exec(text)?.[1] ?? employerIn(text)
  return {
    employer: employer.trim(),
    jobTitles: job ? [job.trim()] : [...new Set(jobTitlesIn(text))],
    emails: applicationAddresses(text),
    emailSubject: firstOf(subjectRules, text),
    deadline: deadlineIn(text),
  }
}
