import { type Entry, entriesOf, readHeads, type Titles, withoutBrackets } from './entries'
import { splitList } from './lists'
import type { NamedLine } from './naming/name-lines'
import { isPlace } from './places'
import { joinLines } from './text-line'

interface Level {
  education_level: string
  degree: string
}

const levels: [RegExp, string, string][] = [
  [/博士|ph\.?\s?d|doctor/i, '博士研究生', '博士'],
  [/\bmba\b/i, 'MBA', 'MBA'],
  [/硕士|研究生|master|\bm\.?(sc?|eng|a|ed)\b/i, '硕士研究生', '硕士'],
  [/本科|学士|bachelor|\bb\.?(sc?|eng|a|ed)\b/i, '本科', '学士'],
  [/大专|专科|高职|associate|college diploma/i, '大专', ''],
  [/中专|中职|职高|技校/, '中专', ''],
  [/高中|普高|high school/i, '高中', ''],
]

export function levelIn(text: string): Level | undefined {
  const found = levels.find(([pattern]) => pattern.test(text))
  return found && { education_level: found[1], degree: found[2] }
}

const isMiddleSchool = (name: string) => /(中学|高中|附中|[一二三四五六七八九十]中)$/.test(name)

const LEVEL_WORDS =
  /[（(]?(?:全日制|非全日制|[三四五]年制|统招|普通|在职|专业型?|学术型?)?(?:博士|硕士|本科|学士|大专|专科|高职|中专|中职|职高|高中|研究生|专升本|学位|双学位|第二学位|学历|在读|毕业|阶段|交换留?学?生?|访学|辅修)+[）)]?/g
/** "工学学士" and "工程硕士" name a kind of degree, "统计学硕士" a subject. */
const DISCIPLINE =
  /^(?:(?:哲|经济|法|教育|文|历史|理|工|农|医|军事|管理|艺术)学|工程|艺术|(?:applied )?(?:science|arts?|engineering|laws?|medicine|management|commerce|education|business administration))$/i

/** The subject of "Bachelor of Engineering in Software Engineering" or "统计学（硕士）". */
function subjectOf(field: string): string {
  const english =
    /\bin ([^,，;(]+)/i.exec(field) ??
    /^(?:master|bachelor|doctor)\S* of ([^,，;(]+)/i.exec(field) ??
    /^[bm]\.?\s?(?:a|sc?|eng|ed)\b\.?,?\s+([^,，;(]+)/i.exec(field)
  const subject = english?.[1]?.trim() ?? field.replace(LEVEL_WORDS, ' ').trim()
  const isSubject = english || /^\p{Script=Han}/u.test(subject)
  return isSubject && !DISCIPLINE.test(subject) ? subject : ''
}

const labelled = (text: string, label: RegExp) =>
  new RegExp(`(?:${label.source})\\s*[:：]?\\s*([^;；。\\n]+)`, 'i').exec(text)?.[1]?.trim()

const SCORE = /(?:gpa|绩点|均分)\D{0,6}(\d+(?:\.\d+)?(?:\s*\/\s*\d+(?:\.\d+)?)?)/i
const GRADE = /(?<![\d.])\d(?:\.\d+)?\s*\/\s*\d(?:\.\d+)?(?![\d.])/
/** "专业排名：5/120", "综合测评专业第3名" or "（专业前 8%）". */
const RANKING =
  /排名\s*[:：]?\s*([^，,;；。\n]+)|((?:专业|年级|班级|学院|全院|院系)(?:第\s*\d+\s*名?|前\s*\d+(?:\.\d+)?\s*%))/

/** How well somebody did, and what they learned. */
const resultsIn = (text: string) => ({
  score: SCORE.exec(text)?.[1] ?? GRADE.exec(text)?.[0] ?? '',
  ranking: RANKING.exec(text)?.slice(1).find(Boolean)?.trim() ?? '',
  major_courses: splitList(labelled(text, /主修课程|核心课程|相关课程|coursework/) ?? ''),
})

const isLong = (text: string) => text.length > (/\p{Script=Han}/u.test(text) ? 60 : 100)

/** What somebody studied may stand on a line that looks like all text. */
function readSchoolHeads(entries: Entry[]): Titles[] {
  const heads = entries.map(({ head }) => head)
  const named = readHeads('schools', heads)
  const whole = entries.map(({ head, lines: [next] }, at) => {
    const isWhole = named[at]!['major'] || named[at]!['level'] || !next || isLong(next.text)
    return isWhole ? head : `${head}\n${next.text}`
  })
  return readHeads('schools', whole)
}

/** "经济学学士（主修）/ 统计学学士（辅修）" */
const MAIN = /(\p{Script=Han}{2,}?)(?:专业|学士|硕士)?\s*[（(]主修[）)]/u

/** "法律硕士（法学）" is studied as a whole. */
function majorIn(head: string, { major = [], level = [] }: Titles): string {
  const [, main] = MAIN.exec(head) ?? []
  if (main) return main
  const [first = '', second] = major
  const whole = `${first}${level[0]}（${second}）`
  return second && head.replaceAll('(', '（').replaceAll(')', '）').includes(whole) ? whole : first
}

/** "江州大学王平法学院" is a part of a university, whoever it is named after. */
function schoolIn(head: string, { school = [], institute = [] }: Titles): string {
  const [own = '', part = ''] = [school[0], institute[0]]
  const [, university, name] = /^(.+大学)(\p{Script=Han}{2,4})$/u.exec(own) ?? []
  const isNamed = part.length > 2 && head.includes(own + part) && !isPlace(name ?? '')
  return (isNamed && university) || own || part
}

function readSchool({ start, end, head, lines }: Entry, titles: Titles) {
  const { school = [], level = [], institute = [] } = titles
  const written = level.join(' ')
  const whole = [head, joinLines(lines)].join('\n')
  const middle = isMiddleSchool(school.join(' ')) ? levelIn('高中') : undefined
  return {
    school: schoolIn(head, titles),
    major:
      withoutBrackets(majorIn(head, titles).replace(/专业$/, '')) ||
      (written && subjectOf(withoutBrackets(written))) ||
      institute.find((one) => one.endsWith('系')) ||
      '',
    institute: institute[0] ?? '',
    ...(levelIn(level[0] ?? '') ??
      levelIn(written) ??
      // It may be broken at the edge of a column.
      levelIn(head) ??
      levelIn(head.replaceAll('\n', '')) ??
      middle ??
      levelIn(whole) ?? { education_level: '', degree: '' }),
    start_time: start,
    end_time: end,
    ...resultsIn(whole),
  }
}

export function readSchools(named: NamedLine[]) {
  const entries = entriesOf(named)
  const heads = readSchoolHeads(entries)
  const schools = entries.map((entry, at) => readSchool(entry, heads[at]!))
  // Forms name the last school a second time, beside the person.
  const isTold = (one: (typeof schools)[number]) =>
    schools.some(
      (other) => other !== one && other.end_time && (other.school === one.school || !one.school),
    )
  return schools.filter((one) => one.end_time || !isTold(one))
}
