import { z } from 'zod'
import type { PageScripts } from './scripts'
import type { Touch } from './touch'
import { countIn } from './writing'

const Steps = z.object({ less: z.string(), more: z.string() })
const Ends = z.object({ from: z.number(), to: z.number() })
const Goal = z.object({ x: z.number(), unit: z.number() })
/** How a scale stands: its number is unknown where the page doesn't tell it. */
const Stand = z.object({
  x: z.number(),
  y: z.number(),
  level: z.number().nullable(),
  isThere: z.boolean(),
})
const TELLS_WITHIN = 400
/** Between where a knob was put and where it stands. */
const MOST_SLACK = 3
/** Further than a knob may be from where it was called to. */
const FAR = 30
const MOST_MOVES = 5
const MOST_ROUNDS = 6
const MOST_IN_ROW = 200
/** "8-12", "8K 至 12K" */
const FROM_TO = /^(\D*\d[\d,.]*[^\d\s~至到–—-]*)\s*[~至到–—-]+\s*(\D*\d.*)$/

type Knobs = [low: string, high: string]

/** Sets a scale as a hand does: by its track, by its knob, and the rest of the way by keys. */
export function createScales(run: PageScripts, touch: Touch) {
  /** Component libraries tell the number of a scale only to who points at its knob. */
  async function standOf(ref: string, wanted: string) {
    const stand = await run(Stand, 'standOf', ref, wanted)
    if (stand.level !== null || stand.isThere) return stand
    // The last press may have left the pointer there.
    await touch.pointAt({ x: 1, y: 1 })
    await touch.pointAt(stand)
    await touch.settle()
    const shown = await run(Stand, 'standOf', ref, wanted)
    if (shown.level !== null || shown.isThere) return shown
    await touch.settle(TELLS_WITHIN)
    return run(Stand, 'standOf', ref, wanted)
  }

  /** Each move tells how far the next one has to go; a press on the track calls the nearest knob. */
  async function move(ref: string, wanted: string, isAlone: boolean) {
    let stand = await standOf(ref, wanted)
    let { x, unit } = await run(Goal, 'onScale', ref, wanted)
    let last = stand.x
    let isPressed = isAlone
    // The mouse may be taken for a press on the track, which calls the nearer one of two knobs.
    let hand: 'finger' | 'mouse' = isAlone ? 'mouse' : 'finger'
    for (let moves = 0; moves < MOST_MOVES && !stand.isThere; moves++) {
      const spot = { x, y: stand.y }
      if (isPressed) await touch.clickAt(spot)
      else {
        await run(z.unknown(), 'deselect')
        await touch.pull(stand, spot, hand)
      }
      await touch.settle()
      const now = await standOf(ref, wanted)
      const isMoved = Math.abs(now.x - stand.x) > 1 || now.level !== stand.level
      if (!isMoved && !isPressed && hand === 'mouse') return
      if (!isMoved && !isPressed) hand = 'mouse'
      if (!isMoved) isPressed = false
      if (!isMoved) continue
      if (now.level === null) return
      // It goes no further than its line.
      if (Math.abs(now.x - x) > MOST_SLACK) x = now.x
      if (stand.level !== null && now.level !== stand.level) {
        unit = (x - last) / (now.level - stand.level)
      }
      last = x
      stand = now
      x += (parseFloat(wanted) - now.level) * unit
      if (!Number.isFinite(x)) return
    }
  }

  async function press(ref: string, wanted: string) {
    let { level, isThere } = await standOf(ref, wanted)
    const goal = parseFloat(wanted)
    for (let rounds = 0; rounds < MOST_ROUNDS && level !== null && !isThere; rounds++) {
      const key = level < goal ? 'ArrowRight' : 'ArrowLeft'
      await run(z.unknown(), 'focus', ref)
      await touch.press(key)
      await touch.settle()
      const next = (await standOf(ref, wanted)).level ?? level
      const times = Math.floor((goal - next) / (next - level))
      if (next === level) break
      if (times > 0 && times < MOST_IN_ROW) {
        for (let presses = 0; presses < times; presses++) await touch.press(key)
        await touch.settle()
      }
      ;({ level, isThere } = await standOf(ref, wanted))
    }
    if (isThere) return
    throw new Error(
      level === null ? '网页没有显示现在的数值，请由用户拖动' : `设不成 ${wanted}，现在是 ${level}`,
    )
  }

  /** A number that only shows beside its scale tells at both ends how far they lie apart. */
  async function moveByEnds(ref: string, wanted: string) {
    const { level, isThere, y } = await standOf(ref, wanted)
    const ends = level === null || isThere ? null : await run(Ends.nullable(), 'endsOf', ref)
    if (!ends) return
    const { from, to } = ends
    const levelAt = async (x: number) => {
      await touch.clickAt({ x, y })
      await touch.settle()
      const now = await standOf(ref, wanted)
      // Some listen at their knob alone.
      if (Math.abs(now.x - x) > FAR) await touch.pull(now, { x, y }, 'mouse')
      await touch.settle()
      return (await standOf(ref, wanted)).level
    }
    const [most, least] = [await levelAt(to), await levelAt(from)]
    if (most === null || least === null || most === least) return
    await levelAt(from + ((parseFloat(wanted) - least) / (most - least)) * (to - from))
  }

  /** Phones' numbers can't be typed, and have buttons for less and for more; answers null where there are none. */
  async function count(ref: string, value: string): Promise<string | null> {
    const wanted = countIn(value)
    const read = async () =>
      Number.parseFloat(/\d.*/.exec(await run(z.string(), 'countOf', ref))?.[0] ?? '')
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
    return String(now)
  }

  async function set(ref: string, wanted: string, isAlone: boolean) {
    if (await run(z.boolean(), 'setRange', ref, wanted)) return
    await run(z.unknown(), 'noteScale', ref)
    await move(ref, wanted, isAlone)
    if (isAlone) await moveByEnds(ref, wanted)
    await press(ref, wanted)
  }

  /** How a knob stands that nobody holds. */
  async function levelOf(ref: string) {
    await run(z.unknown(), 'noteScale', ref)
    return (await run(Stand, 'standOf', ref, '')).level
  }

  /** None may have to pass the other, and some take the other along: both are looked at in the end. */
  async function setBoth([low, high]: Knobs, from: string, to: string) {
    const steps = [
      [high, to],
      [low, from],
    ] as const
    const isBelow = parseFloat(to) < ((await levelOf(low)) ?? 0)
    for (const [knob, wanted] of [...(isBelow ? steps.toReversed() : steps), ...steps]) {
      const level = await levelOf(knob)
      if (level !== parseFloat(wanted)) await set(knob, wanted, false)
    }
    const levels = [await levelOf(low), await levelOf(high)]
    const isOff = levels.some((one, at) => one !== null && one !== parseFloat([from, to][at]!))
    if (isOff) throw new Error(`设不成 ${from}-${to}，现在是 ${levels.join('-')}`)
  }

  async function setOne(ref: string, wanted: string, knobs: Knobs) {
    const [low, high] = knobs
    const level = await levelOf(ref === low ? high : low)
    if (level === null) await set(ref, wanted, false)
    else if (ref === low) await setBoth(knobs, wanted, String(level))
    else await setBoth(knobs, String(level), wanted)
  }

  async function slide(ref: string, text: string): Promise<string> {
    const value = text.trim().replace(/^−/, '-')
    await run(z.unknown(), 'showScale', ref)
    const [low = ref, high] = await run(z.array(z.string()), 'knobsOf', ref)
    const [, from, to] = FROM_TO.exec(value) ?? []
    if (from && to && !high) throw new Error('这一项只有一个数值')
    if (!high) await set(ref, value, true)
    else if (from && to) await setBoth([low, high], from, to)
    else await setOne(ref, value, [low, high])
    // The number over a knob goes with the pointer, and may lie over the next field until then.
    await touch.pointAt({ x: 1, y: 1 })
    return value
  }

  return { slide, count }
}
