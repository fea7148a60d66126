import { isPlace, stepsOf } from '@/platform/server/resumes/places'
import type { Control } from './form-page'

const stemOf = (name: string) =>
  name.replace(/(省|市|地区|(壮族|回族|维吾尔)?自治区|特别行政区)$/, '')

/** Of a whole date some lists want the year alone. */
function yearIn(options: string[], value: string): string | undefined {
  const [, year] = /^(\d{4})-\d\d/.exec(value) ?? []
  return year && options.find((option) => option.replace(/[年届]$/, '') === year)
}

/** Of several towns that the user would go to, the first one that a list offers which takes only one. */
export function wishFor({ options }: Control, value: string, offered: string[]): string {
  const wishes = value.split('、')
  const stems = [...options, ...offered].map(stemOf)
  const found = wishes.find((wish) => stems.includes(stemOf(wish)))
  return wishes.length > 1 && found ? found : value
}

/**
 * An answer as a list offers it. Towns are asked for in steps: the province from one list, the town from
 * the next, or both from one.
 * `offered`: what a list without its options at hand had instead; some find nothing for a whole address.
 */
export function optionFor(
  { options }: Control,
  value: string,
  offered: string[],
  isRefused: boolean,
): string {
  const year = yearIn(options, value)
  if (year) return year
  const [province = '', town = ''] = stepsOf(value).map(stemOf)
  if (!isPlace(value) || !province || !town) return value
  const isSilent = isRefused && options.length === 0 && offered.length === 0
  const hasProvince = isSilent || offered.some((option) => option.startsWith(province))
  const named = (name: string) => options.find((option) => stemOf(option) === name)
  return named(town) ?? named(province) ?? (hasProvince ? `${province}/${town}` : value)
}
