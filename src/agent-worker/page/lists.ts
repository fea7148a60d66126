import { z } from 'zod'
import { splitArea } from './areas'
import { createFinding } from './finding'
import { findMeant, splitLevels } from './meaning'
import { createOffers, isOffered } from './offers'
import {
  CANCELS,
  choicesOf,
  CONFIRMS,
  findButton,
  findOption,
  isOption,
  levelsOf,
  plain,
  type Place,
  Places,
} from './places'
import type { PageScripts } from './scripts'
import type { Sharpen } from './senses'
import { createSuggestions } from './suggestions'
import { Spot, type Touch } from './touch'
import { createWheels } from './wheels'
import { partsOfAnswer } from './writing'

const LOADED_WITHIN = 6000
/** Many lists close by themselves, some after a moment. */
const CLOSED_WITHIN = 250
const GONE_WITHIN = 700
const OPENED_WITHIN = 1500
const LEVEL_WITHIN = 1500

const LEADS_ON = /^(下一步|继续|next)$/i
const IS_START = /^(开始|起始|start)/i
const IS_END = /^(结束|截止|end)/i
const LOADING =
  /^(正在|数据|努力)*(加载|搜索|查询)(中|中?[.…。]+)$|^正在(加载|搜索|查询)$|^请稍[候等]|^(loading|searching)/i
const SPEAKS = /[\p{L}\p{N}]/u
const MOST_ROLLS = 15
const Wheels = z.array(z.array(z.object({ ref: z.string(), text: z.string() })))
const Openers = z.array(z.string().nullable())

