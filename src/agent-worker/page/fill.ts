import { z } from 'zod'
import { SECRET_IS_USERS } from '@/platform/page-controls/users-part.js'
import { createDates } from './dates'
import { createFields, type Control } from './fields'
import { createLists } from './lists'
import { readMoment, rewrite, saysOnlyTime, splitRange } from './moments'
import { createPicking } from './picking'
import { isOption, plain } from './places'
import { createPressed } from './pressed'
import { createScales } from './scales'
import type { PageScripts } from './scripts'
import { createSelects } from './selects'
import type { Sharpen } from './senses'
import type { Stir } from './stir'
import { createTicks } from './ticks'
import type { Touch } from './touch'
import { createTransfers } from './transfers'
import { createTyping } from './typing'
import { createWords } from './words'
import { amountsOn, partsOfAnswer } from './writing'

const Other = z.object({ text: z.string(), field: z.string() }).nullable()
const Groups = z.array(z.object({ ref: z.string(), text: z.string() }))
const GONE_WITHIN = 400

export interface Filled {
  /** What the control shows now. */
  now: string
  /** What was pressed, when choices stand side by side. */
  pressed: string
  /** What the page has offered for the text that was kept instead. */
  passed: string
  /** Of the same question, what was chosen before and still is. */
  stays: string
}

