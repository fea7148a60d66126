import { randomUUID } from 'node:crypto'
import type { FormPage } from '@/web/model/agents/cloud-commands'
import { changesIn, sentOtherwise } from '@/web/model/applications/form-changes'
import { UNTICKED } from '@/web/model/applications/form-words'
import { type Filled, plain, type SeenField } from './form-answers'
import { type FormReading, readForm } from './form-reading'
import type { PageView } from './page/view'

/** Of two views that have so many names in common, one shows the other's page drawn anew. */
const MOSTLY_SAME = 0.6

type Groups = FormReading['groups']

/** What was written into a list of the form, whose page tells it in its own words. */
interface Entry {
  fields: SeenField[]
  /** The line of that list; none where the page tells it in several texts. */
  line: string | undefined
}

/** A page of the form, or a step of it, as it was last seen: only another view of itself changes it. */
interface SeenPage extends FormReading, FormPage {
  groups: Groups
  /** Its address without what changes from visit to visit. */
  place: string
  openedAt: number
  /** What was filled in there and has been folded away since. */
  folded: Groups
  entries: Entry[]
}

const fieldsOf = ({ groups }: SeenPage) => groups.flatMap(({ fields }) => fields)
const keyOf = ({ ref, name }: SeenField) => `${ref} ${name}`
const withFields = (page: SeenPage, isKept: (field: SeenField) => boolean): SeenPage => ({
  ...page,
  groups: page.groups
    .map((group) => ({ ...group, fields: group.fields.filter(isKept) }))
    .filter(({ fields }) => fields.length > 0),
})

const withEach = (page: SeenPage, change: (field: SeenField) => SeenField): SeenPage => ({
  ...page,
  groups: page.groups.map(({ title, fields }) => ({ title, fields: fields.map(change) })),
})

function formOn(view: PageView, files: readonly string[], filled: Filled): SeenPage | null {
  const form = readForm(view, files, filled)
  if (!form) return null
  const { url, title, openedAt } = view
  const { origin, pathname } = new URL(url)
  const place = origin + pathname
  const page = { ...form, id: randomUUID(), title, place, openedAt, folded: [], entries: [] }
  return withFields(page, ({ name }) => name !== '')
}

const isAnswered = ({ value }: SeenField) => value !== '' && value !== UNTICKED
const bare = (text: string) => text.normalize('NFKC').replaceAll(/[^\p{L}\p{N}]/gu, '')
const tells = (text: string, { value }: SeenField) => bare(text).includes(bare(value))
/** Numbers and single signs stand in many texts. */
const isTelling = (field: SeenField) =>
  isAnswered(field) &&
  !field.isEntry &&
  field.kind !== 'file' &&
  field.kind !== 'agreement' &&
  /\p{L}{2}/u.test(field.value)

const linesOf = (page: SeenPage) => fieldsOf(page).filter(({ isEntry }) => isEntry)
const plainOf = (page: SeenPage) => fieldsOf(page).filter(({ isEntry }) => !isEntry)

/** 1 for the same names, 0 for none in common. */
function likeness(one: SeenPage, other: SeenPage): number {
  const [some, others] = [one, other].map((page) => new Set(plainOf(page).map(({ name }) => name)))
  const shared = [...some!].filter((name) => others!.has(name))
  return (2 * shared.length) / (some!.size + others!.size)
}

/** Whether one view says all that the other one does, entries apart: a dialog lies over it, or was closed. */
function saysAllOf(other: SeenPage, page: SeenPage): boolean {
  const lines = linesOf(other).map(({ value }) => value)
  const written = plainOf(page).filter(isTelling)
  const isEntry = (text: string) =>
    lines.includes(text) || written.some(({ value }) => text.includes(value))
  const texts = other.words.split('\n').filter((text) => text !== '' && !isEntry(text))
  return texts.length > 0 && texts.every((text) => page.words.includes(text))
}

/** Whether these views show one page of the form. */
function isSamePage(old: SeenPage, now: SeenPage): boolean {
  const [before, after] = [plainOf(old), plainOf(now)]
  // A step that has nothing but a list goes by all that stands around the list.
  if (before.length === 0 && after.length === 0)
    return old.place === now.place && saysAllOf(old, now) && saysAllOf(now, old)
  // A dialog over a list leaves it in sight; a page of its own for an entry doesn't.
  const isInSight = ({ value }: SeenField) => now.words.includes(value)
  if (before.length === 0)
    return old.openedAt === now.openedAt && saysAllOf(old, now) && linesOf(old).every(isInSight)
  if (after.length === 0) return old.openedAt === now.openedAt && saysAllOf(now, old)
  if (old.openedAt === now.openedAt) {
    const refs = new Set(before.map(({ ref }) => ref))
    const shared = after.filter(({ ref }) => ref !== undefined && refs.has(ref)).length
    if (shared > 0 && shared * 2 >= Math.min(before.length, after.length)) return true
  }
  return old.place === now.place && likeness(old, now) > MOSTLY_SAME
}

