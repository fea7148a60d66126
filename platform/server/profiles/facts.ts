import { isPlace, stepsOf } from '@/platform/server/resumes/places'
import { leavesIt } from '@/web/model/applications/answers-beside'
import { isDenial } from '@/web/model/applications/spoken-choice'
import {
  hasContent,
  isRecord,
  KeptProfile,
  type LooseRecord,
  profileSectionSchema,
  profileSectionTable,
} from '@/web/model/profile-form'
import type { ProfileRecord } from '@/web/model/profiles/profile-record'
import { captionOf } from './form-captions'
import { isSamePlace, OTHER_FACTS, type Place } from './form-places'

const isList = (section: string) =>
  Object.hasOwn(profileSectionTable, section) &&
  'matchKeys' in profileSectionTable[section as keyof typeof profileSectionTable]

const textOf = (value: unknown): string =>
  Array.isArray(value)
    ? value.map(textOf).filter(Boolean).join('、')
    : typeof value === 'string'
      ? value.trim()
      : ''

const isTime = (key: string) => /_(time|date)$/.test(key)

/** Said in words of the records' own, and by the form that asks. */
const isKind = (key: string) => key === 'experience_type' || key === 'activity_type'

/** "校园二手书平台（2025-03 至 2025-12）：带领三人…" */
function entryText(section: string, entry: LooseRecord): string {
  const { matchKeys } = profileSectionTable[section as 'honors']
  const isName = (key: string) => (matchKeys as readonly string[]).includes(key)
  const textsOf = (isMeant: (key: string) => boolean) =>
    Object.entries(entry).flatMap(([key, value]) => (isMeant(key) && textOf(value)) || [])
  const period = textsOf(isTime).join(' 至 ')
  const head = textsOf(isName).join(' ') + (period && `（${period}）`)
  const more = textsOf((key) => !isName(key) && !isTime(key) && !isKind(key))
    .join('，')
    .replaceAll('。，', '。')
  return [head, more].filter(Boolean).join('：')
}

/** What the number of an identity card says of whom it belongs to. */
const inIdNumber = new Map<string, (birth: string, order: number) => string>([
  ['date_of_birth', (birth) => birth.replace(/(....)(..)(..)/, '$1-$2-$3')],
  ['gender', (_, order) => (order % 2 === 1 ? '男' : '女')],
])
const ID_NUMBER = /^\d{6}((?:19|20)\d{6})(\d{3})[\dXx]$/
/** Nobody who tells it has to be asked for these. */
export const isInIdNumber = (place: Place | undefined): boolean =>
  inIdNumber.has(place?.replace('basic_info.', '') ?? '')

function fieldOf(section: LooseRecord, field: string): string {
  const [, birth = '', order] = ID_NUMBER.exec(textOf(section['ID_number'])) ?? []
  const [said, inId] = [textOf(section[field]), inIdNumber.get(field)?.(birth, Number(order)) ?? '']
  // A résumé often tells no more than the month of a birthday.
  return birth && inId.startsWith(said) ? inId : said
}

/** Of several wishes any will do; of several schools a form means the first, unless it asks for more. */
export function valueAt(profile: object, place: Place, row = 0): string {
  const [section = '', field] = place.split('.')
  const held = (profile as LooseRecord)[section]
  if (!isList(section)) return isRecord(held) && field ? fieldOf(held, field) : ''
  const entries = Array.isArray(held) ? held.filter(isRecord) : []
  if (!field) return entries.map((entry) => entryText(section, entry)).join('\n')
  const asked = section === 'job_intentions' ? entries : entries.slice(row, row + 1)
  return textOf(asked.map((entry) => entry[field]).find(hasContent))
}

/** What else to say where a form refuses the first answer, or what is meant for one employer. */
const CONDITION = /（(?:不接受.+?时|[^（）]+专用)）/

