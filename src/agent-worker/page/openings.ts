import { z } from 'zod'
import { CANCELS, CONFIRMS, findButton, isOption, type Place, Places } from './places'
import type { PageScripts } from './scripts'
import type { Sharpen } from './senses'
import { Spot, type Touch } from './touch'
import { createWheels } from './wheels'

const LOADED_WITHIN = 6000
/** Many lists close by themselves, some after a moment. */
const CLOSED_WITHIN = 250
const GONE_WITHIN = 700
const OPENED_WITHIN = 1500

const LOADING =
  /^(正在|数据|努力)*(加载|搜索|查询)(中|中?[.…。]+)$|^正在(加载|搜索|查询)$|^请稍[候等]|^(loading|searching)/i
const MOST_ROLLS = 15

/** What a page opens for a field, from the first touch until it has gone again. */
export function createOpenings(
  run: PageScripts,
  touch: Touch,
  sharpen: Sharpen,
  forgetTaken: () => void,
) {
  const { settle } = touch
  const { isOn, turnTo, forget } = createWheels(run, touch)
  const news = () => run(Places, 'news')
  let used: string | undefined
  let stands = false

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
    if (used !== ref) {
      forgetTaken()
      forget()
    }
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

  /** Many pickers want a last word; without it nothing is chosen. */
  async function confirm(most = 2) {
    // Pickers of a day with its time ask for it once for each.
    for (let asks = 0; asks < most; asks++) {
      const button = findButton(await news(), CONFIRMS)
      // What is about to close can't be pressed any more.
      if (!button || !(await touch.tryClick(button.ref).catch(() => false))) return
      await settle()
    }
  }

  /** What would stay open after a failure lies over the next fields, and hides itself from another try. */
  async function abandon() {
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
  }

  return {
    news,
    arrived,
    until,
    begin,
    open,
    opened,
    touchField,
    click,
    isOnWheel,
    turnTo,
    confirm,
    close,
    abandon,
    /** Whether the field only searches a list that stands open all along. */
    stands: () => stands,
  }
}

export type Openings = ReturnType<typeof createOpenings>
