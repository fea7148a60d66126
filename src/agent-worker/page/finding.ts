import { z } from 'zod'
import { createBranches, type Opened } from './branches'
import { findMeant, findSum } from './meaning'
import { findButton, findOption, isOption, noneCalled, type Place, Places, textsOf } from './places'
import type { PageScripts } from './scripts'
import type { Sharpen } from './senses'
import type { Touch } from './touch'
import { createTurnedAway } from './turned-away'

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
const Scan = z.object({ isOver: z.boolean(), found: z.string().nullable() })

/** A part of the alphabet leads to the names that begin so; IELTS is a choice itself. */
const isLetters = (text: string) =>
  LETTERS.test(text) &&
  (text.length < 2 || /\W/.test(text) || ALPHABET.includes(text.replace(/[IUV]/g, '')))

/** An option by its name, also where a list shows only a part of what it has. */
export function createFinding(run: PageScripts, touch: Touch, sharpen: Sharpen, opened: Opened) {
  const { settle } = touch
  const { news, arrived, click } = opened
  const { unfold, explore } = createBranches(run, touch, sharpen, opened)
  const { withWheels, findAnywhere, turnThrough } = createTurnedAway(run, touch, opened)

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

  /** Where a list that is longer than what it shows has the option; shown by then. */
  async function scan(places: Place[], wanted: string): Promise<string | null> {
    const refs = places.map(({ ref }) => ref)
    await run(z.unknown(), 'beginScan', refs, wanted)
    for (;;) {
      const { isOver, found } = await run(Scan, 'scan')
      if (isOver) return found
    }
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
    return (
      (await unfold(wanted)) ??
      (await leaf(wanted)) ??
      (await turnThrough(wanted)) ??
      explore(wanted)
    )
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