/** What a profile says beside its fields, each under the name that a form had for it. */
const otherFacts = (profile: object): { name: string; value: string }[] =>
  valueAt(profile, OTHER_FACTS)
    .split('\n')
    .flatMap((line) => {
      const [, name, value] = /^(.*?(?:（不接受.+?时）)?)：(.*)$/.exec(line) ?? []
      return name && value && !leavesIt(value) ? { name, value: value.trim() } : []
    })

const isNamed = (wanted: string) => (fact: { name: string }) =>
  captionOf(fact.name) === captionOf(wanted)

const records = [/处分|违纪/, /犯罪|刑事/]
/** Asks for more than yes or no. */
const TELLS_OF = /说明|详情|原因|时间/

function otherFact(profile: object, name: string): string {
  const [condition] = CONDITION.exec(name) ?? []
  const facts = otherFacts(profile).filter((one) => CONDITION.exec(one.name)?.[0] === condition)
  const isAlike = (one: { name: string }) => condition !== undefined && isSamePlace(one.name, name)
  // Whoever has none has none, however it is asked; of an offence nobody has spoken who has denied a warning.
  const asked = TELLS_OF.test(name) ? [] : records.filter((record) => record.test(name))
  const isNone = (one: { name: string; value: string }) =>
    asked.length > 0 && asked.every((record) => record.test(one.name)) && isDenial(one.value)
  return (facts.find(isNamed(name)) ?? facts.find(isAlike) ?? facts.find(isNone))?.value ?? ''
}

/** Whether a name stands for what else will do where a form has refused an answer. */
export const isSpare = (name: string): boolean => /（不接受.+?时）/.test(name)

export const withoutCondition = (name: string): string => name.replace(CONDITION, '')

/** All that will do for somebody where a form has refused something else. */
export const sparesFor = (profile: object, name: string): string[] =>
  otherFacts(profile)
    .filter((one) => isSpare(one.name) && (isNamed(name)(one) || isSamePlace(one.name, name)))
    .map(({ value }) => value)

/** What somebody has answered to a form, and where their profile would hold it. */
export interface Fact {
  place: Place
  /** As the form calls it. */
  name: string
  /** Takes the place of what has been told before. */
  isCorrection?: boolean
}

const isField = (place: Place): boolean => {
  const [section = '', field = ''] = place.split('.')
  return place !== OTHER_FACTS && field in (profileSectionSchema(section)?.shape ?? {})
}

/** An entry's number says nothing here: it is the first one that counts. */
const placeOf = ({ place }: Fact): Place => place.replace(/\.\d+(?=\.)/, '')

export const factIn = (profile: object, fact: Fact): string =>
  (isField(placeOf(fact)) && valueAt(profile, placeOf(fact))) || otherFact(profile, fact.name)

const HOMES = ['student_origin', 'household_registration_location', 'hometown', 'birth_origin']
const ADDRESSES = ['detailed_address', 'home_address']
/** Forms have many words for where somebody lives and comes from, and mostly one answer. */
const kin = [HOMES, ADDRESSES]

/** What a profile doesn't say, but most people would: it is for its user to check. */
export function likelyFact(profile: object, fact: Fact): string {
  const [section, field = ''] = placeOf(fact).split('.')
  const saidOf = (names: readonly string[]) =>
    names.map((name) => valueAt(profile, `basic_info.${name}`)).find(Boolean) ?? ''
  if (section !== 'basic_info') return ''
  if (field !== 'current_residence') return saidOf(kin.find((some) => some.includes(field)) ?? [])
  const [province, town] = stepsOf(saidOf(ADDRESSES))
  return province && town && `${province}${town}`
}

function withField(profile: LooseRecord, place: Place, value: string): LooseRecord {
  const [section = '', field = ''] = place.split('.')
  const held = profile[section]
  if (!isList(section)) return { ...profile, [section]: { ...(held as object), [field]: value } }
  const [first, ...others] = Array.isArray(held) ? (held as unknown[]) : []
  return { ...profile, [section]: [{ ...(first as object), [field]: value }, ...others] }
}

