import { setTimeout as sleep } from 'node:timers/promises'
import { z } from 'zod'
import { createDays } from './days'
import { createLists } from './lists'
import {
  nativeValue,
  partOf,
  readMoment,
  splitRange,
  tellsSame,
  typedAs,
  type Moment,
} from './moments'
import { choicesOf, findOption, levelsOf, plain } from './places'
import type { PageScripts } from './scripts'
import type { Sharpen } from './senses'
import { Spot, type Touch } from './touch'

const Control = z.object({
  kind: z.enum(['file', 'choice', 'select', 'native', 'rich', 'slider', 'list', 'text']),
  type: z.string(),
  name: z.string(),
  value: z.string(),
  isOn: z.boolean(),
  isRadio: z.boolean(),
  isSecret: z.boolean(),
  isOff: z.boolean(),
  /** A list that also takes typed words. */
  isCombined: z.boolean(),
  isDate: z.boolean(),
  /** What the field shows while it is empty. */
  example: z.string(),
  /** The field for the end, when this one is for the start of a time. */
  partner: z.string().optional(),
})
export type Control = z.infer<typeof Control>

const YES = /^(是|选中?|勾选|开启?|打开|同意|true|yes|on|1)$/i
const NO = /^(否|不|不是|关|关闭|取消|无|false|no|off|0|不勾选|未勾选|不同意)$/i
/** Fields that often answer with suggestions, one of which has to be taken. */
const SUGGESTS = /学校|院校|大学|专业|公司|单位|城市|地区|搜索|关键[字词]|search/i
const SUGGESTED_WITHIN = 1200
const ADDS = /(回车|enter)键?(即可|可|来|以|to)?\s*(添加|新增|生成|创建|确认|add|create)/i
const MOST_KEYS = 120

