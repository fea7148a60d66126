import { z } from 'zod'
import type { Control } from './fields'
import { nativeValue, readMoment, splitRange } from './moments'
import type { PageScripts } from './scripts'

/** Fills in dates and times in fields of the browser's own. */
export function createNative(
  run: PageScripts,
  tickBeside: (ref: string, word: string) => Promise<string | null>,
) {
  async function setNative(ref: string, type: string, value: string) {
    const moment = readMoment(value)
    const wanted = moment ? nativeValue(type, moment) : value
    const now = await run(z.string(), 'setNative', ref, wanted)
    if (now !== wanted) throw new Error(`填入后显示为「${now}」`)
    return now
  }

  /** Alone, or for the start and the end of a time. */
  return async (ref: string, { type, pair }: Control, value: string): Promise<string> => {
    const range = pair && splitRange(value)
    if (!range) {
      const word = readMoment(value) ? null : await tickBeside(ref, value)
      return word ?? setNative(ref, type, value)
    }
    const until = readMoment(range[1])
    // Before the start is changed.
    if (until) nativeValue(type, until, '结束时间')
    const start = await setNative(pair[0], type, range[0])
    const word = until ? null : await tickBeside(pair[1], range[1])
    return `${start} 至 ${word ?? (await setNative(pair[1], type, range[1]))}`
  }
}
