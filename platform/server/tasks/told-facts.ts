import { changes, withPart } from '@/platform/server/model/user/changed-text'
import type { AskedField } from '@/platform/server/model/user/field-names'
import { answerFor, instead, keptAs } from '@/platform/server/model/user/form-answers'
import { fieldNamed } from '@/platform/server/model/user/meant-fields'
import { type Wish, wishesIn } from '@/platform/server/model/user/wishes'
import { type Fact, isOfOpening, valueAt } from '@/platform/server/profiles/facts'
import { captionOf } from '@/platform/server/profiles/form-captions'
import { OTHER_FACTS } from '@/platform/server/profiles/form-places'
import { lastingAnswer } from '@/platform/server/profiles/lasting-answers'
import { isLeftOpen } from '@/platform/server/profiles/open-answers'
import { dayFor } from '@/platform/server/profiles/told-days'
import { choiceFor, spokenChoice } from '@/web/model/applications/spoken-choice'

/** What somebody has once for all: neither one of several schools nor words for one employer. */
const PLACE = /^(basic_info|job_intentions|application_preferences)\./
const SCHOOL = /^education_background\.(school|major)$/
const LONGEST = 20

/** A slip must not reach every other form: "身份证号去掉空格" tells no number. */
const shapes: [RegExp, RegExp][] = [
  [/ID_number$/, /^\d{17}[\dx]$/i],
  [/phone_number$|contact_number$/, /^\+?\d{7,15}$/],
  [/date_of_birth$/, /\d{4}/],
  [/email$/, /^\S+@\S+\.\S+$/],
  [/wechat$/, /^[\w-]+$/],
  [/gender$/, /^[男女]/],
  [/expected_(work_)?cit/, /^[^都要行]+$/],
]
const isFit = (place: string, value: string) =>
  shapes.every(([asks, shape]) => !asks.test(place) || shape.test(value.replaceAll(/[\s-]/g, '')))

/** What the form calls the field that is meant, for others of its employer call it so, too. */
const nameIn = (fields: readonly AskedField[], { label }: Wish): string =>
  fieldNamed(label, fields)?.name ?? label

/** "不是向雨桐，是向雨彤" means the one answer that says so. */
function byAnswer(wish: Wish, names: readonly string[], profile: object): Wish {
  const { label, part, value } = wish
  if (part !== label) return wish
  const [name, ...others] = names.filter((one) => answerFor(one, profile).includes(part))
  if (!name || others.length > 0) return wish
  return { label: name, value: answerFor(name, profile).replace(part, () => value) }
}

/** "手机号最后四位是8863": what the profile is to say then. */
function inWhole(wish: Wish, was: string): Wish {
  const { label, change } = wish
  const isOfText = was !== '' && (change === 'part' || change === 'end')
  const value = isOfText ? changes[change](wish, was, label) : was
  return value === was ? wish : { label, value }
}

/** Said for the one employer. */
const ONCE =
  /[这本]次|这[个份张](?:公司|单位|岗位|报名|申请)|这家|临时|留我?[爸妈]|(?:别|不用?)[动改]档案/

/** Told in a scale of the form's own: stars for 英语能力. */
const SKILL = /^(skills|language_proficiency)/

/** Where a profile is to hold it; nothing where it is meant for the one form. */
function placeFor(
  { value, change }: Wish,
  name: string,
  names: readonly string[],
  was: string,
  profile: object,
) {
  const place = change ? undefined : keptAs(name)
  // Whoever has been to one school has one.
  const isOnly = was !== '' && SCHOOL.test(place ?? '') && valueAt(profile, place!, 1) === ''
  if (place && (PLACE.test(place) || isOnly)) return place
  const isOwn = place === OTHER_FACTS || (place && SKILL.test(place))
  // What has been answered once is corrected whatever its length.
  const isMeant = value.length <= LONGEST || (was !== '' && place === OTHER_FACTS)
  return isOwn && names.includes(name) && isMeant ? OTHER_FACTS : undefined
}

/**
 * What a user tells one application in its conversation, for all of them: "期望月薪改成2万". It takes the place of
 * what their profile has said. `fields` are those of the form, `before` is what they have
 * said right before.
 */
export function factsToldIn(
  text: string,
  profile: object,
  now: number,
  fields: readonly AskedField[] = [],
  before = '',
): (Fact & { value: string; was: string })[] {
  const names = fields.map(({ name }) => name)
  const asked = fields.map((one) => ({ ...one, name: captionOf(one.name) }))
  /** By field, as far as the message has come. */
  const told = new Map<string, string>()
  if (ONCE.test(text)) return []
  const facts = wishesIn(text, asked, before).flatMap((said) => {
    if (said.isUnclear) return []
    const known = byAnswer(said, names, profile)
    const name = nameIn(fields, known)
    const was = answerFor(name, profile)
    const wish = inWhole(known, was)
    const place = placeFor(wish, name, names, was, profile)
    const { options = [] } = fields.find((one) => one.name === name) ?? {}
    const isListed = options.length === 0 || choiceFor(options, wish.value, name) !== undefined
    if (!place || !isListed) return []
    // Forms ask for 接受, too.
    const agreement = (answer: string) =>
      (/\.accept_/.test(place) && spokenChoice(['是', '否'], answer)) || undefined
    // "5月12" is in the year that the profile tells.
    const day = /^\d{4}-\d\d/.test(was) ? dayFor(name, wish.value, was, now) : wish.value
    const value =
      agreement(wish.value) ??
      withPart(captionOf(name), { ...wish, value: day }, told.get(name) ?? was)
    told.set(name, value)
    const lasting = value && lastingAnswer({ place, name }, value, now)
    const mayReplace = was === '' || isLeftOpen(was) || !isOfOpening(place)
    const isNews =
      lasting !== '' &&
      lasting !== (agreement(was) ?? was) &&
      !(isLeftOpen(lasting) && isLeftOpen(was))
    if (!mayReplace || !isNews || !isFit(place, value)) return []
    // What the profile says of a skill in words is as true as before.
    const isBeside = was !== '' && SKILL.test(keptAs(name) ?? '')
    const fact = isBeside ? { name: instead(name, was), was: '' } : { name, was }
    return [{ place, value, isCorrection: true, ...fact }]
  })
  return facts.filter((one, at) => facts.findLastIndex(({ name }) => name === one.name) === at)
}
