import { z } from 'zod'
import { findMeant, findSum } from './meaning'
import {
  CANCELS,
  CONFIRMS,
  findButton,
  findOption,
  isOption,
  noneCalled,
  type Place,
  Places,
  plain,
  textsOf,
} from './places'
import type { PageScripts } from './scripts'
import type { Sharpen } from './senses'
import type { Touch } from './touch'

/** Suggestions come from the site, which takes its time. */
const SUGGESTED_WITHIN = 2500
const MOST_PAGES = 40
const SEARCHES = /^(查询|搜索|查找|检索|search|go)$/i
const ASKS_WORD = /^(请?输入|搜索|查找|检索|search)/i
const FOR_NAMES = /搜索|查找|名称|关键|search|name/i
const NEXT_PAGE = /^(下一页|下页|next|加载更多|更多|查看更多|[›»>])$/i
const LETTERS = /^[A-Z]{1,8}$|^[A-Z]\s?[-–~]\s?[A-Z]$/
/** Without those that no Chinese name begins with. */
const ALPHABET = 'ABCDEFGHJKLMNOPQRSTWXYZ'
const Openers = z.array(z.string().nullable())
const MOST_BRANCHES = 40
const EXPLORED_WITHIN = 15_000
const FOLLOWED_WITHIN = 700
const Scan = z.object({ isOver: z.boolean(), found: z.string().nullable() })
const Rows = z.array(z.object({ ref: z.string(), text: z.string() }))

interface Found {
  news: () => Promise<Place[]>
  /** As `news`, once what is on its way from the site has come. */
  arrived: () => Promise<Place[]>
  click: (place: Pick<Place, 'ref'>) => Promise<void>
  enterLevel: (branch: Place) => Promise<void>
}

/** Where letters are shared there is more to be expected: 后端开发 before 产品 for Java开发工程师. */
const likenessTo = (wanted: string) => (text: string) =>
  [...new Set(plain(text))].filter((letter) => plain(wanted).includes(letter)).length

function mostAlike<Item extends { text: string }>(all: Item[], wanted: string): Item | undefined {
  const likeness = likenessTo(wanted)
  return all.toSorted((one, other) => likeness(other.text) - likeness(one.text))[0]
}

/** A part of the alphabet leads to the names that begin so; IELTS is a choice itself. */
const isLetters = (text: string) =>
  LETTERS.test(text) &&
  (text.length < 2 || /\W/.test(text) || ALPHABET.includes(text.replace(/[IUV]/g, '')))

const allTexts = (places: Place[]) => places.map(({ text }) => text).join()

/** What answers to the pointer alone can't be told from other words. */
const namedIn = (places: Place[]) => places.filter(({ text, isField }) => text && !isField)

