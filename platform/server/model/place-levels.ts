import { townIn } from '@/platform/server/resumes/places'
import type { Control } from './form-page'

const stemOf = (name: string) =>
  name.replace(/(省|市|地区|(壮族|回族|维吾尔)?自治区|特别行政区)$/, '')

/** A town as a form asks for it: its province from one list, itself from the next, or both in steps. */
export function placeFor({ options }: Control, value: string, isRefused: boolean): string {
  const place = townIn(value)
  if (!place) return value
  const { province, town } = place
  const named = (name: string) => options.find((option) => stemOf(option) === name)
  return named(town) ?? named(province) ?? (isRefused ? `${province}/${town}` : value)
}
