import { captionOf } from '@/platform/server/profiles/form-captions'
import { placesFor } from '@/platform/server/profiles/form-places'
import { KIN } from '@/web/model/applications/answers-beside'
import { LONG } from './said-of-fields'
import type { NameOf, Wish } from './spoken-fields'

/** What a profile has a field for is one word or number; whatever else a form asks takes a text. */
const IS_FACT =
  /^(?:basic_info|job_intentions|application_preferences|education_background)\.(?!.*(?:address|hobbies|specialty))/
export const isFact = (label: string) =>
  [label, `期望${label}`].some((name) => IS_FACT.test(placesFor(captionOf(name))[0] ?? ''))

const THANKS = /[，,。！!\s]*(谢谢你?|多谢|谢了|麻烦了|辛苦了)[。！!~～\s]*$/
const ENDING =
  /(吧|[\s，,]*(?:可以|行|好)(?:吗|不行?|么)|(?<=[\d年月日号])的|就可以|可以了|就行|就好|就够|即可|没错|(?<![。！!，,；;、\s])[。！!，,；;、\s]+)+$/u
/** "南京不在杭州", "521不是512" */
const OF_A_KIND = /^([\d.]+|\S{2,3})不[是在]([\d.]+|\S{2,3})$/u
/** "学校的那个 zhou@mail.example" */
const ADDRESS = /[\w.+-]+@[\w-]+(?:\.[\w-]+)+|https?:\/\/[\w./?=&%#~:@$*+-]+/
/** Speaks of a value, and is none: "之前那个太笼统", "萌芽的萌", "不用写县". */
const REMARK = /[的了我你也太要就这那是写吧]|不|没/
/** Of "福建泉州 不用写县" and "我现在用的 18080125567" what a field takes that holds one word. */
function withoutRemarks(value: string): string {
  const pieces = value.split(/(?<=\S)(?=[\s，,]+|不[是在])/)
  const first = pieces.findIndex((one) => !REMARK.test(one))
  const end = pieces.findIndex((one, at) => at > first && REMARK.test(one))
  return first < 0 ? value : pieces.slice(first, end < 0 ? undefined : end).join('')
}

/** Behind a short answer it only tells why. */
const REASON = /(?<=^\S{2,10})[\s，,]+(?:我|之前|原来)?[^\s，,]*(?:太[^\s，,]*|没[^\s，,]*)了$/u

export const wrongIn = (value: string): string | undefined => OF_A_KIND.exec(value.trim())?.[2]

/** A value as it is meant for the field: without what only ends the sentence. */
export function plainValue({ label, value, change }: Wish, isDictated: boolean): string {
  const text = value
    .replace(/^(?:这[个段]|如下|[^\s，,]{1,4}的(?= ))?[\s：:，,]+/, '')
    .replace(THANKS, '')
  const isText = isDictated && /[，。；！\n]./u.test(text)
  const [only] = (!isDictated && ADDRESS.exec(text)) || []
  const [, now] = OF_A_KIND.exec(text) ?? []
  const said = only ?? (isText ? text.trim() : (now ?? text).replace(ENDING, ''))
  if (change || label.endsWith('人')) return said
  if (isFact(label)) return withoutRemarks(said).trim()
  // "羽毛球，书法好久没练了"
  return LONG.test(label) ? said : said.replace(REASON, '')
}

const CONTACT = new RegExp(`^(?:(${KIN})[，,\\s]*)?((?!关系)\\D{2,}?)[，,\\s]*(1\\d{10})?$`)

/** "紧急联系人换成我妈 王芳 13600000000" */
export function contactApart(wish: Wish, nameOf: NameOf): Wish[] {
  const [, kin = '', name, phone = ''] = CONTACT.exec(wish.value) ?? []
  const isOneField = ['及', '姓名及'].some((more) => nameOf(wish.label + more))
  if (!name || !wish.label.endsWith('人') || isOneField) return [wish]
  const others = [
    { label: '关系', value: kin },
    { label: `${wish.label}电话`, value: phone },
  ]
  return [{ ...wish, value: name }, ...others.filter((one) => one.value && nameOf(one.label))]
}
