import { AFTER_SCHOOL, ANY, isLeftOpen } from '@/platform/server/profiles/open-answers'
import { writtenFor } from '@/platform/server/profiles/written-answers'
import { isPlace, stepsOf } from '@/platform/server/resumes/places'
import { choiceFor, spokenChoice } from '@/web/model/applications/spoken-choice'
import { askedBy, type Control } from './form-page'

const stemOf = (name: string) =>
  name.replace(/(省|市|地区|(壮族|回族|维吾尔)?自治区|特别行政区)$/, '')

/** Of a whole date some lists want the year alone. */
function yearIn(options: string[], value: string): string | undefined {
  const [, year] = /^(\d{4})-\d\d/.exec(value) ?? []
  if (!year) return undefined
  const years = options.map((option) => option.replace(/[年届]$/, ''))
  const isOver = years.filter((one) => /^\d{4}$/.test(one)).every((one) => one > year)
  return (
    options[years.indexOf(year)] ?? (isOver ? options.find((one) => one === '已毕业') : undefined)
  )
}

const RANGE = /^([\d.]+)\s*[-~–—到至]\s*[\d.]+\s*(万|千|k)?元?$/i

/** A box that refuses "8-10万" takes one figure: the lower one. */
export function leastOf(control: Control, said: string): string | undefined {
  const [, least, scale = ''] = RANGE.exec(said) ?? []
  const asked = askedBy(control)
  return least && /[（(]([千万]?元|k)/i.test(asked) ? writtenFor(asked, least + scale) : undefined
}

/** Whoever leaves it to the list, or names several in a sentence, has to be shown to it first. */
export const needsList = ({ role, options }: Control, value: string): boolean =>
  isLeftOpen(value) ||
  (AFTER_SCHOOL.test(value) && !options.includes(value)) ||
  (role === 'combobox' && options.length === 0 && /[，,或]/.test(value))

/** Stands for no choice yet. */
const PROMPT = /^[请选]/

/** "北京和上海" names two towns, 平面与书籍 may be one answer. */
const wishesIn = ({ role }: Control, value: string, offered: string[]): string[] =>
  value.split(
    role === 'textbox' || offered.includes(value)
      ? '、'
      : /、|(?<=[^、\s]{2})(?:以及|[和与跟])(?=[^、\s]{2})/,
  )

/**
 * Of several answers that would do, such as towns, the first one that a list offers which takes only one.
 * `isTaken`: a list that has yet to show its options has taken one of them.
 */
export function wishFor(
  control: Control,
  value: string,
  offered: string[],
  isTaken: boolean,
): string {
  const { name, role, options, value: shown } = control
  if (role === 'boxes') return value
  const all = [...new Set([...options, ...offered])].filter(
    (option) => option && !PROMPT.test(option),
  )
  const wishes = wishesIn(control, value, all)
  const any =
    all.find((option) => /不限|[都均]可/.test(option)) ?? spokenChoice(all, '可以') ?? all[0]
  if (wishes.length === 1) {
    // "都可以，优先杭州"
    return choiceFor(all, value, name) ?? ((ANY.test(value) && any) || value)
  }
  const stems = all.map(stemOf)
  const most = Number(/最多.?(\d)/.exec(name)?.[1] ?? 1)
  const found = wishes.filter((wish) => stems.includes(stemOf(wish))).slice(0, most)
  const isOne = isTaken && all.length === 0 && wishes.slice(1).some((wish) => isLike(wish, shown))
  if (found.length > 0) return found.join('、')
  return isOne ? wishes[0]! : wishes.join('、')
}

const isLike = (wish: string, shown: string) => shown !== '' && stemOf(wish) === stemOf(shown)

/** "专业第5名（共78人）" and "5/78" are 前10%. */
function rankIn(options: string[], value: string): string | undefined {
  const [, place, all] = /(\d+)\s*(?:名?\D{0,3}共|\/)\s*(\d+)/.exec(value) ?? []
  if (!all) return undefined
  const parts = options.map((option) => Number(/^前?(\d+)%$/.exec(option)?.[1] ?? Infinity))
  const fitting = parts.filter((part) => (Number(place) / Number(all)) * 100 <= part)
  const least = Math.min(...fitting)
  return Number.isFinite(least) ? options[parts.indexOf(least)] : undefined
}

/**
 * An answer as a list offers it. Towns are asked for in steps: the province from one list, the town from
 * the next, or both from one.
 * `offered`: what a list without its options at hand had instead; some find nothing for a whole address.
 */
export function optionFor(
  { options, name }: Control,
  value: string,
  offered: string[],
  isRefused: boolean,
): string {
  const all = options.length > 0 ? options : offered
  const spoken = choiceFor(all, value, name) ?? rankIn(all, value)
  if (spoken) return spoken
  const year = yearIn(options, value)
  if (year) return year
  const [province = '', town = ''] = stepsOf(value).map(stemOf)
  // "不想去北京"
  if (!isPlace(value) || !province || !town || /[不别除]/.test(value)) return value
  const isSilent = isRefused && options.length === 0 && offered.length === 0
  const hasProvince = isSilent || offered.some((option) => option.startsWith(province))
  const named = (stem: string) => options.find((option) => stemOf(option) === stem)
  return named(town) ?? named(province) ?? (hasProvince ? `${province}/${town}` : value)
}