/** An option by its name, also where a list shows only a part of what it has. */
export function createFinding(
  run: PageScripts,
  touch: Touch,
  sharpen: Sharpen,
  { news, arrived, click, enterLevel }: Found,
) {
  const { settle } = touch

  /** A field to search by may be there only once its prompt is pressed. */
  async function openSearch(places: Place[]): Promise<string | undefined> {
    const prompt = places.find(({ text }) => ASKS_WORD.test(text))
    if (!prompt) return undefined
    await click(prompt)
    return (await arrived()).find(({ isField }) => isField)?.ref
  }

  /** Beside a list's own field stand a cross and an arrow, in a window's what looks for the word. */
  async function search(
    field: string,
    wanted: string,
    isInWindow = false,
  ): Promise<Place | undefined> {
    if (!(await run(z.boolean(), 'enter', field))) return undefined
    await touch.type(wanted)
    const start = performance.now()
    const searcher = isInWindow && (await run(z.string().nullable(), 'searcherBeside', field))
    let button = findButton(await news(), SEARCHES) ?? (searcher ? { ref: searcher } : undefined)
    for (;;) {
      await settle()
      const option = findOption(await arrived(), wanted)
      if (option || performance.now() - start > SUGGESTED_WITHIN) return option
      if (button) await click(button)
      button = undefined
    }
  }

  /** Lists to narrow the search by stand beside the field for the word; of several one says so. */
  async function searchIn(places: Place[], wanted: string): Promise<Place | undefined> {
    const fields = places.filter(({ isField, choices }) => isField && choices.length === 0)
    const isForNames = ({ line }: Place) => Number(FOR_NAMES.test(line))
    for (const { ref } of fields.toSorted((one, other) => isForNames(other) - isForNames(one))) {
      const match = await search(ref, wanted, true)
      if (match) return match
    }
    return undefined
  }

  /** Lists with pages, and lists behind tabs and letters, show their next part at a click. */
  async function leaf(wanted: string): Promise<Place | undefined> {
    const isTab = ({ role, text }: Place) => role === 'tab' || isLetters(text.trim())
    for (const { text } of (await news()).filter(isTab)) {
      // A page may draw them anew at each click.
      const tab = (await news()).filter(isTab).find((one) => one.text === text)
      if (tab) await click(tab)
      const option = findOption(await arrived(), wanted)
      if (option) return option
    }
    for (let pages = 0; pages < MOST_PAGES; pages++) {
      const before = await news()
      const next = findButton(before, NEXT_PAGE)
      if (!next || next.isOff) return undefined
      await click(next)
      const places = await arrived()
      const option = findOption(places, wanted)
      if (option || textsOf(places) === textsOf(before)) return option
    }
    return undefined
  }

  /** Trees show what is in their branches once those are open. */
  async function unfold(wanted: string): Promise<Place | undefined> {
    const tried = new Set<string>()
    while (tried.size < MOST_BRANCHES) {
      const places = await arrived()
      const folded = places.filter(({ text, isField }) => text && !isField)
      const refs = folded.map(({ ref }) => ref)
      const openers = await run(Openers, 'openersOf', refs)
      const leaves = folded.filter((_, at) => openers[at] === null)
      const option = findOption(leaves, wanted) ?? findOption(places, wanted, true)
      if (option) return option
      const left = folded.flatMap(({ text }, at) =>
        openers[at] && !tried.has(text) ? { text, ref: openers[at] } : [],
      )
      const next = mostAlike(left, wanted)
      if (!next) return tried.size > 0 ? findOption(places, wanted) : undefined
      tried.add(next.text)
      await click(next)
    }
    return undefined
  }

  /** Which options lead on to others: they have a sign for it, or stand in a row of tabs. */
  async function branchesIn(places: Place[]): Promise<Place[]> {
    const isLastWord = (one: Place) => findButton([one], CONFIRMS) ?? findButton([one], CANCELS)
    const options = places.filter((one) => isOption(one) && !isLastWord(one))
    const refs = options.map(({ ref }) => ref)
    const marks = await run(z.array(z.boolean()), 'leadOn', refs)
    if (marks.includes(true)) return options.filter((_, at) => marks[at])
    const tabs = await run(z.array(z.string()), 'tabsAmong', refs)
    return options.filter(({ ref }) => tabs.includes(ref))
  }

  async function pointTo({ ref }: Place) {
    const spot = await touch.findSpot(ref)
    if (spot) await touch.pointAt(spot)
    await settle()
    // What has come may be known by nothing but who listens to it.
    await sharpen()
  }

  /** Whether other options show as soon as the mouse is on one. */
  async function opensByPointer(places: Place[]): Promise<boolean> {
    const named = namedIn(places)
    if (!named[0]) return false
    await pointTo(named[0])
    return namedIn(await news()).length > named.length
  }

  /** Cascades show what a branch holds beside it, or in its place: there the way back are its parents. */
  async function explore(wanted: string, byPointer: boolean): Promise<Place | undefined> {
    const start = performance.now()
    const tried = new Set<string>()
    const path: string[] = []
    while (tried.size < MOST_BRANCHES && performance.now() - start < EXPLORED_WITHIN) {
      const places = await arrived()
      const branches = byPointer ? namedIn(places) : await branchesIn(places)
      const leaves = places.filter((one) => byPointer || !branches.includes(one))
      const option = findOption(leaves, wanted)
      if (option) return option
      const left = branches.filter(({ text }) => !tried.has(text))
      const deepest = Math.max(...left.map(({ x }) => x))
      // Tabs stand beside each other, too, and are of one level.
      const isRow = left.every(({ y }) => Math.abs(y - left[0]!.y) < 4)
      const next = mostAlike(isRow ? left : left.filter(({ x }) => x > deepest - 30), wanted)
      const back = next ? undefined : places.findLast(({ text }) => text === path.at(-1))
      if (next) {
        tried.add(next.text)
        path.push(next.text)
        await (byPointer ? pointTo(next) : enterLevel(next))
      } else if (back) {
        path.pop()
        await click(back)
      } else return undefined
    }
    return undefined
  }

  /** Wheels side by side: what the second one holds shows only for the item that the first one has turned to. */
  async function turnThrough(wanted: string): Promise<Place | undefined> {
    const start = performance.now()
    const isItem = (one: Place) =>
      isOption(one) && !findButton([one], CONFIRMS) && !findButton([one], CANCELS)
    const refs = (await news()).filter(isItem).map(({ ref }) => ref)
    const all = refs.length > 0 ? await run(Rows, 'rowsOnWheels', refs) : []
    const first = all[0] ? await run(Rows, 'rowsOnWheels', [all[0].ref]) : []
    if (first.length === all.length) return undefined
    for (const row of first) {
      if (performance.now() - start > EXPLORED_WITHIN) return undefined
      const before = allTexts(await withWheels(await news()))
      await click(row)
      const option = findOption(await changed(before), wanted)
      if (option) return option
    }
    return undefined
  }

  /** What wheels hold once the next one has followed its neighbour. */
  async function changed(before: string): Promise<Place[]> {
    const start = performance.now()
    for (;;) {
      const places = await withWheels(await arrived())
      if (allTexts(places) !== before || performance.now() - start > FOLLOWED_WITHIN) return places
      await settle()
    }
  }

  /** Where a list that is longer than what it shows has the option; shown by then. */
  async function scan(places: Place[], wanted: string): Promise<string | null> {
    const refs = places.map(({ ref }) => ref)
    await run(z.unknown(), 'beginScan', refs, wanted)
    for (;;) {
      const { isOver, found } = await run(Scan, 'scan')
      if (isOver) return found
    }
  }

  /** What there is to choose, also what is turned away on a wheel. */
  async function withWheels(places: Place[]): Promise<Place[]> {
    const shown = places.filter(({ isField }) => !isField)
    const refs = shown.map(({ ref }) => ref)
    const rows = refs.length > 0 ? await run(Rows, 'rowsOnWheels', refs) : []
    const like = { ...shown[0]!, role: 'option', isOff: false }
    return rows.length > 0
      ? [...places, ...rows.map((row) => ({ ...like, ...row, line: row.text }))]
      : places
  }

  /** An option that is there to be chosen, be it turned away on its wheel. */
  async function findAnywhere(places: Place[], wanted: string): Promise<Place | undefined> {
    const all = await withWheels(places)
    const isNumber = ({ text }: Place) =>
      /^\d+\D?$/.test(text) && parseInt(text, 10) === Number(wanted)
    const same = findOption(places, wanted, true)
    return same ?? findOption(all, wanted) ?? all.slice(places.length).find(isNumber)
  }

  async function pick(wanted: string, field?: string): Promise<Place | undefined> {
    const places = await arrived()
    const option = await findAnywhere(places, wanted)
    if (option) return option
    const hasField = places.some(({ isField }) => isField)
    const searched = hasField ? undefined : ((await openSearch(places)) ?? field)
    const match = await (searched ? search(searched, wanted) : searchIn(places, wanted))
    if (match) return match
    const found = await scan(places, wanted)
    if (found) return (await run(Places, 'all')).find(({ ref }) => ref === found)
    const turned = (await unfold(wanted)) ?? (await leaf(wanted)) ?? (await turnThrough(wanted))
    if (turned) return turned
    const shown = (await opensByPointer(await arrived())) && (await explore(wanted, true))
    // Something else may have come while the mouse was there.
    return shown || explore(wanted, false)
  }

  return {
    findAnywhere,
    scan,
    pickOrFail: async (wanted: string, field?: string): Promise<Place> => {
      const findMeantIn = (places: Place[], find = findMeant) => {
        const offered = places.filter(isOption)
        const texts = offered.map(({ text }) => text)
        const meant = find(texts, wanted)
        return offered.findLast(({ text }) => text === meant)
      }
      const shown = await arrived()
      const sum = findMeantIn(shown, findSum)
      if (sum) return sum
      // What came while the list was searched is there now.
      const option = (await pick(wanted, field)) ?? findOption(await news(), wanted)
      const meant = option ?? findMeantIn(await withWheels(await news()))
      if (meant) return meant
      // A list that was searched in vain shows nothing any more.
      const before = findMeantIn(shown)
      const again = before && (await pick(before.text, field))
      if (again) return again
      throw noneCalled(wanted, textsOf(await news()))
    },
  }
}