/** How a page tells of what was written elsewhere: in a new line of its list, or in texts that it did not have. */
function lineFor(
  fields: SeenField[],
  now: SeenPage,
  before: SeenPage | undefined,
): Entry['line'] | null {
  const telling = fields.filter(isTelling)
  if (telling.length === 0) return null
  const known = before ? linesOf(before).map(({ value }) => value) : []
  const isMost = (count: number) => count > 0 && count * 2 >= telling.length
  const [best] = linesOf(now)
    .filter(({ value }) => !known.includes(value))
    .map(({ value }) => ({ value, told: telling.filter((field) => tells(value, field)).length }))
    .toSorted((one, other) => other.told - one.told)
  if (best && isMost(best.told)) return best.value
  const isSaid = ({ value }: SeenField) => now.words.includes(value)
  const isNews = (field: SeenField) => isSaid(field) && !before?.words.includes(field.value)
  return telling.some(isNews) && isMost(telling.filter(isSaid).length) ? undefined : null
}

const WRITES_ENTRY = /^(添加|新增|编辑)\p{L}/u

/** What was written over the page to be an entry of a list, and no list tells of it. */
const isGivenUp = (old: SeenPage, now: SeenPage) =>
  old.words.split('\n').some((text) => WRITES_ENTRY.test(text) && !now.words.includes(text))

/** A field that was a prompt to choose shows what was chosen instead. */
function withChoice(field: SeenField, { buttons }: SeenPage): SeenField {
  const text = buttons.get(field.ref ?? '')
  return text === undefined || text === field.name ? field : { ...field, value: text }
}

/** The same page, seen again: what has left its fields is an entry of its list by now, folded away or given up. */
function seenAgain(old: SeenPage, now: SeenPage): SeenPage {
  const isSameVisit = old.openedAt === now.openedAt
  const current = new Map(plainOf(now).map((field) => [keyOf(field), field.value]))
  const hasName = new Set(plainOf(now).flatMap(({ ref, name }) => [ref, name]))
  const hasLeft = (field: SeenField) =>
    !field.isEntry && !current.has(keyOf(field)) && isAnswered(withChoice(field, now))
  const isEmptied = (field: SeenField) =>
    !field.isEntry && isAnswered(field) && current.get(keyOf(field)) === ''
  const entries = old.entries.filter((entry) => isStillTold(entry, now, old))
  if (!isSameVisit) return { ...now, entries }
  const written = plainOf(old).filter(
    (field) => hasLeft(field) || isEmptied(field) || isOverwritten(field, current, now, old),
  )
  const line = lineFor(written, now, old)
  const isLonger = linesOf(now).length > linesOf(old).length
  const isMended = (one: Entry) => isMostlySame(one, written) && !isRefused(one, written, now)
  const mended = isLonger || written.length === 0 ? -1 : old.entries.findIndex(isMended)
  if (mended >= 0) {
    const entry = { fields: written, line: line ?? old.entries[mended]!.line }
    const others = entries.filter((one) => one !== old.entries[mended])
    return { ...now, folded: foldedIn(old, [], now), entries: others.toSpliced(mended, 0, entry) }
  }
  if (line !== null)
    return {
      ...now,
      folded: foldedIn(old, [], now),
      entries: [...entries, { fields: written, line }],
    }
  const left = old.groups
    .map(({ title, fields }) => ({
      title,
      fields: fields.filter(hasLeft).map((field) => withChoice(field, now)),
    }))
    .filter(({ fields }) => fields.length > 0 && !isGivenUp(old, now))
  const isDrawnAnew = ({ ref, name }: SeenField) => hasName.has(ref) || hasName.has(name)
  const gone = left.map(({ title, fields }) => ({
    title,
    fields: fields.filter((field) => !isDrawnAnew(field)),
  }))
  return { ...now, folded: foldedIn(old, gone, now), entries }
}

/** An entry that was put right has most of its answers as before. */
function isMostlySame({ fields }: Entry, written: SeenField[]): boolean {
  const isSame = ({ name, value }: SeenField) =>
    written.some((one) => one.name === name && one.value === value)
  return fields.filter(isSame).length * 2 > fields.length
}

/** The list goes on telling what was written otherwise: nobody has kept that. */
const isRefused = ({ fields }: Entry, written: SeenField[], now: SeenPage) =>
  fields.some((was) => {
    const is = written.find(({ name }) => name === was.name)
    const isOther = is !== undefined && is.value !== was.value && isTelling(was)
    return isOther && now.words.includes(was.value) && !now.words.includes(is.value)
  })

