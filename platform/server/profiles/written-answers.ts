import { KIN, lookFor } from '@/web/model/applications/answers-beside'
import { inDigits } from '@/web/model/numerals'
import {
  asksForFact,
  asksForName,
  asksForNumber,
  asksForPerson,
  asksForPlace,
  captionOf,
} from './form-captions'

/** "139 0013 9000", "13508123456 打不通打我妈的" */
function seenIn(look: RegExp, answer: string): string {
  const text = answer.normalize('NFKC').trim()
  const said = look.exec(text)?.[0] ?? text
  return /^\+?[\d\s-]{7,}x?$/i.test(said) ? said.replaceAll(/[\s-]/g, '') : said
}

/** "lin99 (手机号也能搜到)", "微信就是lin99" */
const ACCOUNT = /^(?:微信|qq)?号?(?:就?是|[：:])?\s*([\w-]{5,})(?=$|[\s（(，,]+\p{Script=Han})/iu

/** Stands before the name of a person, or behind it. */
const CALLED = new RegExp(`^(?:.{0,6}?(?:叫|是)|${KIN}(?=..))|(?:教授|老师|先生|女士)$`, 'gu')
const IS_PERSON = new RegExp(
  `^(?!${KIN}$)(?!.*[我你他她这那的了吧没不已填写个])\\p{Script=Han}{2,4}$|^\\p{Script=Han}+(?:·\\p{Script=Han}+)+$`,
  'u',
)
/** "我妈，韦丽芳", "韦丽芳（我妈）", "写我爸吧 陈志远" */
function personIn(answer: string): string | undefined {
  const words = answer.split(/[\s，,。；;：:（）()]+/).map((word) => word.replaceAll(CALLED, ''))
  const [person, ...others] = words.filter((word) => IS_PERSON.test(word))
  return others.length === 0 ? person : undefined
}

/** "我现在住在青岛市…", "我是贵州遵义人" */
const LIVES = /^(?:我|家|现在|目前|人)*(?:住在?|在|是)(?=\p{Script=Han}{2})|(?<=..)人$/gu
/** "587吧 理科", "日薪200" */
const AROUND_FIGURES = /(?<=\d)吧(?=[\s，,])|^(?:工资|[日月时年]?薪[资酬水]?|待遇)(?=[\d面按])/g
/** Said with an answer, and no part of it: "上海吧", "大概10万左右". */
const SOFTENED =
  /^(?:大概|大约|差不多|应该是)?([^\s，。；,;]{1,12}?)(?:左右|上下|[的吧啊呀哦嘛啦])*[。！~]*$/u
/** Where nothing is counted they belong to it: "每天两小时左右". */
const isExact = (answer: string) => !/大概|大约|左右|上下/.test(answer) || /[\d千万]/.test(answer)

/** A short answer without what only softens it, and a name without whose it is. */
export function plainAnswer(name: string, answer: string): string {
  const look = lookFor(name)
  if (look) return seenIn(look, answer)
  const text = asksForFact(name) ? answer.trim().replaceAll(AROUND_FIGURES, '') : answer.trim()
  if (/微信|qq/i.test(name)) return ACCOUNT.exec(text)?.[1] ?? text
  // A name may end like a softened word: 书吧, 贴吧.
  if (asksForName(name)) return (asksForPerson(name) && personIn(answer)) || answer
  const said = asksForPlace(name) ? text.replaceAll(LIVES, '') : text
  return (isExact(said) && SOFTENED.exec(said)?.[1]) || said
}

/** Nobody earns 12 元 a month: a small figure is told in thousands or ten thousands. */
export function withScale(name: string, answer: string): string {
  const isYears = /年薪|年收入/.test(name)
  if (!isYears && !/月薪|薪[资酬水]|工资|月收入|待遇/.test(name)) return answer
  const figure = /^\d{1,3}(\.\d+)?$/.test(answer) ? Number(answer) : Infinity
  if (figure < (isYears ? Infinity : 3)) return `${answer}万`
  return figure < 100 ? `${answer}k` : answer
}

/** What people say in another measure than forms count in: "130斤", "半年", "1米75". */
export function measured(name: string, answer: string): string {
  const text = inDigits(answer)
  if (/体重|身高/.test(name)) {
    const [, metre, rest = ''] = /([12])(?:米|(?<=^.)\.)(\d{1,2})/.exec(text) ?? []
    if (metre) return (metre + rest).padEnd(3, '0')
    // "体检是173.5"
    const [figure, ...others] = text.match(/\d+(?:\.\d+)?/g) ?? []
    if (!figure || others.length > 0) return answer
    return /(?<!公)斤/.test(text) ? String(Number(figure) / 2) : figure
  }
  if (!/几个月|月数|[（(]个?月[）)]/.test(name)) return answer
  const [, count, unit] = /^([\d.]+)(个?月|年)$/.exec(text.replace('半年', '6个月')) ?? []
  return count ? String(Number(count) * (unit === '年' ? 12 : 1)) : answer
}

const scales: { [unit: string]: number } = { 元: 1, 千: 1000, k: 1000, 万: 10_000, w: 10_000 }
const AMOUNT = /^约?([\d.,，]+)(?:([万千kw])(\d?))?千?元?(?:\/月|\/年|每月|每年)?$/i

/** "1.5万", "一万五" and "15,000元" are 15000; a range or a condition is no amount. */
function amountIn(answer: string): number {
  const text = inDigits(answer.replaceAll(/\s/g, '').replace('半', '五'))
  const [, figure = '', scale = '元', tenths = ''] = AMOUNT.exec(text) ?? []
  const count = Number(figure.replaceAll(/[,，]/g, '')) + Number(tenths) / 10
  return Math.round(count * scales[scale.toLowerCase()]! * 100) / 100
}

/** Two fields share a caption there: one for the score, one for how high it can be. "3.7/4.0" is said to both. */
function gradeIn(name: string, said: string): string | undefined {
  const [, part] = /绩点\/满分(绩点|满分)$/.exec(captionOf(name)) ?? []
  return part && (said.split('/')[part === '满分' ? 1 : 0] ?? '').trim()
}

/** An answer as its field wants it: "15k" for "期望月薪（元）" is 15000. */
export function writtenFor(name: string, said: string): string {
  const grade = gradeIn(name, said)
  if (grade !== undefined) return grade
  const answer = measured(name, plainAnswer(name, said))
  const [, unit = ''] = /[（(]([^）)]{1,6})[）)]/.exec(name) ?? []
  const [money] = /[元千万]|k(?![a-z])/i.exec(unit) ?? []
  const count = money ? amountIn(withScale(name, answer)) / scales[money.toLowerCase()]! : 0
  // "15" for 万元 is counted in them already.
  if (count >= 1) return String(count)
  const [, figure, measure] = /^([\d.]+)\s*个?(.*)$/.exec(answer) ?? []
  return figure && measure === unit ? figure : answer
}

/** Whether an answer can be what its field holds: no number is all words, and no person's name speaks of 我. */
export function isLikely(name: string, answer: string): boolean {
  if (/^(?:暂|没|无)/.test(answer)) return true
  if (name.includes('微信')) return /[\w-]{5}/.test(answer)
  if (asksForNumber(name)) return /\d|@|\w{4}/.test(answer)
  return !asksForPerson(name) || !/[我你您他她这填怎]/.test(answer)
}
