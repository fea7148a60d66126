import { randomUUID } from 'node:crypto'
import { advancesBy, plainName, saysBeginning } from '@/platform/page-controls/button-words.js'
import type { FilledIn, FormPage } from '@/web/model/agents/cloud-commands'
import {
  changesIn,
  sentOtherwise,
  untoldIn,
  untoldText,
} from '@/web/model/applications/form-changes'
import { type Filled, plain, type SeenField } from './form-answers'
import { originOf, stillOn, tellersOf, withPart } from './form-parts'
import { type FormReading, readForm } from './form-reading'
import { CANCELS } from './page/places'
import type { PageView } from './page/view'
import { hasAnswered, readPressedWord } from './pressed-words'
import {
  answersOn,
  bare,
  each,
  fieldsIn,
  type Groups,
  isAnswered,
  isLike,
  isOneField,
  isSamePage,
  isTelling,
  linesOf,
  namesOf,
  only,
  type Part,
  plainOf,
  type SeenPage,
  shareOf,
  tells,
  untoldOf,
  without,
} from './seen-page'
import { findUnpressed, unpressedText } from './unpressed'
import { withUnread } from './unread'

/** What is known of a task's form: plain data, which outlives this process. */
interface Form {
  pages: SeenPage[]
  /** The page that was seen last. */
  last?: string | undefined
  /** What has been pressed there since. Empty: nothing; none: nobody knows. */
  pressed?: string | undefined
  /** Where a word was pressed that may be an answer. */
  asked?: PageView | undefined
  /** What stood there when its user was asked last, and on which card. */
  card?: { id: string; pages: FormPage[] }
}

/** A new view of the form, and how its page was read. */
interface Seen {
  now: SeenPage
  reading: FormReading
  filled: Filled
}

function pageOf(
  { url, title, openedAt }: PageView,
  reading: FormReading,
  pages: SeenPage[],
): SeenPage {
  const { origin, pathname } = new URL(url)
  const groups = only(reading.groups, (field) => field.name !== '' && !isRepeated(field, pages))
  const known = [...pages.flatMap(answersOn), ...fieldsIn(groups).filter(isAnswered)]
  const isAnswer = (text: string) =>
    known.some((one) => (isTelling(one) ? text.includes(one.value) : text === one.value))
  return {
    id: randomUUID(),
    title,
    place: origin + pathname,
    openedAt,
    groups,
    texts: [...linesOf({ groups }).map(({ value }) => value), ...reading.texts],
    frame: reading.texts.filter((text) => !isAnswer(text)),
    parts: [],
    open: [],
  }
}

/** The last page of a form often lists what the others hold: a file that has its field is no second one. */
const isRepeated = ({ kind, ref, value }: SeenField, pages: SeenPage[]) =>
  kind === 'file' &&
  ref === undefined &&
  pages
    .flatMap(({ groups }) => fieldsIn(groups))
    .some((one) => one.kind === kind && one.ref && one.value.includes(value))

/** A field that was a prompt to choose shows what was chosen instead. */
function withChoice(field: SeenField, { buttons }: FormReading): SeenField {
  const text = buttons.get(field.ref ?? '')
  return text === undefined || text === field.name ? field : { ...field, value: text }
}

/** What hung on an answer stood right behind it, and has gone as that was changed. */
function isWithdrawn({ name }: SeenField, before: SeenField[], current: SeenField[]): boolean {
  const nowOf = (one: SeenField) => current.find((other) => other.name === one.name)
  const place = before.findIndex((one) => one.name === name)
  const anchor = before.slice(0, place).findLast(nowOf)
  return anchor?.kind === 'choice' && isAnswered(anchor) && nowOf(anchor)!.value !== anchor.value
}

const isNamed = (one: SeenField) => (other: SeenField) => other.name === one.name

/** Finds a field of an earlier view: it may have been drawn anew, and another document has numbers of its own. */
function finderIn(now: SeenPage, old: SeenPage) {
  const [before, current] = [plainOf(old), plainOf(now)]
  const isOneVisit = old.openedAt === now.openedAt
  const notAmong = (others: SeenField[]) => (one: SeenField) =>
    !isOneVisit || !others.some(isOneField(one))
  const [lost, news] = [before.filter(notAmong(current)), current.filter(notAmong(before))]
  return (one: SeenField) => {
    const place = lost.filter(isNamed(one)).findIndex(isOneField(one))
    return place < 0 ? current.find(isOneField(one)) : news.filter(isNamed(one))[place]
  }
}