/** Fields beside their list take the next entry at once. */
const isOverwritten = (
  field: SeenField,
  current: Map<string, string>,
  now: SeenPage,
  old: SeenPage,
) =>
  isTelling(field) &&
  current.get(keyOf(field)) !== field.value &&
  now.words.includes(field.value) &&
  !old.words.includes(field.value)

/** Shown again, it is no longer folded away. */
function foldedIn(old: SeenPage, more: Groups, now: SeenPage): Groups {
  const shown = new Set(plainOf(now).flatMap((field) => [field.ref, keyOf(field)]))
  return [...old.folded, ...more]
    .map(({ title, fields }) => ({
      title,
      fields: fields.filter((field) => !shown.has(field.ref) && !shown.has(keyOf(field))),
    }))
    .filter(({ fields }) => fields.length > 0)
}

/** What its page told of an entry is gone with it. */
function isStillTold({ fields, line }: Entry, now: SeenPage, old: SeenPage): boolean {
  if (line !== undefined) return linesOf(now).some(({ value }) => value === line)
  return !fields.some(
    (one) => isTelling(one) && old.words.includes(one.value) && !now.words.includes(one.value),
  )
}

function withHeard(field: SeenField, filled: Filled): SeenField {
  const heard = filled.get(field.ref ?? '')
  const isIt = heard && plain(heard.name) === field.name
  return isIt ? { ...field, value: heard.value, isHeard: true } : field
}

/** The last page of a form often lists what the others hold, each part with a way back. */
function withoutReview(now: SeenPage, pages: SeenPage[]): SeenPage {
  const answersOf = (page: SeenPage) =>
    [...fieldsOf(page), ...page.entries.flatMap(({ fields }) => fields)].filter(isAnswered)
  const known = pages.flatMap(answersOf)
  const isToldOf = (page: SeenPage) =>
    answersOf(page).some(
      (field) => isTelling(field) && fieldsOf(now).some(({ value }) => tells(value, field)),
    )
  const isReview =
    fieldsOf(now).every(({ isEntry }) => isEntry) && pages.filter(isToldOf).length > 1
  const isKnown = ({ value }: SeenField) => {
    const told = known.filter((field) => tells(value, field)).map((field) => bare(field.value))
    return new Set(told).size > 1 || told.includes(bare(value))
  }
  return isReview ? withFields(now, (field) => !isKnown(field)) : now
}

const isAllIn = (text: string, { words }: SeenPage) =>
  text.split(/[\s、,，/]+/).every((part) => words.includes(part))

/** What the page still holds, though its new view tells less: it may be there as a mere text, or not in words. */
function withUnread(now: SeenPage, old: SeenPage, filled: Filled): SeenPage {
  if (old.openedAt !== now.openedAt) return now
  const named = (fields: SeenField[], name: string) => fields.filter((field) => field.name === name)
  const [before, fields] = [plainOf(old), fieldsOf(now)]
  const page = withEach(now, (field) => {
    const [was, is] = [before, fields].map((all) => named(all, field.name))
    const same = was!.length === is!.length ? was![is!.indexOf(field)] : undefined
    const isUnread = field.value === '' && field.kind !== 'agreement' && same?.isHeard
    return isUnread ? { ...field, value: same.value, isHeard: true } : field
  })
  const isSaid = ({ name, value }: SeenField) => now.places.has(name) && isAllIn(value, now)
  for (const known of before) {
    const field = known.value ? known : withHeard(known, filled)
    if (!field.value || named(fields, field.name).length > 0 || !isSaid(field)) continue
    const at = now.places.get(field.name)!
    const group = page.groups.findLast((one) => (one.fields[0]?.at ?? 0) <= at) ?? page.groups[0]
    const next = group?.fields.findIndex((one) => (one.at ?? 0) > at) ?? 0
    group?.fields.splice(next < 0 ? group.fields.length : next, 0, { ...field, at })
  }
  return page
}

/** The page for the next entry of a list begins empty where the last one was filled in. */
function isForNext(old: SeenPage, now: SeenPage): boolean {
  const refs = new Set(plainOf(old).map(({ ref }) => ref))
  const isAnew = old.openedAt !== now.openedAt || !plainOf(now).some(({ ref }) => refs.has(ref))
  return (
    isAnew &&
    plainOf(old).some(isTelling) &&
    plainOf(now).length > 0 &&
    !plainOf(now).some(isAnswered)
  )
}

