import { type Entry, joinLines, partEntries } from './entries'
import { findDate } from './period'
import { readPerson, splitList } from './person'
import { partSections } from './resume-sections'
import type { TextLine } from './text-line'

const SCHOOL = /(大学|学院|学校|中学|university|college|institute|school|academy)/i
const FACULTY = /(学院|系|学部|faculty|department|school) *(of .+)?$/i
const COMPANY =
  /(公司|集团|科技|银行|有限|传媒|事务所|研究院|研究所|设计院|医院|中心|工作室|大学|中学|小学|幼儿园|inc\b|ltd\b|corp|co\.|group|llc|university|studio|capital|bank\b|labs?\b)/i
const DEPARTMENT = /(部|组|事业群|事业部|department|team)$/i
const POSITION =
  /(实习|兼职|工程师|经理|专员|助理|助教|分析师|研究员|顾问|运营|设计师|教师|老师|编辑|文案|策划|开发|会计|审计|主管|总监|部长|主席|干事|委员|班长|会长|社长|队长|书记|负责人|志愿者|intern|engineer|analyst|manager|assistant|designer|developer|consultant|officer|associate|director|president|secretary|captain|member|lead(er)?\b|volunteer|tutor)/i

const levels: [RegExp, string, string][] = [
  [/博士|ph\.?\s?d|doctor/i, '博士研究生', '博士'],
  [/\bmba\b/i, 'MBA', 'MBA'],
  [/硕士|研究生|master|m\.?sc?\b|m\.a\b/i, '硕士研究生', '硕士'],
  [/本科|学士|bachelor|b\.?(sc?|eng|a)\b/i, '本科', '学士'],
  [/大专|专科|associate/i, '大专', ''],
  [/高中|high school/i, '高中', ''],
]

const LEVEL_WORDS =
  /[（(]?(?:全日制|统招)?(?:博士|硕士|本科|学士|大专|专科|高中|研究生|学位|在读)+[）)]?/g
/** "工学学士" names a kind of degree, "统计学硕士" a subject. */
const DISCIPLINE = /^(哲|经济|法|教育|文|历史|理|工|农|医|军事|管理|艺术)学$/