/** What has left its fields since the last view, or has made way there for the next entry of a list. */
function writtenOn(old: SeenPage, { now, reading }: Seen, texts: string[]): Groups {
  const find = finderIn(now, old)
  const valueNow = (one: SeenField) => find(one)?.value
  const groups = each(old.groups, (one) => (find(one) ? one : withChoice(one, reading)))
  const isAnswer = (one: SeenField) => !one.isEntry && isAnswered(one)
  const hasLeft = (one: SeenField) => isAnswer(one) && valueNow(one) !== one.value
  const isSaid = (one: SeenField) =>
    hasLeft(one) && isTelling(one) && texts.some((text) => tells(text, one))
  return groups.flatMap(({ title, fields }) => {
    // An entry is all that stands between its fields that are empty by now, or hold the next one.
    const first = fields.findIndex(isSaid)
    const isNext = first >= 0 && Boolean(valueNow(fields[first]!))
    const last = fields.findLastIndex((one) => hasLeft(one) && Boolean(valueNow(one)) === isNext)
    const isGone = (one: SeenField) =>
      hasLeft(one) &&
      !valueNow(one) &&
      (first >= 0 || !isWithdrawn(one, plainOf(old), plainOf(now)))
    const isWritten = (one: SeenField, at: number) =>
      first >= 0 && at >= first && at <= last ? isAnswer(one) : isGone(one)
    const written = fields.filter(isWritten)
    return written.length > 0 ? { title, fields: written } : []
  })
}

/** The parts of a page that is seen again: what has left its fields is an entry, folded away or given up. */
function partsOn(old: SeenPage, seen: Seen, pressed = ''): Part[] {
  const { now } = seen
  const { still, texts } = stillOn(now, old.parts, old.texts)
  const [before, current] = [plainOf(old), plainOf(now)]
  const find = finderIn(now, old)
  const written = writtenOn(old, seen, texts)
  const told = tellersOf(written, texts)
  const known = { told, parts: old.parts, still, open: old.open }
  if (told.length > 0) return withPart({ ...known, groups: written })
  if (old.openedAt !== now.openedAt) {
    // Another document begins unfolded.
    const more = without(namesOf(current), namesOf(before))
    const isShown = (part: Part) =>
      part.told.length === 0 && namesOf(fieldsIn(part.groups)).some((name) => more.includes(name))
    return still.filter((part) => !isShown(part))
  }
  // What was uploaded may have stood beside its field first.
  const isHeld = ({ kind, value }: SeenField) =>
    kind === 'file' && current.some((one) => one.kind === kind && one.value.includes(value))
  const gone = only(written, (one) => !find(one) && !isHeld(one))
  return gone.length === 0 || CANCELS.test(pressed) ? still : withPart({ ...known, groups: gone })
}

/** The page for the next entry of a list begins empty, or holds other answers when it is seen. */
function isForNext(old: SeenPage, now: SeenPage, pressed: string | undefined): boolean {
  const [before, current] = [plainOf(old).filter(isTelling), plainOf(now)]
  const isAnew =
    old.openedAt !== now.openedAt || !current.some((one) => plainOf(old).some(isOneField(one)))
  // Without a press nothing else has come, and after a restart a form is filled in anew.
  if (!isAnew || pressed === '' || old.openedAt === 0) return false
  // Beside a list that has it now, its fields are free for the next one.
  const written = only(old.groups, ({ isEntry }) => !isEntry)
  if (tellersOf(written, without(now.texts, old.texts)).length > 0) return false
  const isOther = before.length > 0 && current.length > 0 && shareOf(before, current) === 0
  return isOther && (before.length > 2 || !current.some(isAnswered))
}

