import { canonicalTestName } from '@/web/model/profile-form/standardized-tests'
import { counted, spanHolding } from './spoken-spans'

const YES =
  /^(是|对|有|具有|持有|要|需要|行|好|可以|能|会|愿意|同意|接受|服从|没问题|ok|yes)(的|过|啊|吧|呀|哦|并继续)*$/i
const NO =
  /^(否|无|不|没|不是|没有|不要|不用|不想|不需要|不行|不能|不会|不可以|不愿意|不同意|不接受|不服从|no)(的|过|啊|吧|呀|哦)*$/i
const DENIES = /^(否|无(?!锡)|不|没|尚?未|非)/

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
  // "可以接受但不要太多"
  const [text = '', names] = [
    said.trim().split(/但|(?<=.)不过(?!敏)|只要|只是/)[0],
    options.filter(Boolean),
  ]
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
  if (/看|在[办考学]/.test(text)) return undefined
  return /[不没无非未别]/.test(text.replaceAll('没问题', '')) ? denials[0] : others[0]
}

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

/** Denies nothing. */
const isPlain = (clause: string) => !/[不没非除别]|无(?!锡)/.test(clause)

/** What lists call otherwise than people do. */
const alike: readonly [said: RegExp, name: RegExp][] = [
  [/单身/, /^未婚/],
  [/大专/, /专科/],
  [/研究生/, /^硕士/],
  [/爸|父/, /^父/],
  [/妈|母/, /^父?母/],
  [/老[公婆]|爱人|丈夫|妻子/, /配偶/],
  [/^我?[哥姐弟妹]{1,2}$/, /兄弟|姐妹/],
  [/室友|同学|同事|闺蜜/, /朋友/],
  [/小[码号]/, /^s$/i],
  [/中[码号]/, /^m$/i],
  [/大[码号]/, /^l$/i],
]

/** 英语六级 and CET-6 */
const isSameExam = (one: string, other: string): boolean =>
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

/** "从来没挂过" of 无, "有对象 没结婚" of 未婚: the option that denies the same. */
function denialFor(names: readonly string[], clauses: readonly string[]): string | undefined {
  const denials = names.filter(isDenial)
  const [none = '', ...more] = denials
  const isOnly = names.length === 2 || /^(?:无|没有)$/.test(none)
  // 不知道 and 不错 deny nothing.
  const isMeant = isOnly ? /^[无否]$|[不没未别](?!.?[知清错一])/ : /^(?:还|也)?(?:没|未|[无否]$)/
  if (more.length === 0 && !clauses.some(isPlain) && isMeant.test(clauses.join(''))) return none
  const denied = clauses.filter(isDenial).join()
  const found = denials.filter((name) => {
    const own = name.replace(DENIES, '')
    return own !== '' && denied.includes(own)
  })
  return found.length === 1 ? found[0] : undefined
}

/** "南昌或者长沙都行", "高中 实在不行初中也可以" */
const LEAVES_OPEN = /或|[都也][行可能]|优先|首选|为主/
const PREFERS = /优先|最好|首选|最想|为主/

/** Of several that would do the one that is liked best, or else named first. */
function firstWish(names: readonly string[], parts: readonly string[]): string | undefined {
  const wishes = parts
    .flatMap((part) => part.split(/或者?/))
    .map((part) => ({ part, name: nearest(names, [counted(part)]) }))
    .filter(({ name }) => name !== undefined)
  return (wishes.find(({ part }) => PREFERS.test(part)) ?? wishes[0])?.name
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
  const span = spanHolding(names, said)
  if (span) return span.name
  // "预备的，还没转正", "我不太同意"
  const clauses = said.split(/[，,。；;、\s（）()]+/)
  const parts = clauses.filter(isPlain)
  const denial = denialFor(names, clauses)
  if (denial) return denial
  const others = names.filter((name) => !isDenial(name))
  // "有驾照", "早晚班都行"
  const isSome = /^(?:有|是|能|会)|(?:可以|[能行])$/.test(text)
  if (names.length === 2 && others.length === 1 && isSome) return others[0]
  const likes = alike.filter(([called]) => parts.some((part) => called.test(part)))
  const like = names.filter((name) => likes.some(([, one]) => one.test(name)))
  return (
    (LEAVES_OPEN.test(said) ? firstWish(others, parts) : undefined) ??
    nearest(others, parts.map(counted).filter(Boolean)) ??
    (like.length === 1 ? like[0] : undefined)
  )
}
