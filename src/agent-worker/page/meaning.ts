import { DENIES, isKindOf } from './in-page/wording.js'
import { findTime } from './moments'
import { choicesOf, counted, levelsOf, type Place, plain } from './places'

const ASIDE = /[（(][^）)]*[）)]/g
const MONEY = /^([\d.,\s~至到–—-]|[kw千万元]|\/[年月]|每[年月])+$/i
const HAS_UNIT = /[kw千万元]/i
const ABOUT = /^约|左右$/g
const OPEN_END = /(及?以[上下]|[+＋])$/
const TIMES: { [unit: string]: number } = { k: 1000, 千: 1000, w: 10_000, 万: 10_000 }
const LEAST_SUM = 1000
const IS_NAME = /(大学|学院|学校|中学|银行|公司|集团|医院)$/

/** 不超过25% and 至多25% end where 25%以内 does. */
const bounded = (text: string) =>
  counted(text)
    .replace(/^(?:不超过|不多于|不高于|至多|最多|≤)(.*\d.*)$/, '$1以内')
    .replace(/^(?:不少于|不低于|至少|最少|≥)(.*\d.*)$/, '$1以上')
    .replace(/(?<=\d\D{0,3}?)(之内|以下|(?<!以)内)$/, '以内')

const isSame = (text: string, own: string) => bounded(text) === bounded(own)

/** 全国二级 leaves out of 全国计算机等级考试二级 what the others of its list would say, too. */
function isGradeOf(said: string, offered: string): boolean {
  const [text, own] = [counted(said), counted(offered)]
  const numbersIn = (one: string) => one.match(/\d+/g)?.join()
  let at = -1
  const isWithin = own.split('').every((letter) => (at = text.indexOf(letter, at + 1)) >= 0)
  return (
    own.length > 2 &&
    /\d/.test(own) &&
    isWithin &&
    numbersIn(text) === numbersIn(own) &&
    text[0] === own[0] &&
    text.at(-1) === own.at(-1) &&
    !text.split('').some((letter) => DENIES.test(letter) && !own.includes(letter))
  )
}

/** 一个月内 stands for 一个月以内, but 可接受 not for 可不接受, and 1个月内 not for 11个月内. */
function isShorter(said: string, offered: string): boolean {
  const [text, own] = [counted(said), counted(offered)]
  if (text.length < 3 || own.length !== text.length + 1) return false
  const at = text.split('').findIndex((letter, place) => letter !== own[place])
  return (
    at > 0 &&
    !DENIES.test(own[at]!) &&
    !/\d/.test(own[at]!) &&
    text === own.slice(0, at) + own.slice(at + 1)
  )
}

/** And 1周以内 for 1周内: where the number is the same, a letter more says nothing else. */
const isLonger = (text: string, own: string) => /\d/.test(counted(own)) && isShorter(own, text)

/** Each word gives a letter: 共青团员 for 中国共产主义青年团团员, but not 江西大学 for 江西师范大学. */
function isAbbreviated(text: string, own: string): boolean {
  let [at, second] = [-1, 0]
  for (const [place, letter] of text.split('').entries()) {
    const next = own.indexOf(letter, at + 1)
    if (next < 0) return false
    if (place === 1) second = next - at
    at = next
  }
  const isDenied = own.split('').some((letter) => DENIES.test(letter) && !text.includes(letter))
  return !/\d/.test(own) && text.length > 2 && second > 1 && own.endsWith(text.at(-1)!) && !isDenied
}

/** 农业户口 is a 农业家庭户口, but 江西大学 no 江西师范大学. */
function isShortened(text: string, own: string): boolean {
  const isSameEnds = text.slice(0, 2) === own.slice(0, 2) && text.slice(-2) === own.slice(-2)
  let at = -1
  const isWithin = text.split('').every((letter) => (at = own.indexOf(letter, at + 1)) >= 0)
  return text.length > 3 && isSameEnds && isWithin && !/\d/.test(own) && !IS_NAME.test(own)
}

/** 2027年 and 2027届 are the same year. */
const isOfYear = (text: string, own: string) =>
  /^\d{4}[年届]?$/.test(text) && own.startsWith(text.slice(0, 4)) && !/\d/.test(own.slice(4))

/** 前15% lies in 10%-30%, and in 前20% where there is no nearer one; 3/120 is a rank, too. */
function findRank(offered: string[], wanted: string): string | undefined {
  const [, place, among] = /^(\d+)[/／](\d+)$/.exec(plain(wanted)) ?? []
  const [, percent] = /^\D{0,6}前(\d+(?:\.\d+)?)%$/.exec(plain(wanted)) ?? []
  const rank = among ? (Number(place) / Number(among)) * 100 : Number(percent ?? NaN)
  const spans = [...new Set(offered)].flatMap((one) => {
    const [first, last = 0] = (plain(one).match(/\d+(?=%)/g) ?? []).map(Number)
    if (first === undefined) return []
    const [from, to] = last ? [first, last] : /[后外]/.test(one) ? [first, 100] : [0, first]
    return rank > from && rank <= to ? { one, width: to - from } : []
  })
  return spans.toSorted((one, other) => one.width - other.width)[0]?.one
}

