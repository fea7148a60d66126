import { z } from 'zod'
import { createDates } from './dates'
import { createFields, type Control, type RowPlace } from './fields'
import { createLists } from './lists'
import { partOf, readMoment, splitRange } from './moments'
import { choicesOf, findOption, isOption, levelsOf, plain } from './places'
import { createScales } from './scales'
import type { PageScripts } from './scripts'
import type { Sharpen } from './senses'
import { createTicks, isYesOrNo } from './ticks'
import type { Touch } from './touch'
import { createWords } from './words'

/** Fields that often answer with suggestions, one of which has to be taken. */
const SUGGESTS = /学校|院校|大学|专业|公司|单位|城市|地区|搜索|关键[字词]|search/i
const SUGGESTED_WITHIN = 1200
/** A list without options as long as nothing is typed, or found. */
const IS_EMPTY =
  /^(暂无|没有|无)(匹配|相关|可选)?的?(数据|结果|选项|内容)|^no (\w+ )?(data|results?|options?|match)/i
/** Asks for Enter after each word; elsewhere that may send the form. */
const ENTERS = /(回车|enter)(?!.*(搜索|查询|提交|发送|search|submit|send))/i

/** Fills in a control of whatever make with what a person would say to it. */
export function createFill(run: PageScripts, touch: Touch, sharpen: Sharpen) {
  const { settle } = touch
  const lists = createLists(run, touch, sharpen)
  const fields = createFields(run, touch)
  const { describe, shown, toldOnce, enter } = fields
  const dates = createDates(lists, fields, run, touch, sharpen)
  const ticks = createTicks(lists, fields, run, touch)
  const { slide, count } = createScales(run, touch)
  const words = createWords(lists, fields, run, touch)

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

  async function typeInto(ref: string, control: Control, text: string): Promise<string> {
    const several = choicesOf(text)
    // A list shows itself at a click, and takes nothing that is only typed.
    const isLine = control.kind === 'text' && control.type !== 'textarea'
    const offered = isLine ? await lists.touchField(ref) : []
    if (!isLine) await lists.begin(ref)
    const isList =
      control.isCombined || offered.some((place) => isOption(place) || IS_EMPTY.test(place.text))
    const [first = text] = [several, levelsOf(text)].find(({ length }) => length > 1) ?? []
    if (findOption(offered, text) || findOption(offered, first)) {
      return chooseFrom(ref, control, text)
    }
    if (isLine && ENTERS.test(`${control.example}${control.name}`)) return words.add(ref, several)
    if (control.takesTags) {
      // Some are only called so, and leave a text as it is.
      return words.add(ref, several).catch(() => words.keep(ref, false, text))
    }
    if (isList && several.length > 1) return chooseFrom(ref, control, text)
    await enter(ref)
    await touch.type(text)
    const mayCome = isList || (isLine && SUGGESTS.test(`${control.name}${control.example}`))
    const fitting = await lists.suggested(text, mayCome ? SUGGESTED_WITHIN : 0)
    const [option, ...others] = fitting
    const isOffered = option !== undefined && plain(option.line) === plain(text)
    if (isLine && !isOffered && (await lists.takesOwn(text))) return words.add(ref, several)
    if (others.length > 0) {
      const lines = fitting.map(({ line }) => line).join('、')
      throw new Error(`符合「${text}」的不止一项，请写出完整的一项：${lines.slice(0, 400)}`)
    }
    if (option) {
      await lists.take(option, text)
      return showsTaken(ref, control)
    }
    const isOpen =
      (lists.stands && !control.isCombined) ||
      (isList && ((await lists.news()).length > 0 || (await lists.open(ref, false)).length > 0))
    // Where nothing is offered, the text itself is taken, if the field keeps it.
    return isOpen ? chooseFrom(ref, control, text) : words.keep(ref, control.kind === 'rich', text)
  }

  async function chooseFrom(ref: string, control: Control, value: string): Promise<string> {
    // Some fields take words only while their list is open.
    const { kind } = await describe(ref).catch(() => control)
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
    if (rest.length > 0) return fillNext(control.place, levelsOf(value)[0]!, rest)
    return showsTaken(ref, control)
  }

  /** What was chosen has to be there once the list is closed: by its name, or as one of a number. */
  async function showsTaken(ref: string, { value: old }: Control): Promise<string> {
    await lists.confirm()
    await lists.close(ref)
    const told = await toldOnce(lists.tellsTaken, ref)
    const now = await shown(ref)
    const isCount = lists.taken > 1 && now !== old && /\d/.test(now)
    if (lists.tellsTaken(told) || isCount) return now
    const beside = (await lists.leftBeside()) || (await lists.leftMarked())
    if (lists.tellsTaken(beside)) return beside
    throw new Error(`选择后显示为「${now}」`)
  }

  async function fill(ref: string, value: string): Promise<string> {
    const control = await describe(ref)
    const { kind, type } = control
    if (control.isSecret) throw new Error('登录或验证码请由用户填写')
    if (control.isOff) throw new Error('这一项现在不能填写')
    if (kind === 'file') throw new Error('文件用 upload 上传')
    if (kind === 'choice') return ticks.toggle(ref, control, value)
    if (kind === 'select') return select(ref, control, value)
    if (kind === 'native') return dates.setNative(ref, type, value)
    if (kind === 'slider') return slide(ref, value)
    if (kind === 'rich') return typeInto(ref, control, value)
    const times = (splitRange(value) ?? [value]).flatMap((text) => readMoment(text) ?? [])
    if (kind === 'segments') return dates.fillSegments(ref, control, times)
    const [start, end] = times
    if (start && end && (control.isDate || kind === 'list')) {
      return dates.fillRange(ref, control, [start, end])
    }
    const moment = control.isDate ? readMoment(value) : undefined
    if (moment) return dates.fillMoment(ref, control, moment)
    if (kind === 'text') return typeInto(ref, control, value)
    const star = await ticks.pressStar(ref, value)
    if (star !== null) return star
    const counted = await count(ref, value)
    if (counted !== null) return counted
    const isTick = isYesOrNo(value)
    if (isTick) await run(z.unknown(), 'noteLook', ref)
    let opened = await lists.open(ref, false)
    if (opened.length === 0 && !isTick) {
      // Some take words only once they are pressed.
      const now = await describe(ref).catch(() => control)
      if (now.kind === 'text') return typeInto(ref, now, value)
      opened = await lists.opened()
    }
    const field = await run(z.string().nullable(), 'inPlaceOf', ref)
    const [first = value] = [...choicesOf(value), ...levelsOf(value)]
    const isOffered = findOption(opened, value) ?? findOption(opened, first)
    if (field && !isOffered) return words.writeInPlace(ref, field, value)
    const time = findOption(opened, value) ? undefined : readMoment(value)
    if (time && (await dates.isOpen())) return dates.finish(ref, control, time)
    // A switch or a box that is only drawn: the click was the answer already.
    if (isTick && opened.filter(isOption).length < 2) return ticks.tick(ref, control, value)
    return chooseFrom(ref, control, value)
  }

  /** What a list has to choose from, without a choice being made. */
  async function optionsOf(ref: string): Promise<string[]> {
    const { kind, isDate, isOff, isCombined } = await describe(ref)
    if (isDate || isOff || !(kind === 'list' || isCombined)) return []
    await lists.open(ref)
    const texts = (await dates.isOpen()) ? [] : await lists.offered()
    await lists.close(ref)
    // Some go only the way they came.
    if ((await lists.news()).some(isOption)) await touch.tryClick(ref)
    return texts
  }

  return {
    describe,
    optionsOf,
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
