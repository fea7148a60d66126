import { z } from 'zod'
import { splitArea } from './areas'
import type { Control, Fields } from './fields'
import type { Lists } from './lists'
import { AREA } from './meaning'
import type { Picking } from './picking'
import { choicesOf, findOption, isOption, levelsOf, noneCalled, type Place, plain } from './places'
import type { PageScripts } from './scripts'
import type { Stir } from './stir'
import type { Touch } from './touch'
import type { Words } from './words'
import { leftToWrite } from './writing'

const SUGGESTED_WITHIN = 1200
/** Pages are told late of where the next letter goes, and some look even later. */
const TOLD_MS = 150
/** A list without options as long as nothing is typed, or found. */
const IS_EMPTY =
  /^(暂无|没有|无)(匹配|相关|可选)?的?(数据|结果|选项|内容)|^no (\w+ )?(data|results?|options?|match)/i
/** Asks for Enter after each word; elsewhere that may send the form. */
const ENTERS = /(回车|enter)(?!.*(搜索|查询|提交|发送|search|submit|send))/i
const LONGEST_TOLD = 400

const isEntry = (place: Place) => isOption(place) && !IS_EMPTY.test(place.text)

/** Fields to be typed in, with whatever the site offers for what was typed. */
export function createTyping(
  lists: Lists,
  { shown, enter }: Fields,
  words: Words,
  run: PageScripts,
  touch: Touch,
  stir: Stir,
  { chooseFrom, showsTaken }: Picking,
) {
  /** What the page offers besides the text that was kept. */
  let passed = ''
  /** What was typed where several entries hold it; said again, it is meant as it stands. */
  let unclear = ''

  /** What is left standing would look like an answer; some look for the same text only after another. */
  async function clear(ref: string) {
    const left = await stir.clocksOf(() => run(z.unknown(), 'clear', ref))
    await touch.settle(left ?? 0)
  }

  /** The one entry that is offered for a typed text, if there is any. */
  async function takeOffered(ref: string, control: Control, text: string, found: Place[]) {
    const [option, ...others] = found
    if (!option) return null
    if (others.length === 0) {
      await lists.take(option, text)
      return showsTaken(ref, control)
    }
    const attempt = `${ref} ${text}`
    if (unclear === attempt) return words.keep(ref, false, text)
    unclear = attempt
    await clear(ref)
    const lines = found.map(({ line }) => line).join('、')
    throw new Error(
      `符合「${text}」的不止一项，请写出完整的一项；就要这几个字时再填一次：${lines.slice(0, LONGEST_TOLD)}`,
    )
  }

  /** What forgets a text wants one of its own, and may look for it in ways that don't show. */
  async function offerLate(ref: string, control: Control, text: string) {
    await enter(ref)
    await touch.type(text)
    const { found } = await lists.suggested(ref, text, SUGGESTED_WITHIN)
    const taken = await takeOffered(ref, control, text, found)
    if (taken === null) await clear(ref)
    return taken
  }

  async function keep(ref: string, control: Control, text: string, others: string) {
    try {
      const now = await words.keep(ref, control.kind === 'rich', text)
      passed = others
      return now
    } catch (error) {
      if (others) throw noneCalled(text, others)
      const isForgotten = control.kind === 'text' && !(await shown(ref))
      const late = isForgotten ? await offerLate(ref, control, text) : null
      if (late === null) throw error
      return late
    }
  }

  /** A field may look for entries, find none and take the text all the same. */
  async function keepUnoffered(ref: string, text: string, error: unknown): Promise<string> {
    if ((await lists.news()).some((place) => isOption(place) && !IS_EMPTY.test(place.text)))
      throw error
    await enter(ref)
    await touch.type(text)
    return words.keep(ref, false, text).catch(async () => {
      await clear(ref)
      throw error
    })
  }

  async function writeRich(ref: string, { value }: Control, text: string) {
    // Where to write they know only once they were pressed.
    await touch.click(ref)
    await touch.settle(TOLD_MS)
    if (!(await run(z.boolean(), 'isEntered', ref))) await enter(ref)
    if (value) await run(z.unknown(), 'selectAll', ref)
    if (value) await touch.settle(TOLD_MS)
    if (!(await run(z.boolean(), 'dictate', ref, text))) await touch.type(text)
  }

  async function type(
    ref: string,
    control: Control,
    text: string,
    hasTyped: () => Promise<() => boolean>,
  ): Promise<string> {
    const several = choicesOf(text)
    // A list shows itself at a click, and takes nothing that is only typed.
    const isLine = control.kind === 'text' && control.type !== 'textarea'
    const offered = isLine ? await lists.touchField(ref) : []
    if (!isLine) await lists.begin(ref)
    const isList =
      control.isCombined || offered.some((place) => isOption(place) || IS_EMPTY.test(place.text))
    const [first = text] = [several, levelsOf(text)].find(({ length }) => length > 1) ?? []
    if (findOption(offered, text) || findOption(offered, first) || splitArea(offered, text)) {
      return chooseFrom(ref, control, text)
    }
    const hints = [control.example, control.name, control.hint]
    if (isLine && hints.some((hint) => ENTERS.test(hint))) return words.add(ref, several)
    if (control.takesTags) {
      // A field may only be called so, and leave a text as it is.
      return words.add(ref, several).catch(() => words.keep(ref, false, text))
    }
    if (isList && several.length > 1) return chooseFrom(ref, control, text)
    if (control.kind === 'rich') await writeRich(ref, control, text)
    else {
      await enter(ref)
      await touch.type(text)
    }
    const isUnderWay = await hasTyped()
    const within = isList ? SUGGESTED_WITHIN : 0
    const { found, others } = await lists.suggested(
      ref,
      text,
      within,
      isLine ? isUnderWay : undefined,
    )
    const isOffered = found.some(({ line }) => plain(line) === plain(text))
    if (isLine && !isOffered && (await lists.takesOwn(text))) {
      // Some take their own words by Enter, others only by a press on the entry that adds them.
      return words.add(ref, several).catch(async (error: unknown) => {
        const added = several.length === 1 ? await offerLate(ref, control, text) : null
        if (added === null) throw error
        return added
      })
    }
    const taken = await takeOffered(ref, control, text, found)
    if (taken !== null) return taken
    const isOpen =
      (lists.stands() && !control.isCombined) ||
      (isList && ((await lists.news()).length > 0 || (await lists.open(ref, false)).length > 0))
    // Where nothing is offered, the text itself is taken, if the field keeps it.
    if (!isOpen) return keep(ref, control, text, others)
    return chooseFrom(ref, control, text).catch((error: unknown) => {
      if (offered.some(isEntry)) throw error
      return keepUnoffered(ref, text, error)
    })
  }

  return {
    typeInto: (ref: string, control: Control, value: string) =>
      stir.during(async (hasTyped) => {
        const text = leftToWrite(value, control.beside)
        // Sites that look for 武汉 may find nothing for 武汉市.
        const name = text.replace(AREA, '')
        try {
          return await type(ref, control, text, hasTyped)
        } catch (error) {
          if (name === text || (await shown(ref)) !== '') throw error
          return type(ref, control, name, hasTyped)
        }
      }),
    /** What the page has offered in vain since this was last asked. */
    takePassed: () => {
      const told = passed
      passed = ''
      return told
    },
  }
}

export type Typing = ReturnType<typeof createTyping>