/** The sums of "8-10k"; a unit counts for the numbers before it, too. */
function sumsIn(text: string): number[] {
  if (!MONEY.test(text)) return []
  const found = [...text.matchAll(/(\d[\d,]*(?:\.\d+)?)\s*([kw千万]?)/gi)]
  const last = found.at(-1)?.[2] ?? ''
  return found.map(([, digits = '', unit]) => {
    const times = TIMES[(unit || last).toLowerCase()] ?? 1
    return Number(digits.replaceAll(',', '')) * times
  })
}

const FROM_TO = /^(\d[\d.]*)\s*([kw千万]?元?)\s*[-~～至到–—]+\s*(\d[\d.]*)\s*([kw千万]?元?)$/i

/** 8-12K as two lists side by side want it: 8K, and 12K. */
export function splitSums(text: string): [string, string] | undefined {
  const [, from, own, to, unit] = FROM_TO.exec(text.trim()) ?? []
  return from && to && unit ? [`${from}${own || unit}`, `${to}${unit}`] : undefined
}

/** 8001-10000元 begins where 4001-8000元 ends. */
function isSameMoney(text: string, own: string): boolean {
  const [wanted, offered] = [sumsIn(text), sumsIn(own)]
  return (
    wanted.length > 0 &&
    HAS_UNIT.test(text + own) &&
    wanted.length === offered.length &&
    wanted.every((sum, at) => sum >= LEAST_SUM && Math.abs(sum - offered[at]!) <= 1)
  )
}

/** 22k lies in 20-25k and in 20k以上. */
function liesIn(text: string, own: string): boolean {
  const [sum = 0, ...more] = sumsIn(text)
  const [least = 0, most, ...others] = sumsIn(own.replace(OPEN_END, ''))
  const isMoney = HAS_UNIT.test(text + own) && sum >= LEAST_SUM && least >= LEAST_SUM
  if (!isMoney || more.length + others.length > 0) return false
  if (most !== undefined) return least <= sum && sum <= most
  return OPEN_END.test(own) && (own.endsWith('下') ? sum <= least : sum >= least)
}

/** The one choice that has a sum; what lies on the border of two is left to people. */
export function findSum(offered: string[], wanted: string): string | undefined {
  const all = [...new Set(offered)]
  const text = plain(wanted).replace(ABOUT, '')
  const only = (isIt: typeof liesIn) => all.filter((one) => isIt(text, plain(one)))
  const same = only(isSameMoney)
  const [sum, ...others] = same.length > 0 ? same : only(liesIn)
  return others.length > 0 ? undefined : sum
}

/** The one of all there are that is meant by words of one's own; where nothing is called so. */
export function findMeant(offered: string[], wanted: string): string | undefined {
  const whole = plain(wanted)
  const sum = findSum(offered, wanted)
  if (sum !== undefined || (MONEY.test(whole) && HAS_UNIT.test(whole))) return sum
  const found = findRank(offered, wanted) ?? findTime(offered, wanted)
  if (found !== undefined) return found
  const text = whole.replaceAll(ASIDE, '')
  if (choicesOf(text).length > 1 || levelsOf(text).length > 1) return undefined
  const near = (isNear: typeof isKindOf) =>
    [...new Set(offered)]
      .filter((one) => isNear(text, plain(one)))
      .toSorted((one, other) => one.length - other.length)
  const [same] = near(isSame)
  if (same !== undefined) return same
  const [shorter, ...others] = [...near(isShorter), ...near(isLonger)]
  if (others.length > 0) return undefined
  const only = (isNear: typeof isKindOf) => {
    const [one, ...more] = near(isNear)
    return more.length === 0 ? one : undefined
  }
  const called = near(isKindOf).at(-1) ?? shorter ?? near(isAbbreviated)[0]
  return called ?? only(isShortened) ?? only(isGradeOf) ?? only(isOfYear)
}

export const AREA = /(?<=..)(省|市|区|县|自治[区州县]|特别行政区)$/

/** Left over of 浙江省杭州市 and 新疆维吾尔自治区喀什 where only 浙江 and 新疆 are offered. */
const KIND_OF_AREA = /^(\p{L}{0,4}自治区|特别行政区|省|市|区|县)(?=..)/u
/** Behind a name it leads to what that holds. */
const ARROW = /[›>▸▶❯]$/

/** 湖北省武汉市 names two levels without a mark between them: the one that is offered, and what is left. */
export function splitLevels(places: Place[], value: string): [string, string] | undefined {
  const text = plain(value)
  const nameOf = (said: string) => plain(said).replace(ARROW, '')
  const starts = places.flatMap(({ text: said, isField, isOff }) => {
    const own = nameOf(said)
    const start = [own, own.replace(AREA, '')].find((one) => one.length > 1 && text.startsWith(one))
    const left = start ? text.slice(start.length) : ''
    const rest = start && AREA.test(start) ? left : left.replace(KIND_OF_AREA, '')
    return !isField && !isOff && /^\p{L}./u.test(rest) ? [[said, rest] as const] : []
  })
  const [longest] = starts.toSorted(([, one], [, other]) => one.length - other.length)
  return longest && [...longest]
}
