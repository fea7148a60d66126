import { z } from 'zod'
import { splitArea } from './areas'
import { createDates } from './dates'
import { createFields, type Control, type RowPlace } from './fields'
import { createKeypad, keysFor } from './keypad'
import { createLists } from './lists'
import { readMoment, saysOnlyTime, splitRange } from './moments'
import { choicesOf, findOption, isOption, levelsOf, plain } from './places'
import { createScales } from './scales'
import type { PageScripts } from './scripts'
import { createSelects } from './selects'
import type { Sharpen } from './senses'
import type { Stir } from './stir'
import { createTicks, isYesOrNo } from './ticks'
import type { Touch } from './touch'
import { createTyping } from './typing'
import { createWords } from './words'
import { amountsOn, partsOfAnswer } from './writing'

/** Lists that depend on another get their options from the site. */
const LOADED_WITHIN = 1200
const Other = z.object({ text: z.string(), field: z.string() }).nullable()
const GONE_WITHIN = 400

export interface Filled {
  /** What the control shows now. */
  now: string
  /** What was pressed, when choices stand side by side. */
  pressed: string
  /** What the page has offered for the text that was kept instead. */
  passed: string
}

/** Fills in a control of whatever make with what a person would say to it. */
export function createFill(run: PageScripts, touch: Touch, sharpen: Sharpen, stir: Stir) {
  const { settle } = touch
  const lists = createLists(run, touch, sharpen)
  const fields = createFields(run, touch)
  const { describe, describeOnceFree, shown, toldOnce } = fields
  const dates = createDates(lists, fields, run, touch, sharpen)
  const ticks = createTicks(lists, fields, run, touch, (ref, value) => fill(ref, value))
  const pressKeys = createKeypad(fields, touch)
  const { slide, count } = createScales(run, touch)
  const words = createWords(lists, fields, run, touch, stir)
  const choosing = { chooseFrom, showsTaken }
  /** Of a group another one than was named may have been pressed. */
  let pressed = ''
  const press = (name: string) => (pressed = name)
  const { typeInto, takePassed } = createTyping(lists, fields, words, run, touch, stir, choosing)

  /** What is left of a value belongs to the next list of the row, which is often drawn anew first. */
  async function fillNext(
    place: RowPlace,
    now: string,
    rest: string[],
    isPart = false,
  ): Promise<string> {
    const start = performance.now()
    for (;;) {
      await settle()
      const isLate = performance.now() - start > LOADED_WITHIN
      const next = await run(z.string().nullable(), 'listAfter', place)
      // A site may ask for the province alone.
      if (!next && isPart) return now
      if (!next && isLate) throw new Error(`只选上了「${now}」，没有地方选择「${rest.join('/')}」`)
      if (!next) continue
      try {
        return `${now}/${await fill(next, rest.join('/'))}`
      } catch (error) {
        if (isLate) throw error
      }
    }
  }

  const select = createSelects(run, touch, describe, fillNext, dates.tickBeside)

  async function chooseFrom(ref: string, control: Control, value: string): Promise<string> {
    // Lists that can be searched take words only while they are open.
    // To make room for a list the page may have moved.
    const { kind, place } = await describe(ref).catch(() => control)
    const field = kind === 'text' || control.isCombined ? ref : undefined
    const several = choicesOf(value)
    const rest = await lists.choose(ref, value, field).catch(async (error: unknown) => {
      // Nothing is offered where people write their own.
      if (several.length < 2 || (await lists.news()).some(isOption)) throw error
      await words.add(ref, several).catch(() => {
        throw error
      })
      return null
    })
    if (rest === null) return several.join('、')
    if (rest.length > 0) {
      // Left open it would lie over the next one.
      await lists.close(ref)
      return fillNext(place, levelsOf(value)[0]!, rest)
    }
    return showsTaken(ref, control)
  }

  /** What was chosen has to be there once the list is closed: by its name, or as one of a number. */
  async function showsTaken(ref: string, { value: old }: Control): Promise<string> {
    await lists.confirm()
    await lists.close(ref)
    const told = await toldOnce(lists.tellsTaken, ref)
    const now = await shown(ref)
    if (lists.goesOn(now)) {
      throw new Error(`网页还选上了下一级，成了「${now}」，请用 / 写出每一级`)
    }
    const isCount = lists.taken > 1 && now !== old && /\d/.test(now)
    if (lists.tellsTaken(told) || isCount || lists.tellsCode(now)) return now
    const beside = (await lists.leftBeside()) || (await lists.leftMarked())
    if (lists.tellsTaken(beside)) return beside
    throw new Error(`选择后显示为「${now}」`)
  }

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

  /** One answer may have several blanks: the least and the most, or the numbers of a sentence. */
  async function fillBlanks(ref: string, value: string, parts: string[]): Promise<string | null> {
    const refs = await run(z.array(z.string()), 'blanksFrom', ref, value)
    if (refs.length !== parts.length) return null
    const now = []
    for (const [at, one] of refs.entries()) {
      now.push(await typeInto(one, await describe(one), parts[at]!))
    }
    return now.join(' ')
  }

  async function fill(ref: string, value: string): Promise<string> {
    const control = await describeOnceFree(ref)
    const { kind } = control
    if (control.isSecret) throw new Error('登录或验证码请由用户填写')
    if (control.isOff) throw new Error('这一项现在不能填写')
    if (kind === 'file') throw new Error('文件用 upload 上传')
    if (kind === 'choice') return press(await ticks.toggle(ref, control, value))
    if (kind === 'select') return selectOr(ref, control, value)
    if (kind === 'native') return dates.fillNative(ref, control, value)
    if (kind === 'slider') return slide(ref, amountsOn(value, control.beside))
    if (kind === 'rich') return typeInto(ref, control, value)
    const word = control.isDate && !/\d/.test(value) ? await dates.tickBeside(ref, value) : null
    if (word !== null) return word
    const isTime = kind !== 'text' || saysOnlyTime(value)
    const range = isTime ? splitRange(value) : undefined
    const times = (range ?? (isTime ? [value] : [])).flatMap((text) => readMoment(text) ?? [])
    if (kind === 'segments') return dates.fillSegments(ref, control, times)
    const blanks = kind === 'text' && !control.isDate ? partsOfAnswer(value) : []
    if (blanks.length > 1) {
      const filled = await fillBlanks(ref, value, blanks)
      if (filled !== null) return filled
    }
    const [start, end] = times
    if (start && end && (control.isDate || kind === 'list')) {
      const filled = await dates.fillRange(ref, control, [start, end])
      return filled ?? typeInto(ref, control, value)
    }
    if (range && start && (control.isDate || kind === 'list')) {
      const filled = await dates.fillSince(ref, control, start, range[1])
      return filled ?? typeInto(ref, control, value)
    }
    const moment = control.isDate && isTime ? readMoment(value) : undefined
    if (moment && control.parts.length > 0) return dates.fillParts(control.parts, moment)
    if (moment) return dates.fillMoment(ref, control, moment)
    if (kind === 'text') return typeInto(ref, control, value)
    const named =
      (await ticks.pressStar(ref, value)) ??
      (await ticks.pressNamed(ref, control, value)) ??
      (await ticks.writeOther(ref, value))
    if (named !== null) return press(named)
    const counted = await count(ref, value)
    if (counted !== null) return counted
    const isTick = isYesOrNo(value)
    if (isTick) await run(z.unknown(), 'noteLook', ref)
    let opened = await lists.open(ref, false)
    if (opened.length === 0 && !isTick) {
      // Fields that are read-only against browsers' own suggestions take words once they are pressed.
      const now = await describe(ref).catch(() => control)
      if (now.kind === 'text') return typeInto(ref, now, value)
      opened = await lists.opened()
      const chooser =
        opened.length === 0 && (await run(z.string().nullable(), 'chooserBeside', ref))
      if (chooser) {
        await lists.click({ ref: chooser })
        opened = await lists.opened()
      }
    }
    const keys = keysFor(opened, value)
    if (keys.length > 0) {
      const typed = await pressKeys(ref, keys, value)
      await lists.confirm()
      await lists.close(ref)
      return typed
    }
    const field = await run(z.string().nullable(), 'inPlaceOf', ref)
    const [first = value] = [...choicesOf(value), ...levelsOf(value)]
    const isOffered =
      findOption(opened, value) ?? findOption(opened, first) ?? splitArea(opened, value)
    if (field && !isOffered) return words.writeInPlace(ref, field, value)
    const time = findOption(opened, value) ? undefined : readMoment(value)
    if (time && (await dates.isOpen())) return dates.finish(ref, control, time)
    // A switch or a box that is only drawn: the click was the answer already.
    if (isTick && opened.filter(isOption).length < 2) return ticks.tick(ref, control, value)
    return chooseFrom(ref, control, value)
  }

  /** What a list has to choose from, without a choice being made. */
  async function optionsOf(ref: string): Promise<string[]> {
    const { kind, isOff, isCombined } = await describe(ref)
    if (kind === 'select') return run(z.array(z.string()), 'optionsOf', ref)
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
    return texts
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
        return { now: await fill(ref, value), pressed, passed: takePassed() }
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
