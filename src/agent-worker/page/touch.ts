import { setTimeout as sleep } from 'node:timers/promises'
import { z } from 'zod'
import { coveredBy } from '@/web/model/agents/model-texts'
import type { PageLink } from './link'
import { isLeaving, type PageScripts } from './scripts'

/** A page that has changed nothing for this long has done what it was asked. */
const REST_MS = 70
/** One that has not even begun to change will not. */
const REACTS_WITHIN = 60
const LONGEST_MS = 2000
const SHORTEST_MS = 25
/** Colours change for about as long. */
const FADED_MS = 350
const MOST_WAITS = 10
const STILL_MS = 50
const MOST_MOVES = 4
const HURRIED = 10
const HELD = { button: 'left', buttons: 1, clickCount: 1 }

export const Spot = z.object({ x: z.number(), y: z.number() })
export type Spot = z.infer<typeof Spot>
const Ok = z.unknown()

const keys = {
  Tab: 9,
  Escape: 27,
  Backspace: 8,
  ArrowLeft: 37,
  ArrowUp: 38,
  ArrowRight: 39,
  ArrowDown: 40,
}
export type Key = keyof typeof keys
export const isKey = (name: string): name is Key => Object.hasOwn(keys, name)

/** Mouse and keyboard as a person has them, and the patience to wait for what they do. */
export function createTouch(link: PageLink, run: PageScripts, signal: AbortSignal) {
  const input = async (method: string, params: object) =>
    (await link.openTab()).call(Ok, `Input.${method}`, params)

  /** Until the page has come to rest; what never rests is left as it is. */
  async function settle(atLeast = 0) {
    const start = performance.now()
    for (let wait = SHORTEST_MS; ;) {
      await sleep(wait, undefined, { signal })
      const rest = await run(z.number(), 'restsFor').catch((error: unknown) => {
        signal.throwIfAborted()
        if (!isLeaving(error)) throw error
        return 0
      })
      const waited = performance.now() - start
      const left = rest > waited ? REACTS_WITHIN - waited : REST_MS - rest
      wait = Math.max(left, atLeast - waited)
      if (wait <= 0 || waited > LONGEST_MS) return
    }
  }

  /** What slides and fades does so ten times as fast while nobody looks for it. */
  async function hurry<Result>(work: () => Promise<Result>): Promise<Result> {
    const play = async (playbackRate: number) => {
      const tab = await link.openTab()
      await tab.call(Ok, 'Animation.enable')
      await tab.call(Ok, 'Animation.setPlaybackRate', { playbackRate })
    }
    await play(HURRIED).catch(() => {})
    try {
      return await work()
    } finally {
      await play(1).catch(() => {})
    }
  }

  async function press(key: string, windowsVirtualKeyCode: number) {
    const code = { key, code: key, windowsVirtualKeyCode }
    await input('dispatchKeyEvent', { type: 'rawKeyDown', ...code })
    await input('dispatchKeyEvent', { type: 'keyUp', ...code })
  }

  async function clickAt({ x, y }: Spot) {
    const button = { x, y, button: 'left', clickCount: 1 }
    await input('dispatchMouseEvent', { type: 'mouseMoved', x, y })
    // What closes its window, or leads elsewhere, says no more.
    try {
      await input('dispatchMouseEvent', { type: 'mousePressed', ...button, buttons: 1 })
      await input('dispatchMouseEvent', { type: 'mouseReleased', ...button })
    } catch (error) {
      if (!isLeaving(error)) throw error
    }
  }

  /** Where a click reaches the element, once that stands still. */
  async function findSpot(ref: string): Promise<Spot | null> {
    let last: Spot | null = null
    for (let looks = 0, misses = 0; looks < 20 && misses < 3; looks++) {
      const spot: Spot | null = await run(Spot.nullable(), 'aim', ref)
      const isStill = spot && spot.x === last?.x && spot.y === last.y
      // Lists that glide to what is chosen begin to do so a moment late.
      if (isStill && (looks > 9 || (await run(z.number(), 'restsFor')) > STILL_MS)) return spot
      if (!spot) misses++
      last = spot
      await sleep(16, undefined, { signal })
    }
    return null
  }

  /** As `findSpot`, with the pointer there already: it wakes pages that then move what is under it. */
  async function reach(ref: string): Promise<Spot | null> {
    let spot = await findSpot(ref)
    for (let moves = 0; spot && moves < MOST_MOVES; moves++) {
      await input('dispatchMouseEvent', { type: 'mouseMoved', ...spot })
      const next = await findSpot(ref)
      if (!next || (next.x === spot.x && next.y === spot.y)) return next
      spot = next
    }
    return spot
  }

  async function whyOutOfReach(ref: string) {
    const above = await run(z.string(), 'whatCovers', ref)
    return new Error(above ? coveredBy(above) : '这一项现在点不到')
  }

  /** A click on empty ground closes what a field has left open. */
  async function clickBeside(ref: string) {
    const spot = await run(Spot.nullable(), 'emptySpot', ref)
    if (!spot) return false
    await clickAt(spot)
    await settle()
    return true
  }

  return {
    /**
     * Whatever is done here counts as one step: the page's guard lets the site keep what that fills in, and
     * knows afterwards what is left to the user.
     */
    async asStep<Result>(fills: boolean, act: () => Promise<Result>) {
      await (await link.openTab()).tellGuard('beginStep', { fills })
      const [outcome] = await Promise.allSettled([act()])
      signal.throwIfAborted()
      const { refusal, notice } = await (await link.openTab()).tellGuard('endStep')
      if (refusal) throw new Error(refusal)
      if (outcome.status === 'rejected') throw outcome.reason
      return { ...outcome.value, notice }
    },
    settle,
    hurry,
    clickBeside,
    whyOutOfReach,
    findSpot,
    clickAt,
    pointAt: (spot: Spot) => input('dispatchMouseEvent', { type: 'mouseMoved', ...spot }),
    /** Presses the same spot again and again, as fast as the page takes it. */
    async clickInRow({ x, y }: Spot, times: number) {
      await run(Ok, 'pressInRow', x, y, times)
      await settle()
    },
    /** False when something else lies above. */
    async tryClick(ref: string): Promise<boolean> {
      const spot = await reach(ref)
      if (spot) await clickAt(spot)
      return spot !== null
    },
    async click(ref: string) {
      let spot = await reach(ref)
      if (!spot && (await clickBeside(ref))) spot = await reach(ref)
      // A page that is busy covers itself for a while.
      for (let waits = 0; !spot && waits < MOST_WAITS; waits++) {
        await sleep(200, undefined, { signal })
        spot = await reach(ref)
      }
      if (!spot) throw await whyOutOfReach(ref)
      await clickAt(spot)
    },
    /** The whole text at once, and a key that writes nothing for pages that wait for one. */
    async type(text: string) {
      await input('insertText', { text })
      await run(Ok, 'tapShift')
    },
    press: (key: Key) => press(key, keys[key]),
    /** Only for fields that ask for it: elsewhere it may send the form. */
    async enter() {
      const key = { key: 'Enter', code: 'Enter', windowsVirtualKeyCode: 13 }
      await input('dispatchKeyEvent', { type: 'keyDown', text: '\r', ...key })
      await input('dispatchKeyEvent', { type: 'keyUp', ...key })
    },
    /** Takes the pointer away, so that things look again as they do by themselves. */
    async rest() {
      await input('dispatchMouseEvent', { type: 'mouseMoved', x: 1, y: 1 })
      await settle(FADED_MS)
    },
    /** One key after the other, for fields that write what is typed in their own way. */
    async typeKeys(text: string) {
      for (const letter of text) {
        await input('dispatchKeyEvent', { type: 'keyDown', key: letter, text: letter })
        await input('dispatchKeyEvent', { type: 'keyUp', key: letter })
      }
    },
    async tap(spot: Spot, hand: 'finger' | 'mouse') {
      if (hand === 'mouse') await clickAt(spot)
      else {
        await input('dispatchTouchEvent', { type: 'touchStart', touchPoints: [spot] })
        await input('dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
      }
    },
    /** As a hand moves a knob. */
    async pull(from: Spot, to: Spot, hand: 'finger' | 'mouse') {
      if (hand === 'finger') {
        const half = { x: (from.x + to.x) / 2, y: from.y }
        const act = (type: string, touchPoints: Spot[]) =>
          input('dispatchTouchEvent', { type: `touch${type}`, touchPoints })
        await act('Start', [from])
        for (const spot of [half, to]) await act('Move', [spot])
        await act('End', [])
        return
      }
      await input('dispatchMouseEvent', { type: 'mouseMoved', ...from })
      await input('dispatchMouseEvent', { type: 'mousePressed', ...from, ...HELD })
      const half = { x: (from.x + to.x) / 2, y: (from.y + to.y) / 2 }
      for (const spot of [half, to]) {
        await input('dispatchMouseEvent', { type: 'mouseMoved', ...spot, ...HELD })
      }
      await input('dispatchMouseEvent', { type: 'mouseReleased', ...to, ...HELD })
    },
    /** As a finger or the mouse moves a wheel: slowly at its end, so that it stays where it is put. */
    async drag(from: Spot, by: number, hand: 'finger' | 'mouse') {
      const steps = 6
      const at = (step: number) => ({ x: from.x, y: from.y + (by * step) / steps })
      const act = (type: 'Start' | 'Move' | 'End', spot: Spot) => {
        if (hand === 'finger') {
          const touchPoints = type === 'End' ? [] : [spot]
          return input('dispatchTouchEvent', { type: `touch${type}`, touchPoints })
        }
        const name = { Start: 'mousePressed', Move: 'mouseMoved', End: 'mouseReleased' }[type]
        return input('dispatchMouseEvent', { type: name, ...spot, ...HELD })
      }
      await act('Start', from)
      for (let step = 1; step <= steps; step++) {
        await act('Move', at(step))
        await sleep(16)
      }
      await sleep(320)
      await act('Move', at(steps))
      await act('End', at(steps))
    },
  }
}

export type Touch = ReturnType<typeof createTouch>
