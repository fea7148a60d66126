import { z } from 'zod'
import { spokenChoice } from '@/web/model/applications/spoken-choice'
import type { Control, Fields } from './fields'
import type { Lists } from './lists'
import { choicesOf, findOption, noneCalled } from './places'
import type { PageScripts } from './scripts'
import type { Touch } from './touch'

const Ref = z.string().nullable()
const Refs = z.array(z.string()).nullable()
const Names = z.array(z.string())
const Others = z.array(z.object({ ref: z.string(), text: z.string() }))
const YES = /^(是|选中?|勾选|开启?|打开|同意|true|yes|on|1)$/i
const NO = /^(否|不|不是|关|关闭|取消|无|false|no|off|0|不勾选|未勾选|不同意)$/i

type Write = (ref: string, value: string) => Promise<unknown>

const MOST_LOOKS = 6
const BETWEEN_LOOKS = 150

/** What people say of a switch that is called 我有… or 接受…. */
const plainAnswer = (value: string) => spokenChoice(['是', '否'], value)

/** "4", "4星" */
const starIn = (value: string) => /^(\d{1,2})\s*(?:颗?星|分|级)?$/.exec(value)?.[1]

export const isYesOrNo = (value: string) => YES.test(value) || NO.test(value)

/** A switch that says 是 or 否 itself tells by that how it stands. */
const saysOtherwise = (said: string, value: string) =>
  NO.test(value) ? YES.test(said) : NO.test(said)

