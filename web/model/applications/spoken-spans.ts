import { inDigits } from '@/web/model/numerals'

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
/** What is said in few words, without marks and with digits. */
export const counted = (text: string) =>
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
export function spanHolding(names: readonly string[], said: string): { name?: string } | undefined {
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