/** Whatever a page opens for a choice: all that has appeared since the field was touched. */
export function createLists(run: PageScripts, touch: Touch, sharpen: Sharpen) {
  const { settle } = touch
  const { isOn, turnTo, forget } = createWheels(run, touch)
  const news = () => run(Places, 'news')
  let used: string | undefined
  let stands = false
  /** What was chosen since the field was touched: as its option says it, and as it was asked for. */
  let taken: { ref: string; names: [said: string, wanted: string]; line: string }[] = []
  const isCalled = (text: string, { names }: (typeof taken)[number]) =>
    names.some((name) => plain(text).includes(plain(name)))

  /** Long lists are drawn in the same way, but are pressed: only wheels ask for a last word. */
  const isOnWheel = async (ref: string) =>
    (await isOn(ref)) && findButton(await news(), CONFIRMS) !== undefined

  /** Wheels show a few of their items: the others are turned to, or reached by those between. */
  async function click({ ref }: Pick<Place, 'ref'>) {
    for (let rolls = 0; rolls < MOST_ROLLS; rolls++) {
      if ((await isOnWheel(ref)) && (await turnTo(ref))) return settle()
      if (await touch.tryClick(ref)) return settle()
      if (await turnTo(ref)) {
        await touch.tryClick(ref)
        return settle()
      }
      const nearer = await run(z.string().nullable(), 'towards', ref)
      if (!nearer) break
      await touch.tryClick(nearer)
      await settle()
    }
    throw await touch.whyOutOfReach(ref)
  }

  /** What has appeared; options may still be on their way from the site. */
  async function arrived(): Promise<Place[]> {
    const start = performance.now()
    for (;;) {
      const places = await news()
      const isLoading = places.some(({ text }) => LOADING.test(text))
      if (!isLoading || performance.now() - start > LOADED_WITHIN) return places
      await settle(300)
    }
  }

  /** Whatever appears from here on belongs to the field. */
  async function begin(ref: string) {
    stands = await run(z.boolean(), 'mark', ref)
    if (used !== ref) taken = []
    if (used !== ref) forget()
    used = ref
  }

  /** A dialog may take a moment to appear; where nothing has to, nobody waits for it. */
  async function open(ref: string, isSure = true): Promise<Place[]> {
    await begin(ref)
    await touch.click(ref).catch(async (error: unknown) => {
      // What an earlier try has left open may lie over the field itself.
      if ((await news()).length === 0) throw error
    })
    await settle()
    return opened(isSure ? OPENED_WITHIN : 0)
  }

  async function opened(within = OPENED_WITHIN): Promise<Place[]> {
    const places = await until((found) => found.length > 0, within)
    if (places.length > 0) await sharpen()
    return places.length > 0 ? news() : places
  }

  /** What has appeared, as soon as it is what was waited for, or too late for it. */
  async function until(isThere: (places: Place[]) => boolean, within: number): Promise<Place[]> {
    const start = performance.now()
    for (;;) {
      const places = await arrived()
      if (isThere(places) || performance.now() - start > within) return places
      await settle()
    }
  }

  /** As `open`, for fields that may only want to be typed in, and may be out of reach of clicks. */
  async function touchField(ref: string): Promise<Place[]> {
    await begin(ref)
    if (!(await touch.tryClick(ref))) return []
    await settle()
    if ((await arrived()).length === 0) return []
    await sharpen()
    return news()
  }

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
    taken.push({ ref: option.ref, names: [option.text, wanted], line: option.line })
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
      taken.push({ ref, names: [text, value], line: text })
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
        taken.push({ ref: item!.ref, names: [item!.text, item!.text], line: item!.text })
      }
      return true
    }
    return false
  }

  async function close(ref: string): Promise<void> {
    used = undefined
    await run(z.unknown(), 'leave')
    await settle()
    // Where nothing was found there may be nothing to see of a list that is still open.
    const isGone = async (within: number) =>
      (await until((places) => places.length === 0, within)).length === 0 &&
      !(await run(z.boolean(), 'staysOpen', ref))
    if (await isGone(CLOSED_WITHIN)) return
    // What lay over the whole page glides away, and a click would meet what it has covered.
    const veilSpot = () => run(Spot.nullable(), 'veilSpot')
    if ((await veilSpot()) && (await isGone(GONE_WITHIN))) return
    const cancel = findButton(await news(), CANCELS)
    const veil = cancel ? null : await veilSpot()
    // What is closing already goes before it is pressed.
    if (cancel) await click(cancel).catch(() => {})
    else if (veil) await touch.clickAt(veil)
    else await touch.clickBeside(ref)
    await settle()
    // Lists of several choices keep them only once they are closed.
    const isOpen =
      (await news()).some(({ role }) => role === 'option') ||
      (await run(z.boolean(), 'staysOpen', ref))
    if (isOpen || (await veilSpot())) await touch.press('Escape')
  }

  return {
    news,
    /** Whether the field only searches a list that stands open all along. */
    get stands() {
      return stands
    },
    /** How many were chosen. */
    get taken() {
      return taken.length
    },
    tellsTaken: (told: string) => taken.every((one) => isCalled(told, one)),
    /** Fields for codes of places and posts show only that: a part of the line that nobody has typed. */
    tellsCode(now: string): boolean {
      const [one, ...others] = taken
      if (!one || others.length > 0 || !now) return false
      return one.line.includes(now) && !one.names[1].includes(now)
    },
    /** Wheels side by side answer a word for the first one with whatever the next one shows. */
    goesOn(now: string): boolean {
      const [one, ...others] = taken
      if (!one || others.length > 0 || one.line.includes(now)) return false
      const [said] = one.names
      return now.startsWith(said) && /^\s*[-–/／>]\s*\S/.test(now.slice(said.length))
    },
    /** What was chosen in a list that stays open is marked there. */
    async leftMarked(): Promise<string> {
      const places = await news()
      const isMarked = async ({ ref }: { ref: string }) =>
        places.some((place) => place.ref === ref) && run(z.boolean(), 'isMarked', ref)
      const marks = await Promise.all(taken.map(isMarked))
      return marks.every(Boolean) ? taken.map(({ names: [said] }) => said).join('、') : ''
    },
    /** What was chosen may show beside its field, and stays there when the list has gone. */
    async leftBeside(): Promise<string> {
      const left = (await news()).filter(({ text }) => SPEAKS.test(text))
      const isLeft = ({ ref, text }: Place) =>
        taken.some((one) => isCalled(text, one)) && taken.every((one) => one.ref !== ref)
      return left.every(isLeft) ? left.map(({ text }) => text).join('、') : ''
    },
    findAnywhere,
    offered: createOffers(run, news),
    /** What a list has further up or down is moved into view. */
    reveal: async (wanted: string): Promise<Place | undefined> => {
      const found = await scan(await news(), wanted)
      return found ? (await news()).find(({ ref }) => ref === found) : undefined
    },
    begin,
    open,
    opened,
    touchField,
    ...createSuggestions(run, touch, sharpen, arrived),
    click,
    take,
    /**
     * One choice, several ones (、), or one in levels (/). `field` takes words to search by. Answers
     * what is left for the next list when each level has one of its own.
     */
    async choose(ref: string, value: string, field?: string): Promise<string[]> {
      const places = await arrived()
      const whole = findOption(places, value)
      if (whole) {
        await take(whole, value)
        return []
      }
      if (await turnTwins(places, value)) return []
      const levels = levelsOf(value)
      const within = await chooseWithin(places, value)
      if (within) return []
      const cell = levels.length > 1 ? await findRow(places, levels) : undefined
      if (cell) {
        await take(cell)
        return []
      }
      const choices = (await areSideBySide(places, levels)) ? levels : choicesOf(value)
      const isThere = async ([first = '']: string[]) =>
        (await findAnywhere(places, first)) !== undefined
      const isAnyThere = choices.some((choice) => findOption(places, choice))
      const isLevelled = await isThere(levelsOf(choices[0] ?? ''))
      const areShown = async () =>
        Boolean(field) || isLevelled || isAnyThere || (await isThere(choices))
      // What lies behind branches and tabs isn't there yet; a long list may have it as one.
      const areSeveral = async () =>
        (await areShown()) || (places.some(isOption) && !(await scan(places, value)))
      if (choices.length > 1 && (await areSeveral())) {
        for (const choice of choices) {
          if ((await news()).length === 0) await open(ref, places.length > 0)
          const area = findOption(places, choice) ? undefined : splitArea(places, choice)
          const parts = area ?? levelsOf(choice)
          if ((isLevelled || area) && parts.length > 1) await goThrough(parts)
          else await takeFrom(choice, field)
        }
        return []
      }
      if (levels.length > 1 && (await isThere(levels))) return goThrough(levels)
      const parted = splitArea(places, value) ?? (field ? undefined : splitLevels(places, value))
      if (parted) return goThrough(parted)
      await takeFrom(value, field)
      return []
    },
    /** Nothing happens to what is on no wheel. */
    turnTo: async (ref: string) => (await isOnWheel(ref)) && turnTo(ref),
    /** A picker with a tab for each end may still show the other one. */
    async turnToStart() {
      const tabs = (await news()).filter(({ role }) => role === 'tab')
      const start = findButton(tabs, IS_START)
      if (start) await click(start)
    },
    /** Phones' pickers ask for the start first, and show the end behind a button or a tab. */
    async turnToEnd() {
      const places = await news()
      const tabs = places.filter(({ role, isField }) => role !== '' && !isField)
      const next = findButton(places, LEADS_ON) ?? findButton(tabs, IS_END)
      if (next) await click(next)
    },
    /** Many pickers want a last word; without it nothing is chosen. */
    async confirm() {
      // Pickers of a day with its time ask for it once for each.
      for (let asks = 0; asks < 2; asks++) {
        const button = findButton(await news(), CONFIRMS)
        // What is about to close can't be pressed any more.
        if (!button || !(await touch.tryClick(button.ref).catch(() => false))) return
        await settle()
      }
    },
    close,
    /** What would stay open after a failure lies over the next fields, and hides itself from another try. */
    async abandon() {
      if (used === undefined) return
      const ref = used
      await close(ref)
      const isOpen = async () => (await news()).some(isOption)
      // Lists without a listener for the page go only the way they came, or by a key.
      if (await isOpen()) await touch.tryClick(ref)
      if (await isOpen()) await touch.press('Escape')
      await settle()
      // That press may have opened it again.
      if (await isOpen()) await touch.clickBeside(ref)
      await run(z.unknown(), 'leaveOpen', ref)
    },
  }
}

export type Lists = ReturnType<typeof createLists>
