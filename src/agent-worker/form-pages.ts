import { randomUUID } from 'node:crypto'
import type { FormPage } from '@/web/model/agents/cloud-commands'
import { changesIn, sentOtherwise } from '@/web/model/applications/form-changes'
import { UNTICKED } from '@/web/model/applications/form-words'
import { type Filled, plain, type SeenField } from './form-answers'
import { type FormReading, readForm } from './form-reading'
import type { PageView } from './page/view'

/** Of two views that have so many names in common, one shows the other's page drawn anew. */
const MOSTLY_SAME = 0.6
/** Two degrees of one school differ in more, an entry that is put right in less. */
const SAME_ENTRY = 0.7

interface SeenPage extends FormReading, FormPage {
  groups: FormReading['groups']
  /** Its address without what changes from visit to visit. */
  place: string
  openedAt: number
  /** It stands in a list of the form by now, and its fields are free for the next entry. */
  isEntered: boolean
  /** How the page tells of it in that list. */
  listedAs?: string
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
  const page = { ...form, id: randomUUID(), title, place, openedAt, isEntered: false }
  return withFields(page, ({ name }) => name !== '')
}

/** 1 for the same names, 0 for none in common. */
function likeness(one: SeenPage, other: SeenPage): number {
  const [some, others] = [one, other].map((page) => new Set(fieldsOf(page).map(({ name }) => name)))
  const shared = [...some!].filter((name) => others!.has(name))
  return (2 * shared.length) / (some!.size + others!.size)
}

/** How much of what stood there stands in the page: 1 for all of it. */
function sameness(old: SeenPage, now: SeenPage): number {
  // A table has fields of one name in each of its rows.
  const stands = ({ name, value }: SeenField) =>
    fieldsOf(now).some((field) => field.name === name && field.value === value)
  const filled = fieldsOf(old).filter(({ value }) => value !== '')
  return filled.filter(stands).length / filled.length
}

/** What has left its fields for a list of the page, which names it now. */
function entryIn(old: SeenPage, now: SeenPage): SeenPage | null {
  if (old.openedAt !== now.openedAt) return null
  const values = new Map(fieldsOf(now).map((field) => [keyOf(field), field.value]))
  const hasLeft = (field: SeenField) =>
    !field.isEntry &&
    (!values.has(keyOf(field)) || !values.get(keyOf(field))!.includes(field.value))
  // A file is named by its page as long as it is there.
  const isNamed = (field: SeenField) =>
    !field.isHeard &&
    field.kind !== 'file' &&
    field.value.length > 1 &&
    now.words.includes(field.value) &&
    !(values.has(keyOf(field)) && old.words.includes(field.value))
  const entry = withFields(old, hasLeft)
  return fieldsOf(entry).some(isNamed) ? { ...entry, isEntered: true } : null
}

/** A field that was a prompt to choose shows what was chosen instead. */
function withChoices(old: SeenPage, { openedAt, buttons }: SeenPage): SeenPage {
  if (old.openedAt !== openedAt) return old
  const choiceIn = ({ ref = '', name }: SeenField) => {
    const text = buttons.get(ref)
    return text === name ? undefined : text
  }
  return withEach(old, (field) => ({ ...field, value: choiceIn(field) ?? field.value }))
}

function withHeard(field: SeenField, filled: Filled): SeenField {
  const heard = filled.get(field.ref ?? '')
  const isIt = heard && plain(heard.name) === field.name
  return isIt ? { ...field, value: heard.value, isHeard: true } : field
}

const isAnswered = ({ value }: SeenField) => value !== '' && value !== UNTICKED
const bare = (text: string) => text.normalize('NFKC').replaceAll(/[^\p{L}\p{N}]/gu, '')
const tells = (text: string, { value }: SeenField) => bare(text).includes(bare(value))