/** Its site has lost the page, and its agent has filled it in once more. */
const isRefilled = (old: SeenPage, now: SeenPage) =>
  old.place === now.place &&
  old.parts.length === 0 &&
  isLike(plainOf(old), plainOf(now)) &&
  shareOf(plainOf(old).filter(isTelling), plainOf(now)) > 0.7

/** Parts whose answers have come to stand in fields again, as long as those are there. */
function openOn(now: SeenPage, old: SeenPage | undefined, pages: SeenPage[]): string[] {
  const current = plainOf(now)
  const news = current.filter((one) => !old || shareOf([one], plainOf(old)) === 0)
  const isOpen = ({ id, groups }: Part) =>
    old?.open.includes(id)
      ? without(namesOf(fieldsIn(groups)), namesOf(current)).length === 0
      : shareOf(fieldsIn(groups).filter(isAnswered), news) === 1
  return pages.flatMap(({ parts }) => parts.filter(isOpen).map(({ id }) => id))
}

const LEADS_BACK = /上一|prev/
/** May have been the page of one entry: it has no list, and hasn't led to another step. */
function isSheet({ groups, parts, leftBy = '' }: SeenPage): boolean {
  const isStep = advancesBy(leftBy) || LEADS_BACK.test(leftBy)
  return parts.length === 0 && linesOf({ groups }).length === 0 && !isStep
}

const isWritten = (page: SeenPage) =>
  plainOf(page).some((one) => isAnswered(one) && one.kind !== 'choice' && one.options.length === 0)

/** An entry may have had a page of its own. Answers those pages of which nothing else is left. */
function takeEntries(page: SeenPage, old: SeenPage | undefined, others: SeenPage[], form: Form) {
  const from = others.find(({ id }) => id === form.last)
  const isFirst = from !== undefined && from.leftBy === undefined
  const isGivenUp = isFirst && CANCELS.test(form.pressed ?? '')
  if (from && !isGivenUp) from.leftBy = form.pressed ?? ''
  /** Whoever tells of several kinds is the last page of the form. */
  function toldIn(texts: string[]): SeenPage[] {
    const told = others.filter(({ groups }) => tellersOf(groups, texts).length > 0)
    return told.every((one) => isLike(plainOf(one), plainOf(told[0]!))) ? told : []
  }
  const listed = [
    ...toldIn(linesOf(page).map(({ value }) => value)),
    ...toldIn(page.texts).filter(({ leftBy }) => leftBy),
  ]
  return others.filter(isSheet).filter((one) => {
    const { still, texts } = stillOn(page, page.parts, (old ?? from)?.texts ?? [])
    const told = tellersOf(one.groups, texts)
    const written = { groups: one.groups, told, parts: page.parts, still, open: one.open }
    if (one === from && isGivenUp && told.length === 0) return true
    const isBack = one === from && isFirst
    const isEntry =
      told.length > 0 ? isBack || listed.includes(one) : isBack && originOf(written) !== undefined
    if (isEntry) page.parts = withPart(written)
    return isEntry
  })
}

/** Whether a text says nothing but what the other pages hold, as the last page of a form does. */
const isReview = (text: string, others: SeenPage[]) =>
  bare(untoldOf(text, others.flatMap(answersOn))).length * 4 < bare(text).length

/** Each page of the form once, in the order in which they came: only another view of itself changes it. */
function withView(form: Form, seen: Seen): SeenPage[] {
  const { pages, pressed } = form
  const isIt = (page: SeenPage) => isSamePage(page, seen.now) && !isForNext(page, seen.now, pressed)
  const old = pages.findLast(isIt)
  const page = { ...seen.now, open: openOn(seen.now, old, pages) }
  if (old) {
    const isKept = old.openedAt === page.openedAt || isRefilled(old, page)
    if (isKept)
      page.groups = withUnread({ ...seen.reading, groups: page.groups }, plainOf(old), seen.filled)
    page.parts = partsOn(old, { ...seen, now: page }, pressed)
    page.frame = without(old.frame, without(old.frame, page.frame))
    page.leftBy = old.leftBy
  }
  const others = pages.filter((one) => one !== old && !isRefilled(one, page))
  const entries = takeEntries(page, old, others, form)
  const rest = others.filter((one) => !entries.includes(one))
  if (plainOf(page).length === 0)
    page.groups = only(page.groups, ({ value }) => !isReview(value, rest))
  const seat = old ?? entries[0]
  const all = seat ? pages.map((one) => (one === seat ? page : one)) : [...pages, page]
  return all.filter((one) => one === page || rest.includes(one))
}