/** The profile as it would be had nobody answered so. */
export function withoutFact(profile: ProfileRecord, fact: Fact, value: string): ProfileRecord {
  const place = placeOf(fact)
  if (isField(place) && valueAt(profile, place) === value) {
    const emptied = KeptProfile.safeParse(withField(profile, place, ''))
    return emptied.data ?? profile
  }
  const line = `${captionOf(fact.name)}：${value}`
  const others = valueAt(profile, OTHER_FACTS)
    .split('\n')
    .filter((one) => one !== line)
  return KeptProfile.parse(withField(profile, OTHER_FACTS, others.join('\n')))
}

/** Longer answers are texts. */
const LINE = 20

export const WHOLE_DATE = /^\s*\d{4}\D+\d{1,2}\D+\d{1,2}\D*$|^\s*\d{8}\s*$/

/** "浙江省杭州市西湖区" where the profile says "杭州市": forms that ask step by step want all of it. */
function tellsMore(value: string, known: string): boolean {
  const [more, said] = [stepsOf(value), stepsOf(known)]
  const isSame = said.every((step, at) => step === '' || more[at]!.startsWith(step.slice(0, 2)))
  return isPlace(known) && isPlace(value) && isSame && more.some((step, at) => step && !said[at])
}

/** Forms differ in whether they want the day of a month. */
const tellsDay = (value: string, known: string): boolean =>
  /^\d{4}-\d\d$/.test(known) && WHOLE_DATE.test(value)

/** Skills and the like, of which an answer names one. */
function holdsSeveral(profile: LooseRecord, place: Place): boolean {
  const [section = '', field = ''] = place.split('.')
  const [entry] = [profile[section]].flat()
  return isRecord(entry) && Array.isArray(entry[field]) && entry[field].length > 0
}

/** Chosen for each opening anew: only a profile that says nothing of them yet learns them from one. */
export const isOfOpening = (place: Place): boolean => /expected_(work_)?cit|position/.test(place)

/** The profile with what its user has answered last. What it says already stays where the answer says less. */
export function withFact(profile: ProfileRecord | null, fact: Fact, value: string): ProfileRecord {
  const known = { basic_info: {}, ...profile } as LooseRecord
  const asIs = KeptProfile.parse(known)
  // Of what else will do somebody may have several: not every list offers the first.
  const said = factIn(known, fact)
  const isKnown = isSpare(fact.name)
    ? !fact.isCorrection && sparesFor(known, fact.name).includes(value.trim())
    : !fact.isCorrection &&
      ((said !== '' && isOfOpening(fact.place)) ||
        holdsSeveral(known, placeOf(fact)) ||
        tellsMore(said, value) ||
        tellsDay(said, value))
  if (isKnown || !value.trim()) return asIs
  const place = placeOf(fact)
  // In place of a month that was refused only a whole date tells more.
  if (isSpare(fact.name) && place.endsWith('date_of_birth') && !WHOLE_DATE.test(value)) return asIs
  // A form may take less of a text than the others.
  const isCut = isSpare(fact.name) && value.length < said.length && value.length > LINE
  const kept =
    !isCut && isField(place) && KeptProfile.safeParse(withField(known, place, value)).data
  if (kept) return kept
  const head = `${captionOf(fact.name)}${CONDITION.exec(fact.name)?.[0] ?? ''}：`
  const others = valueAt(known, OTHER_FACTS)
    .split('\n')
    .filter((line) => {
      const isOther = isSpare(fact.name) && !fact.isCorrection
      return line && (isOther || !line.startsWith(head))
    })
  const lines = [...others, head + value.replaceAll(/\s*\n\s*/g, '；')]
  return KeptProfile.parse(withField(known, OTHER_FACTS, lines.join('\n')))
}