/** Each page of the form once, in the order in which they came. */
function withPage(pages: SeenPage[], now: SeenPage, filled: Filled): SeenPage[] {
  const same = pages.findLastIndex((page) => isSamePage(page, now))
  const at = same >= 0 && isForNext(pages[same]!, now) ? -1 : same
  const old = pages[at]
  const page = old ? seenAgain(old, withUnread(now, old, filled)) : now
  const all = old ? pages.with(at, page) : [...pages, page]
  // An entry may have had a page of its own.
  for (const other of all.slice()) {
    if (other === page || linesOf(other).length > 0) continue
    const written = plainOf(other).filter(isAnswered)
    const isDialog = old !== undefined && (old.openedAt === now.openedAt || isGivenUp(other, page))
    const isRefilled =
      written.some(isTelling) &&
      likeness(other, page) > MOSTLY_SAME &&
      isMostlySame({ fields: written, line: undefined }, plainOf(page))
    const isOver =
      old !== undefined &&
      other === pages.at(-1) &&
      isGivenUp(other, page) &&
      lineFor(written, page, old) === null
    if (isRefilled || isOver) {
      all.splice(all.indexOf(other), 1)
      continue
    }
    // Opened again, it stands over the page that tells of it.
    const isOpen =
      isDialog &&
      at !== all.indexOf(other) &&
      isMostlySame({ fields: written, line: undefined }, plainOf(page))
    const line = isOpen
      ? undefined
      : written.filter(isTelling).length > 1
        ? lineFor(written, page, old)
        : null
    if (line === null || (line === undefined && !isDialog)) continue
    page.entries = [...page.entries, { fields: written, line }]
    all.splice(all.indexOf(other), 1)
  }
  return all.filter(
    ({ groups, folded, entries }) => groups.length + folded.length + entries.length > 0,
  )
}

/** An entry in the words of its list, with what those leave out. */
function toldPage({ groups, folded, entries, ...page }: SeenPage): FormPage {
  const rest = new Set(entries)
  const withDetails = (field: SeenField): SeenField => {
    const entry = field.isEntry && entries.find(({ line }) => line === field.value)
    if (!entry) return field
    rest.delete(entry)
    const untold = entry.fields.filter((one) => isAnswered(one) && !tells(field.value, one))
    return {
      ...field,
      value: [field.value, ...untold.map(({ name, value }) => `${name}：${value}`)].join('\n'),
    }
  }
  const told = [...groups, ...folded].map(({ title, fields }) => ({
    title,
    fields: fields.map(withDetails),
  }))
  const others = [...rest].map(({ fields }) => ({ title: '', fields }))
  return { id: page.id, title: page.title, groups: [...told, ...others] }
}

/** The last page of a form often lists what the others hold: a file that has its field is no second one. */
const isRepeated = ({ kind, ref, value }: SeenField, pages: SeenPage[]) =>
  kind === 'file' &&
  ref === undefined &&
  pages.flatMap(fieldsOf).some((one) => one.kind === kind && one.ref && one.value.includes(value))

/** The pages of each task's form, as they were when they were left. */
export function createFormPages() {
  const forms = new Map<string, SeenPage[]>()
  /** What stood there when its user was asked last, and on which card. */
  const asked = new Map<string, { cardId: string; pages: FormPage[] }>()
  return (taskId: string, files: readonly string[] = []) => {
    let lastLook: PageView | undefined
    function add(view: PageView, filled: Filled = new Map()): boolean {
      const pages = forms.get(taskId) ?? []
      const form = formOn(view, files, filled)
      const fresh = form && withFields(form, (field) => !isRepeated(field, pages))
      const page = fresh && withoutReview(fresh, pages)
      const now = page ? withPage(pages, page, filled) : pages
      forms.set(taskId, now)
      // Once all is chosen, a form may have no field left.
      return page !== null && now.some(({ openedAt }) => openedAt === page.openedAt)
    }
    const pages = (): FormPage[] => (forms.get(taskId) ?? []).map(toldPage)
    return {
      pages,
      noteCard: (cardId: string) => void asked.set(taskId, { cardId, pages: pages() }),
      /** In what it differs from a card, or from the last one, as far as that is known here. */
      changesSince(cardId?: string): string[] {
        const card = asked.get(taskId)
        const isIt = card && [undefined, card.cardId].includes(cardId)
        if (!isIt) return []
        return (cardId ? changesIn : sentOtherwise)(card.pages, pages())
      },
      /**
       * Answers whether there is a form. Its agent's last look tells what stood in the fields before they were
       * filled in: an earlier entry that is put right, or nothing.
       */
      note(view: PageView, look?: PageView, filled?: Filled): boolean {
        if (look && look !== lastLook) add(look, filled)
        lastLook = look
        return add(view, filled)
      },
    }
  }
}
export type FormPages = ReturnType<ReturnType<typeof createFormPages>>
