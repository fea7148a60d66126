import { setTimeout as sleep } from 'node:timers/promises'
import { z } from 'zod'
import { createDates } from './dates'
import { createFields, type Control, type RowPlace } from './fields'
import { createLists } from './lists'
import { partOf, readMoment, splitRange } from './moments'
import { choicesOf, findOption, isOption, levelsOf, plain } from './places'
import type { PageScripts } from './scripts'
import type { Sharpen } from './senses'
import { Spot, type Touch } from './touch'

const Ref = z.string().nullable()
const YES = /^(是|选中?|勾选|开启?|打开|同意|true|yes|on|1)$/i
const NO = /^(否|不|不是|关|关闭|取消|无|false|no|off|0|不勾选|未勾选|不同意)$/i
/** Fields that often answer with suggestions, one of which has to be taken. */
const SUGGESTS = /学校|院校|大学|专业|公司|单位|城市|地区|搜索|关键[字词]|search/i
const SUGGESTED_WITHIN = 1200
const ADDS = /(回车|enter)键?(即可|可|来|以|to)?\s*(添加|新增|生成|创建|确认|add|create)/i
const MOST_KEYS = 120
const MOST_CLICKS = 4

/** Fills in a control of whatever make with what a person would say to it. */
export function createFill(run: PageScripts, touch: Touch, sharpen: Sharpen) {
  const { settle } = touch
  const lists = createLists(run, touch, sharpen)
  const fields = createFields(run, touch)
  const { describe, shown, shownOnce, enter } = fields
  const dates = createDates(lists, fields, run, touch, sharpen)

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
  async function select(ref: string, { name, place }: Control, value: string): Promise<string> {
    const moment = readMoment(value)
    const [, unit = ''] = / ([年月日时分])$/.exec(name) ?? []
    const part = moment && partOf(moment, unit)
    if (part) return chooseNative(ref, part)
    const [first = value, ...rest] = levelsOf(value)
    const now = await chooseNative(ref, value, first)
    const isWhole = rest.length === 0 || plain(now).includes(plain(rest.at(-1)!))
    return isWhole ? now : fillNext(place, now, rest)
  }

  /** Takes the first of the texts that is offered; options may still be on their way. */
  async function chooseNative(ref: string, ...texts: string[]): Promise<string> {
    const start = performance.now()
    for (;;) {
      for (const text of texts) {
        const now = await run(z.string(), 'choose', ref, text).catch((error: Error) => error)
        if (typeof now === 'string') return now
        if (performance.now() - start > SUGGESTED_WITHIN && text === texts.at(-1)) throw now
      }
      await settle()
    }
  }

  /** What is left of a value belongs to the next list of the row, which is often drawn anew first. */
  async function fillNext(place: RowPlace, now: string, rest: string[]): Promise<string> {
    const start = performance.now()
    for (;;) {
      await settle()
      const isLate = performance.now() - start > SUGGESTED_WITHIN
      const next = await run(z.string().nullable(), 'listAfter', place)
      if (!next && isLate) throw new Error(`只选上了「${now}」，没有地方选择「${rest.join('/')}」`)
      if (!next) continue
      try {
        return `${now}/${await fill(next, rest.join('/'))}`
      } catch (error) {
        if (isLate) throw error
      }
    }
  }

  /** A switch that says 是 or 否 itself tells by that how it stands. */
  const saysOtherwise = (said: string, value: string) =>
    NO.test(value) ? YES.test(said) : NO.test(said)

  async function tick(ref: string, { isOn: wasOn, name }: Control, value: string) {
    const { name: said } = await describe(ref)
    if (YES.test(said) || NO.test(said)) {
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

  async function pressStar(ref: string) {
    await run(z.unknown(), 'noteLook', ref)
    const before = await describe(ref)
    await lists.open(ref, false)
    return tick(ref, before, '是')
  }

  /** By clicks, each of which tells how far the next one has to go, and the rest of the way by keys. */
  async function slide(ref: string, value: string) {
    const wanted = Number.parseFloat(value)
    if (Number.isNaN(wanted)) throw new Error('这一项需要数字')
    const now = () => run(z.number(), 'levelOf', ref)
    await lists.begin(ref)
    await run(z.unknown(), 'aim', ref)
    let last = { x: (await run(Spot, 'knobSpot', ref)).x, level: await now() }
    let spot = await run(Spot, 'onScale', ref, wanted)
    for (let clicks = 0; clicks < MOST_CLICKS && last.level !== wanted; clicks++) {
      await touch.clickAt(spot)
      await settle()
      const level = await now()
      const step = (spot.x - last.x) / (level - last.level)
      last = { x: spot.x, level }
      if (!Number.isFinite(step) || step === 0) break
      spot = { ...spot, x: spot.x + (wanted - level) * step }
    }
    let level = await now()
    for (let steps = 0, stays = 0; steps < MOST_KEYS && stays < 3 && level !== wanted; steps++) {
      await run(z.unknown(), 'focus', ref)
      await touch.press(level < wanted ? 'ArrowRight' : 'ArrowLeft')
      await sleep(20)
      const next = await now()
      stays = next === level ? stays + 1 : 0
      level = next
    }
    if (level !== wanted) throw new Error(`现在是 ${level}`)
    return String(wanted)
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
      if ((await run(z.string(), 'typedIn', ref)) !== '') throw new Error(`「${word}」没有加上`)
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
    if (control.takesTags || ADDS.test(`${control.example}${control.name}`)) {
      await lists.begin(ref)
      return addWords(ref, choicesOf(text))
    }
    // A list shows itself at a click, and takes nothing that is only typed.
    const isLine = control.kind === 'text' && control.type !== 'textarea'
    const offered = isLine ? await lists.touchField(ref) : []
    if (!isLine) await lists.begin(ref)
    const isList = control.isCombined || offered.some(isOption)
    const [first = text] = [choicesOf(text), levelsOf(text)].find(({ length }) => length > 1) ?? []
    const areSeveral = isList && choicesOf(text).length > 1
    if (areSeveral || findOption(offered, text) || findOption(offered, first)) {
      return chooseFrom(ref, control, text)
    }
    await enter(ref)
    await touch.type(text)
    const mayCome = isList || (isLine && SUGGESTS.test(`${control.name}${control.example}`))
    const fitting = await lists.suggested(text, mayCome ? SUGGESTED_WITHIN : 0)
    if (fitting.length > 1) {
      const lines = fitting.map(({ line }) => line).join('、')
      throw new Error(`符合「${text}」的不止一项，请写出完整的一项：${lines.slice(0, 400)}`)
    }
    const [option] = fitting
    if (option) await lists.click(option)
    else if (isList) {
      if ((await lists.news()).length === 0) await lists.open(ref)
      return chooseFrom(ref, control, text)
    }
    await lists.close(ref)
    const isDone = (now: string) => isLike(now, text) || (option !== undefined && now !== '')
    const now = await shownOnce(isDone, ref)
    if (isDone(now)) return now
    await enter(ref)
    if (control.kind === 'rich') await run(z.unknown(), 'write', ref, text)
    else await touch.typeKeys(text)
    await lists.close(ref)
    const again = await shown(ref)
    if (isLike(again, text)) return again
    throw new Error(`填入后显示为「${again}」`)
  }

  async function chooseFrom(ref: string, control: Control, value: string) {
    const { kind, isCombined, value: old, place } = control
    const field = kind === 'text' || isCombined ? ref : undefined
    const words = choicesOf(value)
    const rest = await lists.choose(ref, value, field).catch(async (error: unknown) => {
      // Nothing is offered where people write their own.
      if (words.length < 2 || (await lists.news()).some(isOption)) throw error
      await addWords(ref, words).catch(() => {
        throw error
      })
      return null
    })
    if (rest === null) return words.join('、')
    if (rest.length > 0) return fillNext(place, levelsOf(value)[0]!, rest)
    await lists.confirm()
    await lists.close(ref)
    const last = [choicesOf(value), levelsOf(value)].find((parts) => parts.length > 1)?.at(-1)
    const isThere = (now: string) =>
      [value, last ?? value].some((one) => plain(now).includes(plain(one)))
    const now = await shownOnce((text) => isThere(text) || (text !== '' && text !== old), ref)
    if (!isThere(now) && (now === '' || now === old)) throw new Error(`选择后显示为「${now}」`)
    return now
  }

  async function fill(ref: string, value: string): Promise<string> {
    const control = await describe(ref)
    const { kind, type } = control
    if (control.isSecret) throw new Error('登录或验证码请由用户填写')
    if (control.isOff) throw new Error('这一项现在不能填写')
    if (kind === 'file') throw new Error('文件用 upload 上传')
    if (kind === 'choice') return toggle(ref, control, value)
    if (kind === 'select') return select(ref, control, value)
    if (kind === 'native') return dates.setNative(ref, type, value)
    if (kind === 'slider') return slide(ref, value)
    if (kind === 'rich') return typeInto(ref, control, value)
    if (kind === 'segments') return dates.writeSegments(ref, value)
    const range = splitRange(value)?.map(readMoment)
    const [start, end] = range ?? []
    if (start && end && (control.isDate || kind === 'list')) {
      return dates.fillRange(ref, control, [start, end])
    }
    const moment = control.isDate ? readMoment(value) : undefined
    if (moment) return dates.fillMoment(ref, control, moment)
    if (kind === 'text') return typeInto(ref, control, value)
    const star = /^\d{1,2}$/.test(value) && (await run(Ref, 'starOf', ref, Number(value)))
    if (star) return pressStar(star)
    const isYesOrNo = YES.test(value) || NO.test(value)
    if (isYesOrNo) await run(z.unknown(), 'noteLook', ref)
    const opened = await lists.open(ref, !isYesOrNo)
    const field = await run(z.string().nullable(), 'inPlaceOf', ref)
    if (field) return writeInPlace(ref, field, value)
    const time = findOption(opened, value) ? undefined : readMoment(value)
    if (time && (await dates.isOpen())) return dates.finish(ref, control, time)
    // A switch or a box that is only drawn: the click was the answer already.
    if (isYesOrNo && !opened.some(isOption)) return tick(ref, control, value)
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
