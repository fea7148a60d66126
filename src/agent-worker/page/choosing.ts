import { z } from 'zod'
import { splitArea } from './areas'
import { createFinding } from './finding'
import { findMeant, splitLevels } from './meaning'
import { isOffered } from './offers'
import type { Openings } from './openings'
import { choicesOf, findOption, isOption, levelsOf, plain, type Place } from './places'
import type { PageScripts } from './scripts'
import type { Sharpen } from './senses'
import type { Taken } from './taken'
import type { Touch } from './touch'
import { partsOfAnswer } from './writing'

const LEVEL_WITHIN = 1500
const Wheels = z.array(z.array(z.object({ ref: z.string(), text: z.string() })))
const Openers = z.array(z.string().nullable())

/** Chooses in what is open: one, several, or one in levels. */
export function createChoosing(
  run: PageScripts,
  touch: Touch,
  sharpen: Sharpen,
  { news, arrived, until, open, click, isOnWheel, turnTo }: Openings,
  taken: Taken,
) {
  const { settle } = touch
  const { findAnywhere, pickOrFail, scan } = createFinding(run, touch, sharpen, {
    news,
    arrived,
    click,
    enterLevel,
  })

  /** Presses an option, also when its list has been drawn anew just now. */
  async function press(option: Place) {
    try {
      await click(option)
    } catch (error) {
      const start = performance.now()
      let again: Place | undefined
      // Wheels are filled anew once their neighbour has come to rest.
      while (!again && performance.now() - start < LEVEL_WITHIN) {
        await settle()
        again = await findAnywhere(await arrived(), option.text)
      }
      if (!again || again.ref === option.ref) throw error
      await click(again)
    }
  }

  /** Whether the box of an option is ticked; unknown of options without one, and of what has gone. */
  const isTicked = ({ ref }: Place) =>
    run(z.boolean().nullable(), 'isTicked', ref).catch(() => null)

  /** An option may be chosen already, and would be given up by another press. */
  async function take(option: Place, wanted = option.text) {
    taken.note(option, wanted)
    const ticked = await isTicked(option)
    if (ticked) return
    // A table's words are only read.
    const isRead = ticked === null && option.role === ''
    const chooser = isRead && (await run(z.string().nullable(), 'chooserInRow', option.ref))
    if (chooser) await click({ ref: chooser })
    else await press(option)
    // Of some rows only the box and the words answer, not the ground beside them.
    if ((await isTicked(option)) === false) {
      const ref = await run(z.string(), 'tickBoxOf', option.ref)
      await press({ ...option, ref })
    }
    if ((await isTicked(option)) === false) throw new Error(`「${option.text}」点击后没有选上`)
  }

  const takeFrom = async (wanted: string, field?: string) =>
    take(await pickOrFail(wanted, field), wanted)

  /** A branch is opened by the mark before its name, where there is one; its box would choose it whole. */
  async function enterLevel(option: Place) {
    const [opener] = await run(Openers, 'openersOf', [option.ref])
    const all = (places: Place[]) => places.map(({ text }) => text).join()
    const places = await news()
    const before = all(places)
    const isName = ({ role, text }: Place) => role !== 'checkbox' && text === option.text
    const name = option.role === 'checkbox' ? places.findLast(isName) : option
    if (opener) await click({ ref: opener })
    else await press(name ?? option)
    // The next level often comes from the site.
    const start = performance.now()
    while (performance.now() - start < LEVEL_WITHIN && all(await arrived()) === before) {
      await settle()
    }
    // Its options may be known by nothing but who listens to them.
    await sharpen()
  }

  /** Answers the levels for which this list has no more to offer. */
  async function goThrough([...levels]: string[]): Promise<string[]> {
    for (let at = 0; at < levels.length - 1; at++) {
      const level = levels[at]!
      const places = await news()
      const isOpen = findOption(places, levels[at + 1]!) !== undefined
      const own = isOpen ? findOption(places, level) : await pickOrFail(level)
      // Wheels stand side by side, and each has to be turned.
      if (own && isOpen && (await isOnWheel(own.ref))) await take(own, level)
      else if (own && !isOpen) await enterLevel(own)
      const last = levels[at + 1]!
      const isThere = (now: Place[]) =>
        now.filter(isOption).length < 2 ||
        (findOption(now, last) ?? splitLevels(now, last)) !== undefined
      const offered = (await until(isThere, LEVEL_WITHIN)).filter(isOption)
      const isGlued = at === levels.length - 2 && !findOption(offered, last)
      const parted = isGlued ? splitLevels(offered, last) : undefined
      if (parted) levels.splice(-1, 1, ...parted)
      const isClosed = offered.length < 2 && !findOption(offered, levels[at + 1]!)
      if (isClosed) return levels.slice(at + 1)
    }
    await takeFrom(levels.at(-1)!)
    return []
  }

  /** 杭州/上海 may as well name two of one list; where one holds the other, they are levels. */
  async function areSideBySide(places: Place[], names: string[]): Promise<boolean> {
    const found = names.flatMap((name) => findOption(places, name) ?? [])
    if (names.length < 2 || found.length < names.length || !found.every(isOption)) return false
    const refs = found.map(({ ref }) => ref)
    const openers = await run(Openers, 'openersOf', refs)
    return openers.every((opener) => opener === null) && run(z.boolean(), 'standAlone', refs)
  }

  /** Old windows keep a list of the browser's own, and ask for a last word. */
  async function chooseWithin(places: Place[], value: string): Promise<boolean> {
    if (places.some(isOffered)) return false
    for (const { ref, choices } of places) {
      const text = findMeant(choices, value) ?? choices.find((one) => plain(one) === plain(value))
      if (text === undefined) continue
      taken.note({ ref, text }, value)
      await run(z.string(), 'choose', ref, [text])
      return true
    }
    return false
  }

  /** 市档案馆 档案整理岗 may stand in two cells of a table's row. */
  async function findRow(places: Place[], words: string[]): Promise<Place | undefined> {
    const refs = places.map(({ ref }) => ref)
    const cell = await run(z.string().nullable(), 'rowSaying', refs, words)
    return places.find(({ ref }) => ref === cell)
  }

  /** "左眼4.9，右眼5.0" on two wheels that hold the same: each gets its own part. */
  async function turnTwins(places: Place[], value: string): Promise<boolean> {
    const parts = [levelsOf(value), partsOfAnswer(value)].filter(({ length }) => length > 1)
    const refs = places.map(({ ref }) => ref)
    const wheels = parts.length > 0 ? await run(Wheels, 'twinWheels', refs) : []
    for (const names of parts.filter(({ length }) => length === wheels.length)) {
      const items = names.map((name, at) =>
        wheels[at]!.find(({ text }) => plain(text) === plain(name)),
      )
      if (items.includes(undefined)) continue
      for (const item of items) {
        if (!(await turnTo(item!.ref))) throw await touch.whyOutOfReach(item!.ref)
        taken.note(item!)
      }
      return true
    }
    return false
  }

  /** 上海市 may be no more than the way to its districts. */
  async function noteBelow(before: Place[]) {
    const isNew = ({ ref }: Place) => before.every((place) => place.ref !== ref)
    taken.noteBelow((await news()).filter((place) => isOffered(place) && isNew(place)))
  }

  /** Answers whether it took no more than a look at what is there. */
  async function chooseShown(places: Place[], value: string): Promise<boolean> {
    const whole = findOption(places, value)
    if (whole) {
      await take(whole, value)
      await noteBelow(places)
    }
    if (whole || (await turnTwins(places, value)) || (await chooseWithin(places, value)))
      return true
    const levels = levelsOf(value)
    const cell = levels.length > 1 ? await findRow(places, levels) : undefined
    if (cell) await take(cell)
    return cell !== undefined
  }

  /** Answers whether a value names several choices, and all of them were chosen. */
  async function chooseSeveral(
    places: Place[],
    ref: string,
    value: string,
    field?: string,
  ): Promise<boolean> {
    const levels = levelsOf(value)
    const choices = (await areSideBySide(places, levels)) ? levels : choicesOf(value)
    if (choices.length < 2) return false
    const isLevelled = await isThere(places, levelsOf(choices[0]!))
    const isAnyThere = choices.some((choice) => findOption(places, choice))
    const areShown = field || isLevelled || isAnyThere || (await isThere(places, choices))
    // What lies behind branches and tabs isn't there yet; a long list may have it as one.
    if (!areShown && (!places.some(isOption) || (await scan(places, value)))) return false
    for (const choice of choices) {
      if ((await news()).length === 0) await open(ref, places.length > 0)
      const area = findOption(places, choice) ? undefined : splitArea(places, choice)
      const parts = area ?? levelsOf(choice)
      if ((isLevelled || area) && parts.length > 1) await goThrough(parts)
      else await takeFrom(choice, field)
    }
    return true
  }

  const isThere = async (places: Place[], [first = '']: string[]) =>
    (await findAnywhere(places, first)) !== undefined

  /**
   * One choice, several ones (、), or one in levels (/). `field` takes words to search by. Answers
   * what is left for the next list when each level has one of its own.
   */
  async function choose(ref: string, value: string, field?: string): Promise<string[]> {
    const places = await arrived()
    if (await chooseShown(places, value)) return []
    if (await chooseSeveral(places, ref, value, field)) return []
    const levels = levelsOf(value)
    if (levels.length > 1 && (await isThere(places, levels))) return goThrough(levels)
    const parted = splitArea(places, value) ?? (field ? undefined : splitLevels(places, value))
    if (parted) return goThrough(parted)
    await takeFrom(value, field)
    return []
  }

  return { findAnywhere, scan, take, choose }
}
