import { isRecord } from '@/web/model/profile-form'
import { canonicalTestName } from '@/web/model/profile-form/standardized-tests'
import { captionOf } from './form-captions'

const ASKED = /^(.{2,12}?)(?:考试)?(?:成绩|分数|得分)$/
const EXAMS = new Set(['cet4', 'cet6', 'tem4', 'tem8', 'ielts', 'toefl'])
const examIn = (name: string) => canonicalTestName(ASKED.exec(captionOf(name))?.[1] ?? '')
/** "四级530" as a field for the score of that very exam wants it. */
export function scoreFor(name: string, answer: string): string {
  const [, called = '', score] = /^([^\d]{0,8})(\d{2,3}(?:\.\d)?)分?$/.exec(answer) ?? []
  // "没过 四级512" tells no score of 六级.
  const [level] = /[四六八](?=级?\s*$)/.exec(called) ?? []
  const isOther = level !== undefined && !name.includes(level) && /[四六八]/.test(name)
  return (score && !isOther && EXAMS.has(examIn(name)) && score) || answer
}

/** In words: "英语六级 568". */
const TOLD = /^(.*?\D)(?<!cet-?|tem-?)(\d{1,3}(?:\.\d)?)\s*分?$/i

const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '')
const entriesIn = (held: unknown) => (Array.isArray(held) ? held.filter(isRecord) : [])

/** "CET-4成绩": a profile may tell of an exam in any of four sections. */
export function scoreIn(profile: object, name: string): string {
  const exam = examIn(name)
  if (!EXAMS.has(exam)) return ''
  const { basic_info, standardized_tests, language_proficiency, skills } = profile as {
    [section: string]: unknown
  }
  const isMeant = (called: unknown) => canonicalTestName(textOf(called)) === exam
  const languages = entriesIn(language_proficiency)
  const told = isRecord(skills) && Array.isArray(skills['languages']) ? skills['languages'] : []
  const found = [
    isRecord(basic_info) && basic_info[`${exam}_score`],
    ...entriesIn(standardized_tests).map((one) => isMeant(one['test_name']) && one['score']),
    ...languages.map((one) => one[exam]),
    ...languages.map((one) => isMeant(one['certificate_name']) && one['score']),
    ...told.map((text) => {
      const [, called, score] = TOLD.exec(textOf(text)) ?? []
      return isMeant(called) && score
    }),
  ]
  return found.map(textOf).find(Boolean) ?? ''
}

const ENGLISH = [
  ['CET-6', '英语六级（CET-6）'],
  ['CET-4', '英语四级（CET-4）'],
]

/** What a profile tells of somebody's English by their exams alone. */
export function englishIn(profile: object, name: string): string {
  const caption = captionOf(name)
  const isLanguage = /^(外语)?语种$/.test(caption)
  if (!isLanguage && !/^(英语|外语|语言)(能力|水平|等级)$/.test(caption)) return ''
  const [passed] = ENGLISH.flatMap(([exam, called]) => {
    const score = scoreIn(profile, `${exam}成绩`)
    return score ? `${called} ${score}` : []
  })
  return passed ? (isLanguage ? '英语' : passed) : ''
}
