import type { Entry } from './entries'
import { splitList } from './lists'
import { isPlace } from './places'
import { joinLines } from './text-line'
import { fieldsOf, isLevel, isSchool, titlesOf } from './titles'

const FACULTY = /(学院|系|学部|faculty|department|school) *(of .+)?$/i

const levels: [RegExp, string, string][] = [
  [/博士|ph\.?\s?d|doctor/i, '博士研究生', '博士'],
  [/\bmba\b/i, 'MBA', 'MBA'],
  [/硕士|研究生|master|\bm\.?(sc?|eng|a|ed)\b/i, '硕士研究生', '硕士'],
  [/本科|学士|bachelor|\bb\.?(sc?|eng|a|ed)\b/i, '本科', '学士'],
  [/大专|专科|高职|associate|college diploma/i, '大专', ''],
  [/中专|中职|职高|技校/, '中专', ''],
  [/高中|普高|high school/i, '高中', ''],
]

const LEVEL_WORDS =
  /[（(]?(?:全日制|非全日制|[三四五]年制|统招|普通|在职|专业型?|学术型?)?(?:博士|硕士|本科|学士|大专|专科|高职|中专|中职|职高|高中|研究生|专升本|学位|双学位|第二学位|学历|在读|毕业|阶段|交换留?学?生?|访学|辅修)+[）)]?/g
/** "工学学士" and "工程硕士" name a kind of degree, "统计学硕士" a subject. */
const DISCIPLINE =
  /^(?:(?:哲|经济|法|教育|文|历史|理|工|农|医|军事|管理|艺术)学|工程|艺术|(?:applied )?(?:science|arts?|engineering|laws?|medicine|management|commerce|education|business administration))$/i

/** The subject of "Bachelor of Engineering in Software Engineering" or "统计学（硕士）". */
function subjectOf(field: string): string | undefined {
  const english =
    /\bin ([^,，;(]+)/i.exec(field) ??
    /^(?:master|bachelor|doctor)\S* of ([^,，;(]+)/i.exec(field) ??
    /^[bm]\.?\s?(?:a|sc?|eng|ed)\b\.?,?\s+([^,，;(]+)/i.exec(field)
  const subject = english?.[1]?.trim() ?? field.replace(LEVEL_WORDS, ' ').trim()
  return (english || /^\p{Script=Han}/u.test(subject)) && !DISCIPLINE.test(subject)
    ? subject
    : undefined
}

/** Takes the first field that fits out of the list. */
export function take(fields: string[], fits: (field: string) => boolean): string {
  const at = fields.findIndex(fits)
  return at < 0 ? '' : (fields.splice(at, 1)[0] ?? '')
}

const labelled = (text: string, label: RegExp) =>
  new RegExp(`(?:${label.source})\\s*[:：]?\\s*([^;；。\\n]+)`, 'i').exec(text)?.[1]?.trim()

/** "专业排名：5/120", "综合测评专业第3名" or "（专业前 8%）". */
const RANKING =
  /排名\s*[:：]?\s*([^，,;；。\n]+)|((?:专业|年级|班级|学院|全院|院系)(?:第\s*\d+\s*名?|前\s*\d+(?:\.\d+)?\s*%))/

const isHan = (text: string) => /\p{Script=Han}/u.test(text)
/** A school's other name: "海德堡大学 Universität Heidelberg". */
const UNIVERSITY = /^[^\p{Script=Han}]*universi[^\p{Script=Han}]*$/iu

const isSchoolTitle = (part: string) => isSchool(part) || isLevel(part)
/** Marks, ranks and courses are no subject. */
const isRemark = (field: string) =>
  /[\d:：]|绩点|排名|课程|gpa|成绩|师范生$|^保[研送]|推免|年制$|^定向|^统招|^自考|^在校$/i.test(
    field,
  )

/** "就读于江州大学软件工程专业" and "在洛阳技师学校学焊接" name two things without a gap. */
const partSentence = (field: string) =>
  /^在?(.+?(?:大学|学院|学校|中学))(?:学习?|读|攻读)(\S{2,12}?)(?:专业)?$/.exec(field)?.slice(1) ??
  /^(?:就读于|毕业于)?(.+?(?:大学(?:(?:城市|科技|嘉庚|之江|珠江|文理|京江|商|工商|知行|成贤|金城|浦江|应用技术|现代|人文)学院)?|学院))(\S+?)专业(.*)$/
    .exec(field)
    ?.slice(1)
    .filter(Boolean) ?? [field]

/** "专业：历史学 学历：硕士" and "本科：四川大学" */
const withoutQuestions = (field: string) =>
  field
    .replace(/(?:^|\s)(?:所学|就读|毕业|最高)?(?:专业|学历|学位|学校|院校|major)[:：]\s*/gi, '\t')
    .replace(/^(博士|硕士|研究生|本科|大专|专科|高中)[:：]\s*/, '$1\t')

export function readSchool({ start, end, fields, lines }: Entry) {
  const below = [fields.join('\n'), joinLines(lines)].join('\n')
  const told = [
    ...fields
      .map(withoutQuestions)
      .flatMap(partSentence)
      .flatMap((field) => titlesOf(field, isSchoolTitle)),
    ...lines
      .filter(({ isItem }) => !isItem)
      .flatMap(({ text }) => text.split(/[;；]/).flatMap(fieldsOf))
      .map((field) => field.replace(/^major: ([^(]+)(\(.*)?$/i, '$1'))
      .filter((field) => field.length < 60 && !isRemark(field))
      .flatMap((field) => titlesOf(field, isSchoolTitle)),
  ].filter((field) => !isPlace(field))
  const school =
    take(told, (field) => isSchool(field) && !/^[^大]{1,8}学院$/.test(field)) ||
    take(told, isSchool)
  const left = told.filter((field) => !(isHan(school) && UNIVERSITY.test(field)))
  const named = take(left, isLevel)
  const level = levels.find(([pattern]) => pattern.test(named || below))
  const subject = subjectOf(named)
  const grade = take(left, (field) => /^\d(\.\d+)?\s*\/\s*\d(\.\d+)?$/.test(field))
  const institute = take(left, (field) => FACULTY.test(field))
  const major =
    (subject ??
      take(left, (field) => !isRemark(field) && field.length <= (isHan(field) ? 30 : 60))) ||
    (institute.endsWith('系') ? institute : '')
  return {
    school: school.replace(/[（(][^）)]*(?:985|211|双一流)[^）)]*[）)]/, ''),
    major: major.replace(
      /^专业[:：]\s*|[\s/·-]+$|专业$|[（(](?:[二三四五]年制|3-year[^)]*)[)）]$/g,
      '',
    ),
    institute,
    education_level: level?.[1] ?? '',
    degree: level?.[2] ?? '',
    start_time: start,
    end_time: end,
    score:
      /(?:gpa|绩点|均分)\D{0,6}(\d+(?:\.\d+)?(?:\s*\/\s*\d+(?:\.\d+)?)?)/i.exec(below)?.[1] ??
      grade,
    ranking: RANKING.exec(below)?.slice(1).find(Boolean)?.trim() ?? '',
    major_courses: splitList(labelled(below, /主修课程|核心课程|相关课程|coursework/) ?? ''),
  }
}
