import { bareNumber, phonePattern } from '@/web/model/accounts/phone'
import { emailPattern } from '@/web/model/field-types'
import type { ProfileRecord } from '@/web/model/profiles/profile-record'
import type { ProfileFormFieldConfig } from './form-sections'
import { sectionTexts } from './form-texts'

function isPhone(text: string): boolean {
  const number = bareNumber(text)
  return number.startsWith('1') ? phonePattern.test(number) : /^\+?\d{7,15}$/.test(number)
}

/** "2002-11-08", "2002.11.8", "2002年11月8日", "20021108", or only the month. */
function isBirthday(text: string, now: number): boolean {
  const [, year, month, day = '1'] =
    /^((?:19|20)\d\d)\D?(\d\d?)(?:\D?(\d\d?))?\D?$/.exec(text.replaceAll(/\s/g, '')) ?? []
  const time = Date.UTC(Number(year), Number(month) - 1, Number(day))
  const read = new Date(time)
  return time < now && read.getUTCMonth() + 1 === Number(month) && read.getUTCDate() === Number(day)
}

/** What can't be right in a field. It is saved all the same: what was typed stays. */
export function faultOf(
  { key, label, required }: Pick<ProfileFormFieldConfig, 'key' | 'label' | 'required'>,
  value: string,
  now: number,
): string | undefined {
  const text = value.trim()
  if (!text) return required ? `${label}还没有填写` : undefined
  if (/phone|contact_number/.test(key) && !isPhone(text)) return '号码位数不对，请核对'
  if (key.includes('email') && !emailPattern.test(text))
    return '邮箱格式不正确，例如 name@example.com'
  if (key === 'date_of_birth' && !isBirthday(text, now)) return '日期不对，请核对，例如 2002-11-08'
  return undefined
}

/** What is wrong or missing among the facts that every application asks for. */
export const faultyBasics = ({ basic_info: basics }: ProfileRecord, now: number): string[] =>
  sectionTexts.basic.fields.flatMap(([key, text]) => {
    const label = text.replace('*', '')
    const value = (basics as Record<string, string | undefined>)[key] ?? ''
    return faultOf({ key, label, required: text !== label }, value, now) ? [label] : []
  })
