import { z } from 'zod'
import type { PageScripts } from './scripts'
import type { Touch } from './touch'

const Turn = z.object({ x: z.number(), y: z.number(), by: z.number(), room: z.number() })
const MOST_ROLLS = 15
const MOST_STAYS = 3
/** A wheel that is left exactly in its place may not notice that it was turned. */
const BEYOND = 6

/** Turns wheels as a hand does. */
export function createWheels(run: PageScripts, touch: Touch) {
  const turnFor = (ref: string) => run(Turn.nullable(), 'turnFor', ref)
  /** Wheels made for phones follow a finger only, others the mouse. */
  let hand: 'finger' | 'mouse' = 'finger'
  /** These turn only as one of their items is tapped. */
  let isStiff = false

  /** Brings an item before its window; false when it is on no wheel, or on one that stays. */
  async function turnTo(ref: string): Promise<boolean> {
    let turn = await turnFor(ref)
    if (isStiff && turn?.by !== 0) return false
    for (let rolls = 0, stays = 0; turn && rolls < MOST_ROLLS && stays < MOST_STAYS; rolls++) {
      const { by, room } = turn
      if (Math.abs(by) < 2) return true
      const whole = by + Math.sign(by) * BEYOND
      // A finger may go on beyond the page.
      const way = hand === 'finger' ? whole : Math.sign(by) * Math.min(Math.abs(whole), room)
      await touch.drag(turn, way, hand)
      await touch.settle()
      turn = await turnFor(ref)
      const isMoved = turn?.by !== by
      stays = isMoved ? 0 : stays + 1
      isStiff = stays === MOST_STAYS
      if (!isMoved) hand = hand === 'finger' ? 'mouse' : 'finger'
    }
    return false
  }

  return {
    /** A wheel may be filled anew as its neighbour turns. */
    isOn: async (ref: string) => (await turnFor(ref).catch(() => null)) !== null,
    turnTo,
    /** Those of the next field may be others. */
    forget: () => (isStiff = false),
  }
}