/** Fills in a control of whatever make with what a person would say to it. */
export function createFill(run: PageScripts, touch: Touch, sharpen: Sharpen) {
  const { settle } = touch
  const lists = createLists(run, touch, sharpen)
  const days = createDays(lists, run, sharpen)
  const describe = (ref: string) => run(Control, 'control', ref)
  const shown = (ref: string) => run(z.string(), 'shownFor', ref)

  async function toggle(ref: string, { isOn, isRadio, name }: Control, value: string) {
    const wanted = isRadio || !NO.test(value.trim())
    if (isOn !== wanted) {
      await touch.click(ref)
      await settle()
      if ((await describe(ref)).isOn !== wanted) throw new Error('点击后没有变化')
    }
    return wanted ? name : `${name}（未选）`
  }

  /** Lists that depend on another get their options from the site. */
  async function select(ref: string, { name }: Control, value: string): Promise<string> {
    const moment = readMoment(value)
    const [, unit = ''] = / ([年月日时分])$/.exec(name) ?? []
    const part = moment && partOf(moment, unit)
    const start = performance.now()
    for (;;) {
      try {
        return await run(z.string(), 'choose', ref, part ?? value)
      } catch (error) {
        if (performance.now() - start > SUGGESTED_WITHIN) throw error
        await settle()
      }
    }
  }

  async function tick(ref: string, { isOn: wasOn, name }: Control, value: string) {
    await touch.rest()
    const { isOn } = await describe(ref)
    if (isOn === !NO.test(value)) return name
    await touch.click(ref)
    await touch.rest()
    if ((await describe(ref)).isOn === wasOn && wasOn === isOn) throw new Error('点击后没有变化')
    return name
  }

  async function setNative(ref: string, type: string, value: string) {
    const moment = readMoment(value)
    const wanted = moment ? nativeValue(type, moment) : value
    const now = await run(z.string(), 'setNative', ref, wanted)
    if (now !== wanted) throw new Error(`填入后显示为「${now}」`)
    return now
  }

  /** Close to the value by a click, and the rest of the way by keys. */
  async function slide(ref: string, value: string) {
    const wanted = Number.parseFloat(value)
    if (Number.isNaN(wanted)) throw new Error('这一项需要数字')
    const now = async () => Number.parseFloat(await shown(ref)) || 0
    await lists.begin(ref)
    await run(z.unknown(), 'aim', ref)
    await touch.clickAt(await run(Spot, 'onScale', ref, wanted))
    await settle()
    for (let steps = 0; steps < MOST_KEYS && (await now()) !== wanted; steps++) {
      await run(z.unknown(), 'focus', ref)
      await touch.press((await now()) < wanted ? 'ArrowRight' : 'ArrowLeft')
      await sleep(20)
    }
    if ((await now()) !== wanted) throw new Error(`现在是 ${await now()}`)
    return String(wanted)
  }

  async function enter(ref: string) {
    if (await run(z.boolean(), 'enter', ref)) return
    await touch.click(ref)
    await settle()
    if (!(await run(z.boolean(), 'enter', ref))) throw new Error('字段无法聚焦')
  }

  const isLike = (now: string, text: string) =>
    plain(now) === plain(text) ||
    now.replace(/[^\p{L}\p{N}]/gu, '') === text.replace(/[^\p{L}\p{N}]/gu, '')

  /** Fields that keep each word as soon as Enter is pressed, and are empty again then. */
  async function addWords(ref: string, words: string[]) {
    for (const word of words) {
      await enter(ref)
      await touch.type(word)
      await touch.enter()
      await settle()
      if (plain(await shown(ref)) === plain(word)) throw new Error(`「${word}」没有加上`)
    }
    return words.join('、')
  }

  /** Some texts turn into a field at a click, and back when that is kept or left. */
  async function writeInPlace(ref: string, field: string, text: string) {
    if ((await describe(field)).isSecret) throw new Error('登录或验证码请由用户填写')
    await enter(field)
    await touch.type(text)
    await settle()
    await lists.confirm()
    await run(z.unknown(), 'leave')
    await settle()
    const now = await shown(ref)
    if (!plain(now).includes(plain(text))) throw new Error(`填入后显示为「${now}」`)
    return now
  }

  async function typeInto(ref: string, control: Control, text: string) {
    await lists.begin(ref)
    if (ADDS.test(`${control.example}${control.name}`)) return addWords(ref, choicesOf(text))
    const [first = text] = [choicesOf(text), levelsOf(text)].find(({ length }) => length > 1) ?? []
    if (first !== text && control.type !== 'textarea') {
      // Only a list takes several choices, or one in levels; it shows itself at a click.
      await touch.click(ref)
      await settle()
      if (findOption(await lists.news(), first)) return chooseFrom(ref, control, text)
    }
    await enter(ref)
    await touch.type(text)
    await settle(SUGGESTS.test(`${control.name}${control.example}`) ? SUGGESTED_WITHIN : 0)
    const option = findOption(await lists.news(), text)
    if (option && plain(option.text).includes(plain(text))) await lists.click(option)
    else if (control.isCombined) {
      if ((await lists.news()).length === 0) await lists.open(ref)
      return chooseFrom(ref, control, text)
    }
    await lists.close(ref)
    const now = await shown(ref)
    if (isLike(now, text) || (option && now !== '')) return now
    await enter(ref)
    if (control.kind === 'rich') await run(z.unknown(), 'write', ref, text)
    else await touch.typeKeys(text)
    await lists.close(ref)
    const again = await shown(ref)
    if (isLike(again, text)) return again
    throw new Error(`填入后显示为「${again}」`)
  }

  async function chooseFrom(ref: string, { kind, isCombined, value: old }: Control, value: string) {
    const field = kind === 'text' || isCombined ? ref : undefined
    await lists.choose(ref, value, field)
    await lists.confirm()
    await lists.close(ref)
    const now = await shown(ref)
    const last = [choicesOf(value), levelsOf(value)].find((parts) => parts.length > 1)?.at(-1)
    const isThere = [value, last ?? value].some((one) => plain(now).includes(plain(one)))
    if (!isThere && (now === '' || now === old)) throw new Error(`选择后显示为「${now}」`)
    return now
  }

  /** What is typed turns the calendar there at once; some fields take it only while they are open. */
  async function typeMoment(ref: string, control: Control, moment: Moment) {
    // A calendar may have taken the place of the whole page.
    const now = await describe(ref).catch(() => undefined)
    const takesText = now?.kind === 'text'
    if (!takesText || !(await run(z.boolean(), 'enter', ref))) return
    await touch.type(typedAs(moment, control.example || control.value))
    await settle()
  }

  async function fillMoment(ref: string, control: Control, moment: Moment) {
    await lists.open(ref)
    await typeMoment(ref, control, moment)
    return finishMoment(ref, control, moment)
  }

  async function finishMoment(ref: string, control: Control, moment: Moment) {
    if ((await lists.news()).length > 0 && (await days.pick(moment))) await lists.confirm()
    await lists.close(ref)
    const now = await shown(ref)
    if (tellsSame(now, moment)) return now
    if (control.kind === 'text') {
      await enter(ref)
      await touch.typeKeys(typedAs(moment, control.example))
      await lists.close(ref)
      const typed = await shown(ref)
      if (tellsSame(typed, moment)) return typed
    }
    throw new Error(`选择日期后显示为「${now}」`)
  }

  /** Both ends of a time that share one calendar, or have one each. */
  async function fillRange(
    ref: string,
    partner: string | undefined,
    [start, end]: [Moment, Moment],
  ) {
    await lists.open(ref)
    if (!(await days.pick(start))) throw new Error('没有找到可以选择日期的日历')
    if (partner && !(await days.isOpen())) {
      await lists.confirm()
      await lists.open(partner)
    }
    if (!(await days.pick(end))) throw new Error('结束日期没有选上')
    await lists.confirm()
    await lists.close(ref)
    const now = [await shown(ref), partner ? await shown(partner) : ''].join(' ')
    if (tellsSame(now, start) && tellsSame(now, end)) return now
    throw new Error(`选择日期后显示为「${now}」`)
  }

  async function fill(ref: string, value: string): Promise<string> {
    const control = await describe(ref)
    const { kind, type, partner } = control
    if (control.isSecret) throw new Error('登录或验证码请由用户填写')
    if (control.isOff) throw new Error('这一项现在不能填写')
    if (kind === 'file') throw new Error('文件用 upload 上传')
    if (kind === 'choice') return toggle(ref, control, value)
    if (kind === 'select') return select(ref, control, value)
    if (kind === 'native') return setNative(ref, type, value)
    if (kind === 'slider') return slide(ref, value)
    if (kind === 'rich') return typeInto(ref, control, value)
    const range = splitRange(value)?.map(readMoment)
    const [start, end] = range ?? []
    if (start && end && (control.isDate || kind === 'list')) {
      return fillRange(ref, partner, [start, end])
    }
    const moment = control.isDate ? readMoment(value) : undefined
    if (moment) return fillMoment(ref, control, moment)
    if (kind === 'text') return typeInto(ref, control, value)
    const isYesOrNo = YES.test(value) || NO.test(value)
    if (isYesOrNo) await run(z.unknown(), 'noteLook', ref)
    const opened = await lists.open(ref, !isYesOrNo)
    const field = await run(z.string().nullable(), 'inPlaceOf', ref)
    if (field) return writeInPlace(ref, field, value)
    const time = findOption(opened, value) ? undefined : readMoment(value)
    if (time && (await days.isOpen())) return finishMoment(ref, control, time)
    // A switch or a box that is only drawn: the click was the answer already.
    if (opened.length === 0 && isYesOrNo) return tick(ref, control, value)
    return chooseFrom(ref, control, value)
  }

  return {
    describe,
    /** Answers what the control shows now; what a failure leaves open is closed. */
    async fill(ref: string, value: string): Promise<string> {
      try {
        return await fill(ref, value)
      } catch (error) {
        await lists.abandon().catch(() => {})
        throw error
      }
    },
  }
}

export type Fill = ReturnType<typeof createFill>