/** Boxes, circles, switches and stars: whatever is on or off. */
export function createTicks(
  lists: Lists,
  { describe }: Fields,
  run: PageScripts,
  touch: Touch,
  write: Write,
) {
  const { settle } = touch

  /** What asks its site first takes a moment to show it. */
  async function comesToBe(ref: string, wanted: boolean): Promise<boolean> {
    for (let looks = 0; looks < MOST_LOOKS; looks++) {
      if ((await describe(ref)).isOn === wanted) return true
      await settle(BETWEEN_LOOKS)
    }
    return false
  }

  /** A site's own drawing may be ticked while its field never knows; the first press may undo that. */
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

  /** Of a group, those that are called so. */
  async function findOthers(ref: string, { isRadio }: Control, value: string): Promise<string[]> {
    const called = await run(Refs, 'calledSo', ref, choicesOf(value))
    if (called) return called
    const placed = isRadio && (await run(Ref, 'atPlace', ref, starIn(value) ?? value))
    if (placed) return [placed]
    // 没有 is the 否 of two circles.
    const answer = isRadio && plainAnswer(value)
    return (answer && (await run(Refs, 'calledSo', ref, [answer]))) || []
  }

  /** Several names are the whole answer to a question: what was chosen there before, and isn't among them, goes. */
  async function dropOthers(ref: string, names: string[]) {
    const others = names.length > 1 ? await run(Others, 'othersOn', ref, names) : []
    for (const { ref: other, text } of others) {
      await touch.click(other)
      await settle()
      if (!(await comesToBe(other, false))) throw new Error(`「${text}」还选着，点击后没有取消`)
    }
  }

  async function toggleNamed(ref: string, control: Control, value: string): Promise<string> {
    const others = await findOthers(ref, control, value)
    if (others.length > 1) await dropOthers(ref, choicesOf(value))
    const names = []
    for (const one of others) names.push(await toggle(one, await describe(one), '是'))
    if (others.length > 0) return names.join('、')
    const answer = control.isRadio ? undefined : plainAnswer(value)
    if (answer) return toggle(ref, control, answer)
    const own = await writeOther(ref, value)
    if (own !== null) return own
    const offered = control.isRadio ? await run(Names, 'namesBeside', ref) : []
    if (offered.length > 1) throw noneCalled(value, offered.join('、'))
    throw new Error(`没有「${value}」这个选项；要勾选这一项，请写 是`)
  }

  async function toggle(ref: string, control: Control, value: string): Promise<string> {
    const { isOn, isRadio, name } = control
    if (!isYesOrNo(value)) return toggleNamed(ref, control, value)
    const wanted = !NO.test(value.trim())
    if (isRadio && !wanted && !NO.test(name)) {
      // A circle isn't given up: its no is another one's yes.
      const [other = ref] = (await run(Refs, 'calledSo', ref, [value])) ?? []
      if (other !== ref) return toggle(other, await describe(other), '是')
      if (isOn) throw new Error('单选项不能取消，请直接选择另一项')
      return `${name}：否`
    }
    const isTicked = wanted || isRadio
    if (isOn !== isTicked) await change(ref, isTicked)
    return isTicked ? name : `${name}：否`
  }

  /** After a first click on something that is only drawn, and may have been the answer already. */
  async function tick(ref: string, before: Control, value: string) {
    const { name: said } = await describe(ref)
    if (!isYesOrNo(said)) return mark(ref, before, value)
    if (!saysOtherwise(said, value)) return said
    await touch.click(ref)
    await settle()
    const { name: now } = await describe(ref)
    if (saysOtherwise(now, value)) throw new Error(`点击后显示为「${now}」`)
    return now
  }

  /** The same for what looks otherwise once it is on. */
  async function mark(ref: string, { isOn: wasOn, name }: Control, value: string) {
    await touch.rest()
    const { isOn } = await describe(ref)
    if (isOn === !NO.test(value) || (await run(z.boolean(), 'isLastStar', ref))) return name
    await touch.click(ref)
    await touch.rest()
    if ((await describe(ref)).isOn === wasOn && wasOn === isOn) throw new Error('点击后没有变化')
    return name
  }

  /** Answers what it is called then; null where the press has opened a list instead. */
  async function press(ref: string, value: string): Promise<string | null> {
    await run(z.unknown(), 'noteLook', ref)
    const before = await describe(ref)
    const opened = await lists.open(ref, false)
    // A list offers once more what it shows.
    if (findOption(opened, before.name) ?? findOption(opened, value)) return null
    return mark(ref, before, '是')
  }

  /** The star of a row that stands for a number, if it is a row of stars. */
  async function pressStar(ref: string, value: string): Promise<string | null> {
    const number = starIn(value)
    const star = number && (await run(Ref, 'starOf', ref, Number(number)))
    return star ? press(star, number) : null
  }

  /** A yes to the choice 否 means that one, a no to the choice 是 the other; switches have no other. */
  async function findYesOrNo(ref: string, { name }: Control, value: string) {
    const both = isYesOrNo(name) && (await run(Refs, 'calledSo', ref, ['是', '否']))
    if (!both) return null
    return NO.test(value) && !NO.test(name) ? both.slice(1) : [ref]
  }

  /** Choices that stand side by side are pressed by their own names, whichever of them is known. */
  async function pressNamed(ref: string, control: Control, value: string): Promise<string | null> {
    const refs = isYesOrNo(value)
      ? await findYesOrNo(ref, control, value)
      : await run(Refs, 'calledSo', ref, choicesOf(value))
    if (refs && refs.length > 1) await dropOthers(ref, choicesOf(value))
    const names = []
    for (const one of refs ?? []) {
      const { isOn, name } = await describe(one)
      names.push(name)
      if (isOn || (await press(one, value)) !== null) continue
      await lists.close(one)
      return null
    }
    return refs && names.join('、')
  }

  async function choose(ref: string): Promise<string> {
    const control = await describe(ref)
    if (control.kind === 'choice') return toggle(ref, control, '是')
    if (!control.isOn) await press(ref, control.name)
    return control.name
  }

  /** What no choice is called belongs beside 其他, where there is room for words of one's own. */
  async function writeOther(ref: string, value: string): Promise<string | null> {
    const other = isYesOrNo(value) ? null : await run(Ref, 'otherBeside', ref)
    if (!other) return null
    const known: string[] = []
    const own: string[] = []
    for (const name of choicesOf(value)) {
      const [one] = (await run(Refs, 'calledSo', ref, [name])) ?? []
      if (one) known.push(one)
      else own.push(name)
    }
    const names = []
    for (const one of known) names.push(await choose(one))
    const said = await choose(other)
    const field = await run(Ref, 'ownFieldOf', other)
    if (!field) throw new Error(`没有「${own.join('、')}」这个选项，「${said}」旁也没有填写的地方`)
    await write(field, own.join('、'))
    return [...names, `${said}：${own.join('、')}`].join('、')
  }

  return {
    toggle,
    tick,
    pressStar,
    pressNamed,
    writeOther,
    /** A single name may be one of several answers, which were given one by one: the others stay, and are told. */
    async leftOn(ref: string, value: string): Promise<string> {
      const names = choicesOf(value)
      const isOne = names.length === 1 && !isYesOrNo(value)
      const others = isOne ? await run(Others, 'othersOn', ref, names).catch(() => []) : []
      return others.map(({ text }) => text).join('、')
    },
  }
}

export type Ticks = ReturnType<typeof createTicks>
