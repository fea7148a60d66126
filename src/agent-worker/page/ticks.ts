import { z } from 'zod'
import type { Control, Fields } from './fields'
import type { Lists } from './lists'
import { plain } from './places'
import type { PageScripts } from './scripts'
import type { Touch } from './touch'

const Ref = z.string().nullable()
const YES = /^(是|选中?|勾选|开启?|打开|同意|true|yes|on|1)$/i
const NO = /^(否|不|不是|关|关闭|取消|无|false|no|off|0|不勾选|未勾选|不同意)$/i

const MOST_LOOKS = 6
const BETWEEN_LOOKS = 150

export const isYesOrNo = (value: string) => YES.test(value) || NO.test(value)

/** A switch that says 是 or 否 itself tells by that how it stands. */
const saysOtherwise = (said: string, value: string) =>
  NO.test(value) ? YES.test(said) : NO.test(said)

/** Boxes, circles, switches and stars: whatever is on or off. */
export function createTicks(lists: Lists, { describe }: Fields, run: PageScripts, touch: Touch) {
  const { settle } = touch

  /** Some take a moment to show it. */
  async function comesToBe(ref: string, wanted: boolean): Promise<boolean> {
    for (let looks = 0; looks < MOST_LOOKS; looks++) {
      if ((await describe(ref)).isOn === wanted) return true
      await settle(BETWEEN_LOOKS)
    }
    return false
  }

  /** Some boxes are only drawn as ticked, and their fields never know; the first press may undo that. */
  async function change(ref: string, wanted: boolean) {
    const isDrawnOn = () => run(z.boolean(), 'isDrawnOn', ref)
    for (let was = await isDrawnOn(), isMoving = true; isMoving;) {
      await touch.click(ref)
      await settle()
      if (await comesToBe(ref, wanted)) return
      const now = await isDrawnOn()
      if (now !== was && now === wanted) return
      isMoving = now !== was
      was = now
    }
    throw new Error('点击后没有变化')
  }

  async function toggle(ref: string, control: Control, value: string): Promise<string> {
    const { isOn, isRadio, name } = control
    const isNamed = isYesOrNo(value) || plain(name) === plain(value)
    // Of a group, the one that is called so.
    const other = isRadio && !isNamed && (await run(Ref, 'inGroup', ref, value))
    if (other && other !== ref) return toggle(other, await describe(other), '是')
    const wanted = isRadio || !NO.test(value.trim())
    if (isOn !== wanted) await change(ref, wanted)
    return wanted ? name : `${name}（未选）`
  }

  /** After a first click on something that is only drawn, and may have been the answer already. */
  async function tick(ref: string, { isOn: wasOn, name }: Control, value: string) {
    const { name: said } = await describe(ref)
    if (isYesOrNo(said)) {
      if (!saysOtherwise(said, value)) return said
      await touch.click(ref)
      await settle()
      const { name: now } = await describe(ref)
      if (saysOtherwise(now, value)) throw new Error(`点击后显示为「${now}」`)
      return now
    }
    await touch.rest()
    const { isOn } = await describe(ref)
    if (isOn === !NO.test(value)) return name
    await touch.click(ref)
    await touch.rest()
    if ((await describe(ref)).isOn === wasOn && wasOn === isOn) throw new Error('点击后没有变化')
    return name
  }

  /** The star of a row that stands for a number, if it is a row of stars. */
  async function pressStar(ref: string, value: string): Promise<string | null> {
    const star = /^\d{1,2}$/.test(value) && (await run(Ref, 'starOf', ref, Number(value)))
    if (!star) return null
    await run(z.unknown(), 'noteLook', star)
    const before = await describe(star)
    await lists.open(star, false)
    return tick(star, before, '是')
  }

  return { toggle, tick, pressStar }
}

export type Ticks = ReturnType<typeof createTicks>
