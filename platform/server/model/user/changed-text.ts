import { placesFor } from '@/platform/server/profiles/form-places'
import { plainName } from './field-names'
import { placeOf } from './removals'
import type { Wish } from './spoken-fields'

/** "学府路11号" and "12号" are said of the end of an address. */
function withinAddress(said: string, value: string): string {
  const [, street, unit] = /^(?:(\p{L}{2,})\d|\d+(\p{L}))/u.exec(value) ?? []
  const start = unit ? said.search(new RegExp(`\\d+${unit}`)) : street ? said.indexOf(street) : 0
  if (start <= 0) return value
  const end = said.indexOf(value.at(-1)!, start)
  return said.slice(0, start) + value + (end < 0 ? '' : said.slice(end + 1))
}

/** What a field says once one of the things is changed that it holds: of "父亲姓名及工作单位" one of the two. */
export function withPart(name: string, { label, value, wrong }: Wish, said: string): string {
  if (wrong && said.includes(wrong)) return said.replace(wrong, () => value)
  // By the next message it has been corrected.
  if (wrong && said.includes(value)) return said
  if (plainName(name).endsWith('地址')) return withinAddress(said, value)
  const [, first = '', second = ''] = /^(.{2,}?)[及和与](.{2,})$/.exec(name) ?? []
  const [, one = said, gap = ' ', other = ''] =
    /^([^\s，,、；;]+)([\s，,、；;]+)(.+)$/su.exec(said) ?? []
  if (/\S\s+\S/.test(value)) return value
  const isNamed = (thing: string) =>
    thing.endsWith(plainName(label).slice(-2)) && !/[及和与]|人$/.test(label)
  if (isNamed(second) && one && one !== value) return one + gap + value
  return isNamed(first) && other ? value + gap + other : value
}

/** "最后是6不是8" */
function withEnd({ value, part = value }: Wish, said: string): string {
  const isMeant = part === value || said.endsWith(part)
  return isMeant ? said.slice(0, -part.length) + value : said
}

/** Of words that stand apart, each with the mark before it. */
export function without(value: string, word: string): string {
  const parts = value.split(/([、，,。；;\s]+)/)
  const at = parts.indexOf(word)
  return at < 0 ? value : parts.toSpliced(Math.max(0, at - 1), 2).join('')
}

const PLACE_IN_TEXT = /^(?:第([一二三四五六七八九\d])|(最后[那这一]?))([条个项句段篇])$/

/** Sentences, or what stands apart in a list, each with the mark behind it. */
function itemsOf(said: string, isSentence = false): string[] {
  const mark = ['\n', '；', '、'].find((one) => !isSentence && said.includes(one)) ?? '。！？；\n'
  return said.match(new RegExp(`[^${mark}]+[${mark}]*`, 'g')) ?? []
}
const withoutLast = (items: string[]) => items.join('').replace(/[\n；、]$/, '')

/** "获奖删掉第二条" */
function withoutItem(said: string, which: string): string | undefined {
  const [, ordinal = '', isLast, kind] = PLACE_IN_TEXT.exec(which) ?? []
  if (!kind) return undefined
  const items = itemsOf(said, kind === '句')
  const at = isLast ? items.length - 1 : placeOf(ordinal)
  return withoutLast(items.filter((_, place) => place !== at))
}

/** "奖学金那条删了": the item that speaks of it, but no sentence. */
function withoutWord(said: string, word: string): string {
  const rest = without(said, word)
  if (rest !== said || /[，。]/.test(said)) return rest
  return withoutLast(itemsOf(said).filter((one) => !one.includes(word)))
}

/** What is added to a text follows it as its other parts do. */
function withMore(said: string, value: string, name: string): string {
  const text = without(said, value)
  if (!text || text.includes(value)) return text || value
  // 江州大学设计学院
  const isOne = placesFor(name)[0]?.startsWith('education_background.')
  const [mark = isOne ? '' : /[，。！]/.test(text) ? '。' : '、'] = /\n|；/.exec(text) ?? []
  return text + (/[。！？；\n]$/.test(text) ? '' : mark) + value
}

/** What each kind of change makes of what a field says; to empty it takes more than its text. */
export const changes: Record<
  Exclude<NonNullable<Wish['change']>, 'none'>,
  (wish: Wish, said: string, name: string) => string
> = {
  part: ({ part = '', value }, said) => said.replace(part, () => value),
  end: withEnd,
  less: ({ value }, said) =>
    value === '空格'
      ? said.replaceAll(/\s/g, '')
      : (withoutItem(said, value) ?? withoutWord(said, value)),
  more: ({ value }, said, name) => withMore(said, value, name),
}
