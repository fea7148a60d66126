import { z } from 'zod'
import type { PageScripts } from './scripts'
import type { Touch } from './touch'

const RowPlace = z.object({
  x: z.number(),
  y: z.number(),
  width: z.number(),
  height: z.number(),
  caption: z.string(),
  /** A part of the page that moves with it, and where that began. */
  holder: z.number(),
  from: z.number(),
})
const Control = z.object({
  kind: z.enum([
    'file',
    'choice',
    'select',
    'native',
    'rich',
    'slider',
    'segments',
    'transfer',
    'list',
    'text',
  ]),
  type: z.string(),
  name: z.string(),
  /** What its page calls it, as far as that doesn't change with what is chosen. */
  caption: z.string(),
  /** Of one of several choices: what they answer. */
  question: z.string(),
  value: z.string(),
  room: z.number().nullable(),
  isOn: z.boolean(),
  isRadio: z.boolean(),
  isSecret: z.boolean(),
  isOff: z.boolean(),
  /** A list that also takes typed words. */
  isCombined: z.boolean(),
  /** It keeps each word by itself once Enter is pressed. */
  takesTags: z.boolean(),
  isDate: z.boolean(),
  /** What the field shows while it is empty. */
  example: z.string(),
  /** What else is written around it. */
  hint: z.string(),
  /** What the page has written before and behind the field, and in brackets into its caption. */
  beside: z.object({ before: z.string(), units: z.array(z.string()) }),
  place: RowPlace,
  /** Lists for one number of a date each, from this one on. */
  parts: z.array(z.object({ ref: z.string(), unit: z.string() })),
  /** The fields for the start and the end of a time, when this is one of them. */
  pair: z.tuple([z.string(), z.string()]).optional(),
})
export type Control = z.infer<typeof Control>
export type RowPlace = z.infer<typeof RowPlace>

const SHOWN_WITHIN = 1500
const KEPT_MS = 150
/** On a page that has been still for this long, nothing else will show. */
const STILL_MS = 500

/** What a control says of itself, and the keyboard's way into it. */
export function createFields(run: PageScripts, touch: Touch) {
  const { settle } = touch
  const describe = (ref: string) => run(Control, 'control', ref)
  const shown = (ref: string) => run(z.string(), 'shownFor', ref)

  /** What a control tells, once it is as it should be; some take a moment to show it. */
  async function once(
    isDone: (now: string) => boolean,
    tell: (ref: string) => Promise<string>,
    refs: string[],
  ): Promise<string> {
    const start = performance.now()
    let wasDone = false
    for (;;) {
      const now = (await Promise.all(refs.map(tell))).join(' ').trim()
      // What was typed may show for a moment, and give way to what was chosen.
      const isKept = isDone(now) && wasDone
      const waited = performance.now() - start
      if (isKept || waited > SHOWN_WITHIN) return now
      if (waited > STILL_MS && (await run(z.number(), 'restsFor')) > STILL_MS) return now
      wasDone = isDone(now)
      await settle(KEPT_MS)
    }
  }

  const shownOnce = (isDone: (now: string) => boolean, ...refs: string[]) =>
    once(isDone, shown, refs)
  /** With all that is drawn around it. */
  const toldOnce = (isDone: (now: string) => boolean, ref: string) =>
    once(isDone, (one) => run(z.string(), 'toldBy', one), [ref])

  /** What is off may wait for the site: lists are often filled anew once the one before them has changed. */
  async function describeOnceFree(ref: string): Promise<Control> {
    const start = performance.now()
    for (;;) {
      const control = await describe(ref)
      const isLate = performance.now() - start > SHOWN_WITHIN
      if (!control.isOff || isLate) return control
      await settle(KEPT_MS)
    }
  }

  async function enter(ref: string) {
    if (await run(z.boolean(), 'enter', ref)) return
    await touch.click(ref)
    await settle()
    if (!(await run(z.boolean(), 'enter', ref))) throw new Error('字段无法聚焦')
  }

  return { describe, describeOnceFree, shown, shownOnce, toldOnce, enter }
}

export type Fields = ReturnType<typeof createFields>