/** The subject of "Bachelor of Engineering in Software Engineering" or "统计学（硕士）". */
function subjectOf(field: string): string | undefined {
  const english =
    /\bin ([^,，(]+)/i.exec(field) ??
    /^(?:master|bachelor|doctor)\S* of ([^,，(]+)/i.exec(field) ??
    /^[bm]\.?\s?(?:a|sc?|eng|ed)\b\.?\s+([^,，(]+)/i.exec(field)
  if (english) return english[1]?.trim()
  const chinese = field.replace(LEVEL_WORDS, ' ').trim()
  return /^\p{Script=Han}/u.test(chinese) && !DISCIPLINE.test(chinese) ? chinese : undefined
}

/** Takes the first field that fits out of the list. */
function take(fields: string[], fits: (field: string) => boolean): string {
  const at = fields.findIndex(fits)
  return at < 0 ? '' : (fields.splice(at, 1)[0] ?? '')
}

const labelled = (text: string, label: RegExp) =>
  new RegExp(`(?:${label.source})\\s*[:：]?\\s*([^;；。\\n]+)`, 'i').exec(text)?.[1]?.trim()

function readSchool({ start, end, fields, lines }: Entry) {
  const below = joinLines(lines)
  const left = [
    ...fields,
    ...lines
      .filter(({ isItem, text }) => !isItem && text.length < 50)
      .flatMap(({ text }) => text.split(/[\t|｜]/).map((piece) => piece.trim())),
  ]
  const school =
    take(left, (field) => SCHOOL.test(field) && !/^[^大]{1,8}学院$/.test(field)) ||
    take(left, (field) => SCHOOL.test(field))
  const named = take(left, (field) => levels.some(([pattern]) => pattern.test(field)))
  const level = levels.find(([pattern]) => pattern.test(named || below))
  const subject = subjectOf(named)
  const grade = take(left, (field) => /^\d(\.\d+)?\s*\/\s*\d(\.\d+)?$/.test(field))
  const institute = take(left, (field) => FACULTY.test(field))
  const major =
    subject ??
    take(left, (field) => !/[\d:：]|绩点|排名|课程|gpa/i.test(field) && field.length <= 30)
  return {
    school: school.replace(/[（(][^）)]*(?:985|211|双一流)[^）)]*[）)]/, ''),
    major: major.replace(/专业$/, ''),
    institute,
    education_level: level?.[1] ?? '',
    degree: level?.[2] ?? '',
    start_time: start,
    end_time: end,
    score:
      /(?:gpa|绩点|均分)\D{0,6}(\d+(?:\.\d+)?(?:\s*\/\s*\d+(?:\.\d+)?)?)/i.exec(below)?.[1] ??
      grade,
    ranking: /(?:专业|年级|班级)?排名\s*[:：]?\s*([^，,;；。\n]+)/.exec(below)?.[1]?.trim() ?? '',
    major_courses: splitList(labelled(below, /主修课程|核心课程|相关课程|coursework/) ?? ''),
  }
}

function readJob({ start, end, fields, lines }: Entry, isInternship: boolean) {
  const left = [...fields]
  const employer = take(left, (field) => COMPANY.test(field))
  const department = left.length > 1 ? take(left, (field) => DEPARTMENT.test(field)) : ''
  const title = take(left, (field) => POSITION.test(field))
  const company = employer || (left.shift() ?? '')
  const position = title || (left.shift() ?? '')
  const isIntern = isInternship || /实习|intern/i.test(position)
  return {
    company,
    department,
    position,
    start_time: start,
    end_time: end,
    location: left.join(' '),
    job_description: joinLines(lines),
    experience_type: isIntern ? ('internship' as const) : ('employment' as const),
  }
}

const readProject = ({ start, end, fields, lines }: Entry) => ({
  project_name: (fields[0] ?? '').replace(/^项目[一二三四五六七八九十\d]+\s*[:：、.]?\s*/, ''),
  role: fields[1] ?? '',
  start_time: start,
  end_time: end,
  project_description: joinLines(lines),
})

const readResearch = ({ start, end, fields, lines }: Entry) => ({
  lab_name: fields.find((field) => /实验室|课题组|lab\b|研究院|中心/i.test(field)) ?? '',
  project_name: fields[0] ?? '',
  role: fields[1] ?? '',
  start_time: start,
  end_time: end,
  description: joinLines(lines),
})

function readActivity({ start, end, fields: [organization = '', ...others], lines }: Entry) {
  const position = take(others, (field) => POSITION.test(field)) || (others[0] ?? '')
  const description = joinLines(lines)
  return { organization, position, start_time: start, end_time: end, description }
}

/** "国家奖学金（2023年）、英语四级" are two things; what stands in brackets is not parted. */
const listedIn = (lines: TextLine[] = []) =>
  lines.flatMap(({ text }) => text.split(/[、；;](?![^（(]*[)）])/).map((item) => item.trim()))

function readHonor(text: string) {
  const found = findDate(text)
  const honor = (found?.rest ?? text).replaceAll('\t', ' ').trim()
  const award = /(特等|一等|二等|三等|金|银|铜|优秀|first|second|third)[^，,]{0,4}(奖|prize)/i.exec(
    honor,
  )?.[0]
  return { honor_name: honor, honor_date: found?.date ?? '', award: award ?? '' }
}

const TEST =
  /(cet-?\s?[46]|[四六]级|雅思|托福|ielts|toefl|gre\b|gmat|普通话|专[四八]|jlpt|日语\s*n[1-5])/i
const languageNames =
  /(英语|日语|韩语|法语|德语|西班牙语|普通话|粤语|english|mandarin|japanese|french|german)/i

const LABEL = /^[^:：]{1,12}[:：]\s*/
const PAPERS = /^(资格|相关)?证书[:：]/
const HOBBIES = /^(兴趣|爱好|interests|hobbies)/i

/** What lines such as "编程语言：熟悉 Python、SQL" list. */
const itemsOf = (lines: TextLine[] = []) =>
  lines
    .flatMap(({ text }) => splitList(text.replace(LABEL, '')))
    .map((item) =>
      item.replace(/^(熟悉|掌握|精通|了解|熟练使用|熟练掌握|熟练)\s*/, '').replace(/[。.]$/, ''),
    )

const isTongue = (item: string) => TEST.test(item) || languageNames.test(item)
const isCertificate = (item: string) => /证书?$|计算机[一二三四]级/.test(item)

function readSkills(skills: TextLine[] = [], spoken: TextLine[] = [], papers: string[] = []) {
  const told = skills.filter(({ text }) => !HOBBIES.test(text) && !PAPERS.test(text))
  const all = [...itemsOf(told), ...itemsOf(spoken)]
  const others = all.filter((item) => !isTongue(item))
  return {
    languages: [...all, ...papers].filter(isTongue),
    computer_skills: others.filter((item) => !isCertificate(item)),
    other_skills: [...others.filter(isCertificate), ...papers.filter((item) => !isTongue(item))],
  }
}

function readTest(item: string) {
  const known = /(ielts|toefl|gre|gmat|雅思|托福)\s*[:：]?\s*(\d+(?:\.\d+)?)/i.exec(item)
  if (known) return { test_name: known[1] ?? '', score: known[2] ?? '', test_date: '' }
  const score = /(\d+(?:\.\d+)?)\s*分?\s*[)）]?$/.exec(item)?.[1] ?? ''
  const test_name = item.replace(/[(（]?\s*\d+(?:\.\d+)?\s*分?\s*[)）]?$/, '').trim() || item
  return { test_name, score, test_date: '' }
}

