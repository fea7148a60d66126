import { type Filled, plain, type SeenField } from './form-answers'
import type { FormReading } from './form-reading'
import { each, fieldsIn, type Groups } from './seen-page'

function withHeard(field: SeenField, filled: Filled): SeenField {
  const heard = filled.get(field.ref ?? '')
  const isIt = heard && plain(heard.name) === field.name
  return isIt ? { ...field, value: heard.value, isHeard: true } : field
}

const named = (fields: SeenField[], name: string) => fields.filter((field) => field.name === name)

/** What a page still holds, though its new view tells less: it may be there as a mere text, or not in words. */
export function withUnread(
  { groups, texts, places }: FormReading,
  before: SeenField[],
  filled: Filled,
): Groups {
  const fields = fieldsIn(groups)
  const whole = each(groups, (field) => {
    const [was, is] = [before, fields].map((all) => named(all, field.name))
    const same = was!.length === is!.length ? was![is!.indexOf(field)] : undefined
    const isUnread = field.value === '' && field.kind !== 'agreement' && same?.isHeard
    return isUnread ? { ...field, value: same.value, isHeard: true } : field
  })
  const words = texts.join('\n')
  const isSaid = ({ name, value }: SeenField) =>
    places.has(name) && value.split(/[\s、,，/]+/).every((part) => words.includes(part))
  for (const known of before) {
    const field = known.value ? known : withHeard(known, filled)
    if (!field.value || named(fields, field.name).length > 0 || !isSaid(field)) continue
    const at = places.get(field.name)!
    const group = whole.findLast((one) => (one.fields[0]?.at ?? 0) <= at) ?? whole[0]
    const next = group?.fields.findIndex((one) => (one.at ?? 0) > at) ?? 0
    group?.fields.splice(next < 0 ? group.fields.length : next, 0, { ...field, at })
  }
  return whole
}