const isEmpty = ({ groups, parts }: SeenPage) => groups.length + parts.length === 0

/** What is free for the next entry of a list, or for another file, lacks nothing. */
function withoutFree({ groups, parts }: SeenPage): Groups {
  const entries = parts.filter(({ told }) => told.length > 0)
  const names = namesOf(entries.flatMap((part) => fieldsIn(part.groups)))
  const lines = linesOf({ groups }).map(({ value }) => value)
  const isListed = (name: string) =>
    names.includes(name) || lines.some((line) => line.includes(`${name}：`))
  const files = fieldsIn(groups).filter(({ kind }) => kind === 'file')
  const isNextFile =
    files.filter(({ value }) => !value).length === 1 && files.some(({ ref }) => !ref)
  return only(
    groups,
    ({ kind, name, value }) => value !== '' || !(kind === 'file' ? isNextFile : isListed(name)),
  )
}

/** An entry in the words of its list, with what those leave out. */
function toldPage(page: SeenPage, open: string[]): FormPage {
  const { id, title, parts } = page
  const rest = new Set(parts.filter((part) => !open.includes(part.id)))
  const told = each(withoutFree(page), (field) => {
    const part = field.isEntry && [...rest].find((one) => one.told.includes(field.value))
    if (!part) return field
    rest.delete(part)
    const answers = fieldsIn(part.groups).filter(isAnswered)
    const details = answers.filter((one) => !tells(field.value, one))
    const value = [field.value, ...details.map((one) => `${one.name}：${one.value}`)].join('\n')
    // Its site may have changed it since.
    const isWhole = !/\p{L}{2}|\p{N}/u.test(untoldOf(field.value, answers))
    return { ...field, value, ...(isWhole && { answers }) }
  })
  return { id, title, groups: [...told, ...[...rest].flatMap((part) => part.groups)] }
}

/** After a restart each page is opened anew. */
const restored = ({ pages, card }: Form): Form => ({
  pages: pages.map((page) => ({ ...page, openedAt: 0 })),
  ...(card && { card }),
})