/** Entries of a section; one without any period still tells what it names. */
const entriesOf = <Found>(lines: TextLine[] | undefined, read: (entry: Entry) => Found): Found[] =>
  partEntries(lines ?? []).map(read)

/** Finds in a résumé's lines what a profile asks for, by the headings and layouts that are usual. */
export function readResume(lines: TextLine[]) {
  const sections = partSections(lines)
  const { basic_info, position, hobbies, schooling } = readPerson(sections.person ?? [], lines)
  const listed = listedIn(sections.honors)
  const isPaper = (item: string) => TEST.test(item) || isCertificate(item)
  const papers = [
    ...itemsOf(sections.certificates),
    ...itemsOf(sections.skills?.filter(({ text }) => PAPERS.test(text))),
    ...listed.filter(isPaper),
  ]
  const skills = readSkills(sections.skills, sections.languages, papers)
  const schools = entriesOf(sections.education, readSchool)
  const intention = position || (sections.intention ?? []).map(({ text }) => text).join(' ')
  return {
    profile_schema_version: 2,
    basic_info,
    education_background: schools.length > 0 ? schools : [schooling],
    work_experience: [
      ...entriesOf(sections.internship, (entry) => readJob(entry, true)),
      ...entriesOf(sections.work, (entry) => readJob(entry, false)),
    ],
    project_experience: entriesOf(sections.projects, readProject),
    research_experience: entriesOf(sections.research, readResearch),
    extracurricular: entriesOf(sections.campus, readActivity),
    honors: listed.filter((item) => !isPaper(item)).map(readHonor),
    publications: (sections.publications ?? []).map(({ text }) => ({
      title: text,
      publication_date: findDate(text)?.date ?? '',
    })),
    skills: { ...skills, hobbies: [...hobbies, ...itemsOf(sections.hobbies)] },
    standardized_tests: skills.languages.filter((item) => TEST.test(item)).map(readTest),
    ...(sections.evaluation && {
      self_evaluation: { content: joinLines(sections.evaluation) },
    }),
    ...(intention && { job_intentions: [{ intended_position: intention }] }),
  }
}
