import { z } from 'zod'
import { isOffered } from './offers'
import { findOption, type Place, plain } from './places'
import type { PageScripts } from './scripts'
import type { Sharpen } from './senses'
import type { Touch } from './touch'

const Openers = z.array(z.string().nullable())
const MOST_BRANCHES = 40
const EXPLORED_WITHIN = 15_000

export interface Opened {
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

/** What answers to the pointer alone can't be told from other words. */
const namedIn = (places: Place[]) => places.filter(({ text, isField }) => text && !isField)

/** Options that show only once the branch that holds them is open. */
export function createBranches(
  run: PageScripts,
  touch: Touch,
  sharpen: Sharpen,
  { news, arrived, click, enterLevel }: Opened,
) {
  /** Trees show what is in their branches once those are open. */
  async function unfold(wanted: string): Promise<Place | undefined> {
    const tried = new Set<string>()
    while (tried.size < MOST_BRANCHES) {
      const places = await arrived()
      const folded = namedIn(places)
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
    const options = places.filter(isOffered)
    const refs = options.map(({ ref }) => ref)
    const marks = await run(z.array(z.boolean()), 'leadOn', refs)
    if (marks.includes(true)) return options.filter((_, at) => marks[at])
    const tabs = await run(z.array(z.string()), 'tabsAmong', refs)
    return options.filter(({ ref }) => tabs.includes(ref))
  }

  async function pointTo({ ref }: Place) {
    const spot = await touch.findSpot(ref)
    if (spot) await touch.pointAt(spot)
    await touch.settle()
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
  async function walk(wanted: string, byPointer: boolean): Promise<Place | undefined> {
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

  async function explore(wanted: string): Promise<Place | undefined> {
    const shown = (await opensByPointer(await arrived())) && (await walk(wanted, true))
    // Something else may have come while the mouse was there.
    return shown || walk(wanted, false)
  }

  return { unfold, explore }
}
