import { z } from 'zod'
import type { PageScripts } from './scripts'
import { Spot, type Touch } from './touch'

const Steps = z.object({ less: z.string(), more: z.string() })
const MOST_MOVES = 5
const MOST_ROUNDS = 6
const MOST_IN_ROW = 200

/** Sets a scale as a hand does: by its track, by its knob, and the rest of the way by keys. */
export function createScales(run: PageScripts, touch: Touch) {
  const knobOf = (ref: string) => run(Spot, 'knobSpot', ref)

  /** Some tell their number only to who points at the knob. */
  async function levelOf(ref: string): Promise<number> {
    const tell = () => run(z.number().nullable(), 'toldLevel', ref)
    const told = await tell()
    if (told !== null) return told
    // The last press may have left the pointer there.
    await touch.pointAt({ x: 1, y: 1 })
    await touch.pointAt(await knobOf(ref))
    await touch.settle()
    const shown = await tell()
    if (shown === null) throw new Error('网页没有显示现在的数值，请由用户拖动')
    return shown
  }

  /** Each move tells how far the next one has to go. */
  async function move(ref: string, wanted: number) {
    let last = { x: (await knobOf(ref)).x, level: await levelOf(ref) }
    let spot = await run(Spot, 'onScale', ref, wanted)
    let isPressed = true
    for (let moves = 0; moves < MOST_MOVES && last.level !== wanted; moves++) {
      if (isPressed) await touch.clickAt(spot)
      else await touch.pull(await knobOf(ref), spot)
      await touch.settle()
      const level = await levelOf(ref)
      if (level === last.level) {
        if (!isPressed) return
        isPressed = false
        continue
      }
      const step = (spot.x - last.x) / (level - last.level)
      last = { x: spot.x, level }
      if (!Number.isFinite(step) || step === 0) return
      spot = { ...spot, x: spot.x + (wanted - level) * step }
    }
  }

  async function press(ref: string, wanted: number) {
    let level = await levelOf(ref)
    for (let rounds = 0; rounds < MOST_ROUNDS && level !== wanted; rounds++) {
      const key = level < wanted ? 'ArrowRight' : 'ArrowLeft'
      await run(z.unknown(), 'focus', ref)
      await touch.press(key)
      await touch.settle()
      const next = await levelOf(ref)
      const times = Math.floor((wanted - next) / (next - level))
      if (times > 0 && times < MOST_IN_ROW) {
        for (let presses = 0; presses < times; presses++) await touch.press(key)
        await touch.settle()
      }
      level = await levelOf(ref)
    }
    return level
  }

  /** Some numbers can't be typed, and have buttons for less and for more; answers null where there are none. */
  async function count(ref: string, value: string): Promise<string | null> {
    const wanted = Number(value)
    const read = async () => Number.parseFloat(await run(z.string(), 'shownFor', ref))
    let now = await read()
    const buttons = Number.isNaN(wanted + now) ? null : await run(Steps.nullable(), 'stepsOf', ref)
    if (!buttons) return null
    for (let moves = 0; moves < MOST_MOVES && now !== wanted; moves++) {
      const button = now < wanted ? buttons.more : buttons.less
      await touch.click(button)
      await touch.settle()
      const next = await read()
      const times = Math.floor((wanted - next) / (next - now))
      const spot = times > 0 && times < MOST_IN_ROW ? await touch.findSpot(button) : null
      if (spot) await touch.clickInRow(spot, times)
      now = await read()
    }
    if (now !== wanted) throw new Error(`现在是 ${now}`)
    return value
  }

  async function slide(ref: string, value: string): Promise<string> {
    const wanted = Number.parseFloat(value)
    if (Number.isNaN(wanted)) throw new Error('这一项需要数字')
    await run(z.unknown(), 'showScale', ref)
    await move(ref, wanted)
    const level = await press(ref, wanted)
    if (level !== wanted) throw new Error(`现在是 ${level}`)
    return String(wanted)
  }

  return { slide, count }
}