/** Fills in a control of whatever make with what a person would say to it. */
export function createFill(run: PageScripts, touch: Touch, sharpen: Sharpen, stir: Stir) {
  const { settle } = touch
  const lists = createLists(run, touch, sharpen)
  const fields = createFields(run, touch)
  const { describe, describeOnceFree, shown } = fields
  const dates = createDates(lists, fields, run, touch, sharpen)
  const ticks = createTicks(lists, fields, run, touch, fill)
  const { slide, count } = createScales(run, touch)
  const transfer = createTransfers(run, touch)
  const words = createWords(lists, fields, run, touch, stir)
  const picking = createPicking(lists, fields, words, run, touch, fill)
  const typing = createTyping(lists, fields, words, run, touch, stir, picking)
  const { typeInto } = typing
  const select = createSelects(run, touch, describe, picking.fillNext, dates.tickBeside)
  const ways = { dates, ticks, typing, words, picking, count }
  const { press, pressNamed, pickBeside } = createPressed(lists, fields, run, touch, ways)
  /** Of a group another one than was named may have been pressed. */
  let pressed = ''

  /** What the list doesn't have may be written once its 其他 is chosen. */
  async function selectOr(ref: string, control: Control, value: string): Promise<string> {
    const other = await run(Other, 'otherIn', ref)
    try {
      return await select(ref, control, value)
    } catch (error) {
      if (!other) throw error
      await select(ref, control, other.text)
      await settle()
      return `${other.text}：${await fill(other.field, value)}`
    }
  }

  /** A phone number may have a field for each of its groups. */
  async function fillGroups(ref: string, { room }: Control, value: string): Promise<string | null> {
    const digits = value.replaceAll(/[\s-]/g, '')
    if (room === null || digits.length <= room) return null
    const parts = await run(Groups, 'partsFor', ref, digits)
    for (const { ref: one, text } of parts) await typeInto(one, await describe(one), text)
    return parts.length > 0 ? value : null
  }

  /** One answer may have several blanks: the least and the most, or the numbers of a sentence. */
  async function fillBlanks(ref: string, value: string): Promise<string | null> {
    const parts = partsOfAnswer(value)
    if (parts.length < 2) return null
    const refs = await run(z.array(z.string()), 'blanksFrom', ref, value)
    if (refs.length !== parts.length) return null
    const now = []
    for (const [at, one] of refs.entries()) {
      now.push(await typeInto(one, await describe(one), parts[at]!))
    }
    return now.join(' ')
  }

  /** Times have fields and calendars of their own; null where the value is none, or the field takes words. */
  async function fillTime(ref: string, control: Control, value: string): Promise<string | null> {
    const { kind, isDate } = control
    const isTime = kind !== 'text' || saysOnlyTime(value)
    const range = isTime ? splitRange(value) : undefined
    const times = (range ?? (isTime ? [value] : [])).flatMap((text) => readMoment(text) ?? [])
    if (kind === 'segments') return dates.fillSegments(ref, control, times)
    const isLine = kind === 'text' && !isDate
    const blanks = isLine
      ? ((await fillGroups(ref, control, value)) ?? (await fillBlanks(ref, value)))
      : null
    if (blanks !== null) return blanks
    const [start, end] = times
    const listed = kind === 'list' && start ? await dates.fillLists(ref, range ?? [value]) : null
    if (listed !== null) return listed
    const isSpan = start && (end || range) && (isDate || kind === 'list')
    if (isSpan) {
      const filled = end
        ? await dates.fillRange(ref, control, [start, end], value)
        : await dates.fillSince(ref, control, start, range![1])
      return filled ?? typeInto(ref, control, rewrite(value, control.example))
    }
    const moment = isDate && isTime ? readMoment(value) : undefined
    if (moment && control.parts.length > 0) return dates.fillParts(control.parts, moment)
    return moment ? dates.fillMoment(ref, control, moment) : null
  }

  async function empty(ref: string, { kind }: Control): Promise<string> {
    if (kind === 'select') return run(z.string(), 'choose', ref, [''])
    if (kind === 'native') return run(z.string(), 'setNative', ref, '')
    await run(z.unknown(), 'clear', ref)
    await run(z.unknown(), 'leave')
    await settle()
    const left = await shown(ref)
    if (left) throw new Error(`清空后显示为「${left}」`)
    return ''
  }

  async function fill(ref: string, value: string): Promise<string> {
    const ends = saysOnlyTime(value) ? splitRange(value) : undefined
    const hasEnded = saysOnlyTime(value) && readMoment(ends?.[1] ?? value)?.year !== undefined
    if (hasEnded) await dates.untickEndless(ref, ends !== undefined)
    const control = await describeOnceFree(ref)
    const { kind } = control
    if (control.isSecret) throw new Error(SECRET_IS_USERS)
    const picked = control.isOff ? await pickBeside(ref, control, value) : null
    if (picked !== null) return picked
    if (control.isOff) throw new Error('这一项现在不能填写')
    if (kind === 'file') throw new Error('文件用 upload 上传')
    if (value === '' && kind !== 'choice') return empty(ref, control)
    if (kind === 'choice') return (pressed = await ticks.toggle(ref, control, value))
    if (kind === 'select') return selectOr(ref, control, value)
    if (kind === 'native') return dates.fillNative(ref, control, value)
    if (kind === 'slider') return slide(ref, amountsOn(value, control.beside))
    if (kind === 'transfer') return transfer(ref, value)
    if (kind === 'rich') return typeInto(ref, control, value)
    const word = control.isDate && !/\d/.test(value) ? await dates.tickBeside(ref, value) : null
    const told = word ?? (await fillTime(ref, control, value))
    if (told !== null) return told
    if (kind === 'text') return typeInto(ref, control, rewrite(value, control.example))
    const named = await pressNamed(ref, control, value)
    return named === null ? press(ref, control, value) : (pressed = named)
  }

  /** What a list has to choose from, without a choice being made. */
  async function optionsOf(ref: string): Promise<string[]> {
    const { kind, caption, isOff, isCombined } = await describe(ref)
    const pills = await run(z.array(z.string()), 'pillsBeside', ref)
    if (pills.length > 1) return pills
    if (/select|transfer/.test(kind)) return run(z.array(z.string()), 'optionsOf', ref)
    // What asks for a time may offer words for it: 一个月内.
    if (isOff || !(kind === 'list' || isCombined)) return []
    await lists.open(ref)
    const texts = (await dates.isOpen()) ? [] : await lists.offered()
    await lists.close(ref)
    const isLeft = async () => (await lists.news()).some(isOption)
    // What glides away would be opened again by the next press.
    if (await isLeft()) await settle(GONE_WITHIN)
    // Without a listener for the page it goes only the way it came.
    if (await isLeft()) await touch.tryClick(ref)
    // A sheet is headed by what it asks, often drawn like one of its answers.
    return texts.filter((text) => plain(text) !== plain(caption))
  }

  /** What a list holds, which a try to change it may lose. */
  async function heldBy(ref: string): Promise<string | null> {
    const { kind, isCombined } = await describe(ref)
    return kind === 'list' || isCombined ? shown(ref) : null
  }

  /** Answers what is left there of a try that has failed. */
  async function putBack(ref: string, held: string, value: string): Promise<string> {
    const isLeft = async () => (await shown(ref)) !== held
    if (!(await isLeft())) return ''
    if (held) await fill(ref, held).catch(() => lists.abandon())
    else if (plain(await shown(ref)) === plain(value)) await run(z.unknown(), 'clear', ref)
    return (await isLeft()) ? shown(ref) : ''
  }

  return {
    describe,
    optionsOf,
    /** What a failure leaves open is closed, and what it has changed is put back. */
    async fill(ref: string, value: string): Promise<Filled> {
      pressed = ''
      const held = await heldBy(ref)
      try {
        const now = await fill(ref, value)
        const stays = pressed && (await ticks.leftOn(ref, value))
        return { now, pressed, passed: typing.takePassed(), stays }
      } catch (error) {
        await lists.abandon().catch(() => {})
        const left = held === null ? '' : await putBack(ref, held, value).catch(() => '')
        if (!left || !(error instanceof Error) || error.message.includes(left)) throw error
        throw new Error(`${error.message}；这一项现在是「${left}」`, { cause: error })
      }
    },
  }
}

export type Fill = ReturnType<typeof createFill>