/** The pages of each task's form, as they were when they were left. */
export function createFormPages() {
  const forms = new Map<string, Form>()
  /** `kept` is what an earlier process knew of the form. */
  return (taskId: string, files: readonly string[] = [], kept?: unknown) => {
    const form = forms.get(taskId) ?? (kept ? restored(kept as Form) : { pages: [] })
    forms.set(taskId, form)
    let lastLook: PageView | undefined
    /** What was filled in to be let in belongs to no form. */
    const atDoors = new Set<unknown>()
    let unseen: FilledIn[] = []
    const warned = new Set<string>()
    /** Nothing is left on a page that held something. */
    let isEmptied = false
    function tellOnce(texts: string[]): string {
      const news = texts.filter((text) => !warned.has(text))
      for (const text of news) warned.add(text)
      return news.join('\n')
    }
    const filledAt = new Map<unknown, PageView>()
    /** Another document counts its own controls from the first again. */
    function filledOn(view: PageView, all: Filled): Filled {
      const isHere = ([, one]: [string, unknown]) => {
        const at = filledAt.get(one) ?? view
        filledAt.set(one, at)
        return at.openedAt === view.openedAt || at.url === view.url
      }
      return new Map([...all].filter(isHere))
    }
    /** Answers whether there is a form; once all is chosen, it may have no field left. */
    function add(view: PageView, all: Filled = new Map()): boolean {
      const filled = filledOn(view, all)
      const reading = readForm(view, files, filled)
      if (!reading) {
        for (const { ref = '' } of view.nodes) atDoors.add(filled.get(ref))
        return false
      }
      const before = form.pages.filter((page) => !isEmpty(page))
      const now = pageOf(view, reading, form.pages)
      form.pages = withView(form, { now, reading, filled })
      form.last = now.id
      const page = form.pages.find(({ id }) => id === now.id)!
      const listed = page.parts.filter(({ told }) => told.length > 0)
      const names = listed.flatMap(({ groups }) => namesOf(fieldsIn(groups)))
      page.unpressed = findUnpressed(view, names)
      isEmptied ||= isEmpty(page) && before.some((one) => !form.pages.includes(one))
      return !isEmpty(page)
    }
    function addPressedWord(now: PageView): void {
      const { asked, pressed } = form
      if (!asked || !hasAnswered(asked, now)) return
      form.pressed = ''
      const isAsked = ({ name }: SeenField) => asked.nodes.some((one) => one.question === name)
      for (const page of form.pages)
        page.parts = page.parts.filter(({ groups }) => !fieldsIn(groups).every(isAsked))
      add(asked)
      Object.assign(form, { asked: undefined, pressed })
    }
    const pages = (): FormPage[] => {
      const open = form.pages.flatMap((page) => page.open)
      return form.pages.filter((page) => !isEmpty(page)).map((page) => toldPage(page, open))
    }
    return {
      pages,
      /** What its site has not taken, for a button was never pressed; told once. */
      findUnpressed(): string {
        const texts = form.pages.flatMap(({ id, unpressed = [] }) =>
          unpressed.map((one) => unpressedText(one, id === form.last)),
        )
        return tellOnce(texts)
      },
      /** Pages with lists that nobody has looked at since they were opened anew: their site may have lost entries. */
      findUnseen(): string {
        const unseenSince = form.pages.filter(
          (page) => page.openedAt === 0 && page.parts.length > 0,
        )
        const texts = unseenSince.map(({ parts }) => {
          const names = [...new Set(namesOf(fieldsIn(parts[0]!.groups)))].slice(0, 3)
          return `网页重新打开以后，还没有看过填「${names.join('、')}」的那一页，网站不一定都保存了。请回去看一看。`
        })
        return tellOnce(texts)
      },
      /** What was filled in and stands on none of them. */
      unseen: () => unseen,
      /** For a later process. */
      kept: (): unknown => form,
      noteCard: (id: string) => void (form.card = { id, pages: pages() }),
      /** In what it differs from a card, or from the last one, as far as that is known here. */
      changesSince(cardId?: string): string[] {
        const { card } = form
        if (!card || (cardId && card.id !== cardId)) return []
        if (!cardId) return sentOtherwise(card.pages, pages())
        const untold = untoldIn(card.pages, unseen).map(untoldText)
        return [...changesIn(card.pages, pages()), ...untold]
      },
      /**
       * Answers whether there is a form. Its agent's last look tells what stood in the fields before they were
       * filled in: an earlier entry that is put right, or nothing.
       */
      note(view: PageView, look?: PageView, filled?: Filled): boolean {
        isEmptied = false
        addPressedWord((look !== lastLook && look) || view)
        if (look && look !== lastLook) {
          add(look, filled)
          form.pressed = ''
        }
        lastLook = look
        const isForm = add(view, filled)
        form.pressed = plainName(view.pressed) || undefined
        const asked = readPressedWord(view, pages().length > 0)
        const question = asked?.nodes.find(({ set }) => set === 0)?.question
        // The last page lists the answers above its buttons.
        const isAnswer = form.pages.flatMap(answersOn).some(({ value }) => value === question)
        form.asked = isAnswer ? undefined : asked
        // Before somebody applies, a list of jobs may have been narrowed: nothing was written.
        if (!form.card && saysBeginning(form.pressed ?? '') && !form.pages.some(isWritten))
          form.pages = form.pages.filter((page) => !isSheet(page))
        const here = form.pages.find(({ id }) => id === form.last)
        if (here)
          here.unpressed = here.unpressed?.filter(
            ({ button }) => plainName(button.name) !== form.pressed,
          )
        const given = [...(filled?.values() ?? [])].filter((one) => !atDoors.has(one))
        unseen = untoldIn(
          pages(),
          given.map(({ name, value }) => ({ name: plain(name), value })),
        )
        return isForm || isEmptied
      },
    }
  }
}
export type FormPages = ReturnType<ReturnType<typeof createFormPages>>
