import { canonicalTestName } from '@/web/model/profile-form/standardized-tests'

const YES =
  /^(是|对|有|具有|持有|要|需要|行|好|可以|能|会|愿意|同意|接受|服从|没问题|ok|yes)(的|过|啊|吧|呀|哦|并继续)*$/i
const NO =
  /^(否|无|不|没|不是|没有|不要|不用|不想|不需要|不行|不能|不会|不可以|不愿意|不同意|不接受|不服从|no)(的|过|啊|吧|呀|哦)*$/i
const DENIES = /^(否|无|不|没|未|非)/

/** Says nothing of what it answers. */
export const isYesOrNo = (text: string): boolean => YES.test(text) || NO.test(text)

/** What one of two opposite choices is called. */
export const isDenial = (name: string): boolean => DENIES.test(name)

/** Of 是否统招 and 接受出差 these are 统招 and 出差: "两段都是统招" says yes to it. */
const coreOf = (question: string) =>
  question.replaceAll(/是否|有无|能否|可否|接受|服从|愿意|[（(].*|[^\p{L}]/gu, '')

/** Says yes or no to what it stands beside. */
const AROUND = /[我不没别可以要想会能愿意都也的了吧]/g

/** The longest run of letters that both have. */
export function sharedRun(text: string, name: string): number {
  let longest = 0
  for (let at = 0; at + longest < text.length; at += 1) {
    while (at + longest < text.length && name.includes(text.slice(at, at + longest + 1))) {
      longest += 1
    }
  }
  return longest
}

/**
 * 没有 means 无 or 否, 服从 means 是: where a question has two opposite choices, the one that is meant.
 * Nothing for any other answer or question.
 */
export function spokenChoice(
  options: readonly string[],
  said: string,
  question = '',
): string | undefined {
  const [text, names] = [said.trim(), options.filter(Boolean)]
  const [denials, others] = [names.filter(isDenial), names.filter((name) => !isDenial(name))]
  if (names.includes(text) || denials.length !== 1 || others.length !== 1) return undefined
  // "没有" says yes to 是否无犯罪记录.
  const hasNone = /[无未没]/.test(text)
  if (/是否[无未没]/.test(question) && (hasNone || text.startsWith('有'))) {
    return hasNone ? others[0] : denials[0]
  }
  // "是，都是统招"
  const [first = ''] = text.split(/[，,。；;\s]/)
  if (NO.test(first)) return denials[0]
  if (YES.test(first)) return others[0]
  // "要住" to 是否住宿舍, "可以服从，最好别分到外地" to 是否服从调剂
  const own = first.replaceAll(AROUND, '')
  if (own && holdsInOrder(question, own)) return /[不没无别]/.test(first) ? denials[0] : others[0]
  const core = coreOf(question)
  if (core.length < 2 || sharedRun(text, core) < Math.max(2, core.length / 2)) return undefined
  if (/看/.test(text)) return undefined
  return /[不没无非未别]/.test(text.replaceAll(/没问题|不过/g, '')) ? denials[0] : others[0]
}

const NUMERALS = '零一二三四五六七八九'
/** Around what is said, and no part of it: 挺好的 */
const SOFT = /^(?:挺|很|蛮|比较|非常)+(?=.)|(?<=.)[的吧啊呀哦啦]+$/g
/** 五天 and 5天, 半年 and 6个月, 前百分之五 and 前5% are the same. */
const counted = (text: string) =>
  text
    .toLowerCase()
    .replaceAll(SOFT, '')
    .replaceAll('半年', '6个月')
    .replace(/百分之([一二三四五六七八九]?)(十?)/, (_, digit: string, ten: string) =>
      digit || ten ? String((NUMERALS.indexOf(digit) || 1) * (ten ? 10 : 1)) : '',
    )
    .replaceAll(/[一二两三四五六七八九](?=[天日周年月个次])/g, (digit) =>
      String(NUMERALS.indexOf(digit.replace('两', '二'))),
    )
    .replaceAll(/[^\p{L}\p{N}]/gu, '')

/** A number is one word, and so is what is written in Latin letters: 3天 is none of 13天. */
const wordsOf = (text: string) => text.match(/\d+(?:\.\d+)?|[a-z]+|./gu) ?? []

/** The longest run of words that both have. */
function commonRun(text: string, name: string): string {
  const [said, own] = [wordsOf(text), ` ${wordsOf(name).join(' ')} `]
  let longest: string[] = []
  for (const at of said.keys()) {
    const run = (more: number) => said.slice(at, at + longest.length + more)
    while (run(1).length > longest.length && own.includes(` ${run(1).join(' ')} `)) longest = run(1)
  }
  return longest.join('')
}

/** 内部推荐 for 内推 */
function holdsInOrder(whole: string, part: string): boolean {
  let at = 0
  for (const letter of whole) if (letter === part[at]) at += 1
  return at === part.length
}

const isNone = (text: string) => /^(?:还|也)?(?:没|未|[无否]$)/.test(text)
/** "有驾照", "早晚班都行" */
const isSome = (text: string) => /^(?:有|是|能|会)|(?:可以|[能行])$/.test(text)
const EITHER = /[都均](?:行|可|要|好|能)|不限/

/** What lists call otherwise than people do. */
const alike = [
  ['单身', '未婚'],
  ['大专', '专科'],
]

/** 英语六级 and CET-6 */
export const isSameExam = (one: string, other: string): boolean =>
  /^(cet|tem)\d$/.test(canonicalTestName(one)) &&
  canonicalTestName(one) === canonicalTestName(other)

/** The one name with which a text has most in common; 党员 is 中共党员 rather than 中共预备党员. */
function nearest(names: readonly string[], parts: readonly string[]): string | undefined {
  const shared = names.flatMap((name) =>
    parts.map((part) => {
      const run = commonRun(part, counted(name))
      const isMeant = run.length > 1 || /[a-z]/.test(run) || run === part || run === counted(name)
      return { name, run: isMeant ? run : '' }
    }),
  )
  const exam = names.find((name) => parts.some((part) => isSameExam(name, part)))
  const most = Math.max(1, ...shared.map(({ run }) => run.length))
  const found = shared.filter(({ run }) => run.length === most)
  const isShort = (name: string) =>
    parts.some((part) => part.length > 1 && holdsInOrder(name, part))
  const [best, ...rest] = (
    found.length > 0 ? found.map(({ name }) => name) : names.filter(isShort)
  ).toSorted((a, b) => a.length - b.length)
  // 本科 and 硕士 in one breath are no choice, 硕士研究生 and 博士研究生 no answer to 研究生.
  if (exam && found.length === 0) return exam
  const isOne = new Set(found.map(({ run }) => run)).size < 2
  return isOne && rest.every((name) => name.length > best!.length) ? best : undefined
}

/** The one option that is meant by words of somebody's own: 中共党员 by "党员", 本科 by "本科在读". */
export function choiceFor(
  options: readonly string[],
  said: string,
  question = '',
): string | undefined {
  const names = options.filter(Boolean)
  const spoken = names.includes(said.trim()) ? said.trim() : spokenChoice(names, said, question)
  const text = counted(said.replace('没问题', ''))
  // What is agreed to is said in plain words.
  const isConsent = names.some((name) => /同意|授权|承诺/.test(name))
  if (spoken || !text || isConsent) return spoken
  const denials = names.filter(isDenial)
  const others = names.filter((name) => !isDenial(name))
  // "预备的，还没转正", "我不太同意"
  const parts = said.split(/[，,。；;、\s（）()]+/).filter((part) => !/[不没无非除别]/.test(part))
  if (isNone(text) && parts.length === 0) return denials.length === 1 ? denials[0] : undefined
  // "从来没挂过"
  const isDenied = parts.length === 0 && /[不没别](?![知清错一])/.test(text)
  if (names.length === 2 && denials.length === 1 && isDenied) return denials[0]
  const likes = alike.flatMap((some) => (some.includes(text) ? some : []))
  const other = names.find((name) => likes.some((one) => name.endsWith(one)))
  if (other) return other
  const either = EITHER.test(text) && names.find((name) => EITHER.test(name))
  if (either) return either
  if (names.length === 2 && denials.length === 1 && isSome(text)) return others[0]
  return nearest(others, parts.map(counted).filter(Boolean))
}