/** By which of the lines of its list a page tells of an entry, which may have had a page of its own. */
function withLine(entry: SeenPage, now: SeenPage, old: SeenPage[]): SeenPage {
  const before = old.flatMap(fieldsOf).map(({ value }) => value)
  const filled = fieldsOf(entry).filter((field) => isAnswered(field) && !field.isEntry)
  const [best = { value: '', told: 0 }] = fieldsOf(now)
    .filter(({ isEntry, value }) => isEntry && !before.includes(value))
    .map(({ value }) => ({ value, told: filled.filter((field) => tells(value, field)).length }))
    .toSorted((one, other) => other.told - one.told)
  const isOwnPage = entry.openedAt !== now.openedAt && best.told > 1
  const isIt = entry.isEntered ? best.told > 0 : isOwnPage && best.told * 2 >= filled.length
  return isIt ? { ...entry, isEntered: true, listedAs: best.value } : entry
}

/** The last page of a form often lists what the others hold, each part with a way back. */
function withoutReview(now: SeenPage, pages: SeenPage[]): SeenPage {
  const known = pages.flatMap(fieldsOf).filter(isAnswered)
  const isReview = fieldsOf(now).every(({ isEntry }) => isEntry)
  const isKnown = ({ value }: SeenField) => {
    const told = known.filter((field) => tells(value, field)).map((field) => bare(field.value))
    return new Set(told).size > 1 || told.includes(bare(value))
  }
  return isReview ? withFields(now, (field) => !isKnown(field)) : now
}

/** Each entry once: in the words of its page, with what those leave out. */
function withoutDoubles(pages: SeenPage[]): SeenPage[] {
  const entries = pages.filter(({ listedAs }) => listedAs !== undefined)
  const untoldOf = ({ value }: SeenField) =>
    entries
      .filter(({ listedAs }) => listedAs === value)
      .slice(0, 1)
      .flatMap(fieldsOf)
      .filter((field) => isAnswered(field) && !tells(value, field))
      .map((field) => `${field.name}：${field.value}`)
  return pages
    .filter((page) => !entries.includes(page))
    .map((page) =>
      withEach(page, (field) =>
        field.isEntry ? { ...field, value: [field.value, ...untoldOf(field)].join('\n') } : field,
      ),
    )
}

