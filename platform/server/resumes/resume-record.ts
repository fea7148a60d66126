import { type Entry, joinLines, partEntries } from './entries'
import { findDate } from './period'
import { readPerson, splitList } from './person'
import { partSections } from './resume-sections'
import type { TextLine } from './text-line'

const SCHOOL = /(大学|学院|学校|中学|university|college|institute|school|academy)/i
const FACULTY = /(学院|系|学部|faculty|department|school) *(of .+)?$/i
const COMPANY =
  /(公司|集团|科技|银行|有限|传媒|事务所|研究院|研究所|医院|中心|工作室|大学|inc\b|ltd\b|corp|co\.|group|llc|university)/i
const DEPARTMENT = /(部|组|事业群|事业部|department|team)$/i

const levels: [RegExp, string, string][] = [
  [/博士|ph\.?\s?d|doctor/i, '博士', '博士'],
  [/硕士|研究生|master|m\.?sc?\b|mba/i, '硕士', '硕士'],
  [/本科|学士|bachelor|b\.?(sc?|eng|a)\b/i, '本科', '学士'],
  [/大专|专科|associate/i, '大专', ''],
  [/高中|high school/i, '高中', ''],
]

/** The subject of "Bachelor of Engineering in Software Engineering". */
const subjectOf = (field: string) =>
  /\bin (.+)$/i.exec(field)?.[1] ?? /^(?:master|bachelor|doctor)\S* of (.+)$/i.exec(field)?.[1]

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
  const named = left.find((field) => levels.some(([pattern]) => pattern.test(field))) ?? below
  const level = levels.find(([pattern]) => pattern.test(named))
  const subject = subjectOf(named)
  take(left, (field) => field === named)
  const institute = take(left, (field) => FACULTY.test(field))
  const major =
    subject ??
    take(left, (field) => !/[\d:：]|绩点|排名|课程|gpa/i.test(field) && field.length <= 30)
  return {
    school,
    major: major.replace(/专业$/, ''),
    institute,
    education_level: level?.[1] ?? '',
    degree: level?.[2] ?? '',
    start_time: start,
    end_time: end,
    score:
      /(?:gpa|绩点|均分)\D{0,6}(\d+(?:\.\d+)?(?:\s*\/\s*\d+(?:\.\d+)?)?)/i.exec(below)?.[1] ?? '',
    ranking: /(?:专业|年级|班级)?排名\s*[:：]?\s*([^，,;；。\n]+)/.exec(below)?.[1]?.trim() ?? '',
    major_courses: splitList(labelled(below, /主修课程|核心课程|相关课程|coursework/) ?? ''),
  }
}

function readJob({ start, end, fields, lines }: Entry, isInternship: boolean) {
  const left = [...fields]
  const company = take(left, (field) => COMPANY.test(field)) || (left.shift() ?? '')
  const department = left.length > 1 ? take(left, (field) => DEPARTMENT.test(field)) : ''
  const position = left[0] ?? ''
  const isIntern = isInternship || /实习|intern/i.test(position)
  return {
    company,
    department,
    position,
    start_time: start,
    end_time: end,
    location: left.slice(1).join(' '),
    job_description: joinLines(lines),
    experience_type: isIntern ? ('internship' as const) : ('employment' as const),
  }
}

const readProject = ({ start, end, fields, lines }: Entry) => ({
  project_name: fields[0] ?? '',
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

const readActivity = ({ start, end, fields, lines }: Entry) => ({
  organization: fields[0] ?? '',
  position: fields[1] ?? '',
  start_time: start,
  end_time: end,
  description: joinLines(lines),
})

function readHonor({ text }: TextLine) {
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

/** Lines such as "编程语言：Python、SQL" without their labels. */
const itemsOf = (lines: TextLine[] = []) =>
  lines
    .flatMap(({ text }) =>
      splitList(
        text
          .replace(/^[^:：]{1,12}[:：]\s*/, '')
          .replace(/^(熟悉|掌握|精通|了解|熟练使用|熟练掌握)\s*/, ''),
      ),
    )
    .map((item) => item.replace(/[。.]$/, ''))

function readSkills(skills: TextLine[] = [], spoken: TextLine[] = [], papers: TextLine[] = []) {
  const all = itemsOf([...skills, ...spoken, ...papers])
  const isTongue = (item: string) => TEST.test(item) || languageNames.test(item)
  const certificates = new Set(itemsOf(papers))
  return {
    languages: all.filter(isTongue),
    computer_skills: all.filter(
      (item) => !isTongue(item) && !certificates.has(item) && !item.endsWith('证'),
    ),
    other_skills: all.filter(
      (item) => !isTongue(item) && (certificates.has(item) || item.endsWith('证')),
    ),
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
  const { basic_info, position, hobbies } = readPerson(sections.person ?? [], lines)
  const skills = readSkills(sections.skills, sections.languages, sections.certificates)
  const intention = position || (sections.intention ?? []).map(({ text }) => text).join(' ')
  return {
    profile_schema_version: 2,
    basic_info,
    education_background: entriesOf(sections.education, readSchool),
    work_experience: [
      ...entriesOf(sections.internship, (entry) => readJob(entry, true)),
      ...entriesOf(sections.work, (entry) => readJob(entry, false)),
    ],
    project_experience: entriesOf(sections.projects, readProject),
    research_experience: entriesOf(sections.research, readResearch),
    extracurricular: entriesOf(sections.campus, readActivity),
    honors: (sections.honors ?? []).map(readHonor),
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
