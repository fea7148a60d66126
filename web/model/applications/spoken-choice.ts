import { inDigits } from '@/web/model/numerals'
import { canonicalTestName } from '@/web/model/profile-form/standardized-tests'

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
  const [text = '', names] = [said.trim().split(/但|不过|只要|只是/)[0], options.filter(Boolean)]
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

/** 五天 and 5天, 半年 and 6个月, 前百分之五 and 前5% are the same. */
const measured = (text: string) =>
  inDigits(
    text
      .toLowerCase()
      .replaceAll('半年', '6个月')
      .replace(/百分之([\d一二三四五六七八九十]+)/, '$1%'),
    '[天日周年月个次%]',
  )

/** Around what is said, and no part of it: 挺好的 */
const SOFT = /^(?:挺|很|蛮|比较|非常)+(?=.)|(?<=..)过了$|(?<=.)[的吧啊呀哦啦]+$/g
const counted = (text: string) =>
  measured(text.replaceAll(SOFT, '')).replaceAll(/[^\p{L}\p{N}]/gu, '')

const DAYS = '一二三四五六日'
const placeIn = (day: string) => DAYS.indexOf(day.replace('天', '日'))
/** "周一到周五", "周三周四周五", "周二、四": so many days of a week. */
function daysIn(said: string): number {
  // "每周四天" names no day.
  const text = said.replaceAll(/星期|礼拜/g, '周').replaceAll(/周(?=[一二三四五六]天)/g, '')
  const [, first = '', last = ''] =
    /周([一二三四五六])[到至~-]周?([二三四五六日天])/.exec(text) ?? []
  if (first) return placeIn(last) - placeIn(first) + 1
  return new Set(text.match(/(?<=周[一二三四五六日天、周]*)[一二三四五六日天]/g)).size
}

const SPANS = /(\d+(?:\.5)?)(?:[~–—到至-](\d+))?(个月|%|[天周年])(?:及?以?([上内下]))?/g
const lengths: { [unit: string]: number } = { 天: 1, 周: 7, 个月: 30, 年: 365 }

/** "4-5个月", "6个月及以上", "前10%": from the least to the most, time in days. */
export function spansIn(said: string) {
  const text = measured(said).replaceAll(/(\d)个[半多]月/g, '$1.5个月')
  return [...text.matchAll(SPANS)].map(([, first, last = first, unit = '', side = '']) => {
    const [least, most] = [first, last].map((count) => Number(count) * (lengths[unit] ?? 1))
    const isUpTo = /[内下]/.test(side) || unit === '%'
    return { least: isUpTo ? 0 : least!, most: side === '上' ? Infinity : most!, unit }
  })
}

/** Where a list offers numbers, the one that holds what is said; nothing for other lists. */
function spanFor(names: readonly string[], said: string): { name?: string } | undefined {
  const spans = names.flatMap((name) => spansIn(name).map((span) => ({ name, ...span })))
  const unit = spans[0]?.unit
  const days = unit === '天' ? daysIn(said) : 0
  const all = days > 1 ? [{ least: days, most: days, unit }] : spansIn(said)
  // Days of a week are no length.
  const isAlike = (one: string) => one !== '%' && unit !== '%' && unit !== '天'
  const told = all.find((one) => one.unit === unit) ?? all.find((one) => isAlike(one.unit!))
  if (!told || !unit) return undefined
  const count = unit === '%' ? told.most : told.least
  const [best] = spans
    .filter(({ least, most }) => least <= count && count <= most)
    .toSorted((one, other) => one.most - one.least - (other.most - other.least))
  return { ...(best && { name: best.name }) }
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

const isNone = (text: string) => /^(?:还|也)?(?:没|未|[无否]$)/.test(text)
/** "有驾照", "早晚班都行" */
const isSome = (text: string) => /^(?:有|是|能|会)|(?:可以|[能行])$/.test(text)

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

/** "南昌或者长沙都行", "高中 实在不行初中也可以" */
const LEAVES_OPEN = /或|[都也][行可能]|优先|首选|为主/
const PREFERS = /优先|最好|首选|最想|为主/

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
  const span = spanFor(names, said)
  if (span) return span.name
  const denials = names.filter(isDenial)
  const others = names.filter((name) => !isDenial(name))
  // "预备的，还没转正", "我不太同意"
  const clauses = said.split(/[，,。；;、\s（）()]+/)
  const parts = clauses.filter((part) => !/[不没非除别]|无(?!锡)/.test(part))
  const [none, ...more] = denials
  if (isNone(text) && parts.length === 0) return more.length === 0 ? none : undefined
  // "从来没挂过", "不会开车"
  const isDenied = parts.length === 0 && /[不没别](?!.?[知清错一])/.test(text)
  const isOnly = names.length === 2 || /^(?:无|没有)$/.test(none ?? '')
  if (isOnly && denials.length === 1 && isDenied) return none
  // "有对象 没结婚" for 未婚
  const denied = clauses.filter((part) => DENIES.test(part)).join()
  const spokenOf = denials.filter((name) => {
    const own = name.replace(DENIES, '')
    return own !== '' && denied.includes(own)
  })
  if (spokenOf.length === 1) return spokenOf[0]
  const likes = alike.filter(([called]) => parts.some((part) => called.test(part)))
  const other = names.filter((name) => likes.some(([, one]) => one.test(name)))
  if (names.length === 2 && denials.length === 1 && isSome(text)) return others[0]
  if (LEAVES_OPEN.test(said)) {
    const wishes = parts
      .flatMap((part) => part.split(/或者?/))
      .flatMap((part) => {
        const name = nearest(others, [counted(part)])
        return name ? [{ part, name }] : []
      })
    const first = wishes.find(({ part }) => PREFERS.test(part)) ?? wishes[0]
    if (first) return first.name
  }
  return (
    nearest(others, parts.map(counted).filter(Boolean)) ??
    (other.length === 1 ? other[0] : undefined)
  )
}