/** What the page still holds, though its new view tells less: it may be there as a mere text, or not in words. */
function withUnread(now: SeenPage, old: SeenPage, filled: Filled): SeenPage {
  const isSame = old.openedAt === now.openedAt && old.place === now.place
  if (!isSame || old.isEntered || entryIn(old, now)) return now
  const named = (fields: SeenField[], name: string) => fields.filter((field) => field.name === name)
  const [before, fields] = [fieldsOf(old), fieldsOf(now)]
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

/** Something that an entry would hold; a promise is asked for once. */
const isFilled = (field: SeenField) =>
  isAnswered(field) && !field.isHeard && field.kind !== 'agreement'

/** Whether two fields of the same name hold something. */
function haveAnswersAlike(old: SeenPage, now: SeenPage): boolean {
  const names = new Set(fieldsOf(old).flatMap((field) => (isFilled(field) ? field.name : [])))
  return names.size === 0 || fieldsOf(now).some((field) => names.has(field.name) && isFilled(field))
}

const isAllIn = (text: string, { words }: SeenPage) =>
  text.split(/[\s、,，/]+/).every((part) => words.includes(part))

/** The last entry of a list was deleted: what stood before it is there, and nothing of the entry. */
const isTakenOut = ({ name, value, under = '' }: SeenField, now: SeenPage) =>
  under.includes(name) && now.words.includes(under) && !isAllIn(value, now)

const WRITES_ENTRY = /^(添加|新增|编辑)\p{L}/u

/** An entry that was written over its form and given up stands nowhere. */
function withoutGivenUp(old: SeenPage, now: SeenPage): SeenPage {
  const start = old.groups.findIndex(({ title }) => WRITES_ENTRY.test(title))
  const shown = new Set(fieldsOf(now).map(keyOf))
  const isOpen = ({ fields }: SeenPage['groups'][number]) =>
    fields.some((field) => shown.has(keyOf(field)))
  const isOver = start > 0 && old.groups.slice(0, start).some(isOpen)
  const isClosed = isOver && old.openedAt === now.openedAt && !old.groups.slice(start).some(isOpen)
  return isClosed ? { ...old, groups: old.groups.slice(0, start) } : old
}

/** What an earlier view of the form tells that the new one doesn't show. */
function restOf(before: SeenPage, now: SeenPage): SeenPage {
  const old = before.isEntered || entryIn(before, now) ? before : withoutGivenUp(before, now)
  const none = { ...old, groups: [] }
  if (old.isEntered && old.openedAt === now.openedAt) {
    return sameness(old, now) > SAME_ENTRY ? none : old
  }
  const entry = entryIn(old, now)
  if (entry) return entry
  const shown = new Set(fieldsOf(now).flatMap((field) => [keyOf(field), field.ref, field.name]))
  // What was chosen may have drawn it anew, or stand in its name.
  const refs = fieldsOf(old).flatMap(({ ref = [] }) => ref)
  const isStill = refs.filter((ref) => shown.has(ref)).length * 2 > refs.length
  const isShown = (field: SeenField) =>
    old.openedAt === now.openedAt &&
    ((field.isEntry && isStill) ||
      shown.has(keyOf(field)) ||
      (!field.value && (shown.has(field.ref) || shown.has(field.name))))
  const isGone = (field: SeenField) => old.place === now.place && isTakenOut(field, now)
  const rest = withFields(old, (field) => !isShown(field) && !isGone(field))
  // Some pages draw a few of their fields anew, with what these hold.
  if (isStill && old.openedAt === now.openedAt && sameness(rest, now) === 1) return none
  const isAgain = old.place === now.place && likeness(rest, now) > MOSTLY_SAME
  // An entry that was kept has left its fields to the next one.
  const isFree = old.openedAt === now.openedAt && !haveAnswersAlike(rest, now)
  if (isAgain && isFree) return { ...old, isEntered: true }
  return isAgain ? none : withChoices(rest, now)
}

/** Entries of one list stand in the order in which they were made. */
function afterItsLike(pages: SeenPage[], entry: SeenPage): SeenPage[] {
  const others = pages.filter((page) => page !== entry)
  const last = others.findLastIndex((one) => one.isEntered && likeness(one, entry) > MOSTLY_SAME)
  return last < pages.indexOf(entry) ? pages : others.toSpliced(last + 1, 0, entry)
}

/** Each field stands there once, in the order in which the pages came. */
function withPage(pages: SeenPage[], seen: SeenPage, filled: Filled): SeenPage[] {
  const now = pages.reduce((page, old) => withUnread(page, old, filled), seen)
  const rests = pages.map((page) => restOf(page, now))
  const isReplaced = (page: SeenPage, at: number) => {
    const [left, all] = [fieldsOf(rests[at]!).length, fieldsOf(page).length]
    return left * 2 < all || (rests[at]!.isEntered && left < all)
  }
  const place = pages.findIndex(isReplaced)
  const all = place < 0 ? [...rests, now] : rests.toSpliced(place, 0, now)
  const entered = rests.filter((rest, at) => rest.isEntered && !pages[at]!.isEntered)
  const lines = new Set(all.flatMap(fieldsOf).map(({ value }) => value))
  return entered
    .reduce(afterItsLike, all)
    .filter(({ groups, listedAs = '' }) => groups.length > 0 && (!listedAs || lines.has(listedAs)))
    .map((page) => (page === now || page.listedAs ? page : withLine(page, now, pages)))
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
    const pages = (): FormPage[] => withoutDoubles(forms.get(taskId) ?? [])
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
