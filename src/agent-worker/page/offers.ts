import { z } from 'zod'
import { CANCELS, CONFIRMS, findButton, isOption, type Place } from './places'
import type { PageScripts } from './scripts'

const Rows = z.array(z.object({ ref: z.string(), text: z.string() }))
const SPEAKS = /[\p{L}\p{N}]/u
/** Heads of windows answer to clicks where all of the window does; empty lists ask for a word. */
const IS_HEAD = /^(请?选择|请输入|已选)/
/** Written behind what holds others, as several levels are when they are filled in. */
const LEADS_ON = '/…'

/** To be chosen, as opposed to what a window has around its list. */
export const isOffered = (one: Place) =>
  isOption(one) &&
  SPEAKS.test(one.text) &&
  !IS_HEAD.test(one.text) &&
  !findButton([one], CONFIRMS) &&
  !findButton([one], CANCELS)

/** What there is to choose from, for those who ask before they choose. */
export function createOffers(run: PageScripts, news: () => Promise<Place[]>) {
  /** Of wheels side by side the next one depends on the first. */
  async function onWheels(refs: string[]): Promise<string[]> {
    const rows = await run(Rows, 'rowsOnWheels', refs)
    const first = rows[0] ? await run(Rows, 'rowsOnWheels', [rows[0].ref]) : []
    const mark = first.length < rows.length ? LEADS_ON : ''
    return first.map(({ text }) => text + mark)
  }

  return async function offered(): Promise<string[]> {
    const all = await news()
    const pressed = all.filter(isOffered)
    // Phones' sheets draw no hand over what they offer.
    const bare = all.filter((one) => isOffered({ ...one, role: 'option' }))
    const places = pressed.length > 0 || bare.length < 2 ? pressed : bare
    const refs = places.map(({ ref }) => ref)
    const turned = await onWheels(refs)
    if (turned.length > 0) return turned
    const marks = await run(z.array(z.boolean()), 'leadOn', refs)
    const tabs = await run(z.array(z.string()), 'tabsAmong', refs)
    const told = places.map(({ ref, role, text }, at) => ({
      role,
      text: text.replace(/\s*[›>▸▶❯]$/, '') + (marks[at] || tabs.includes(ref) ? LEADS_ON : ''),
    }))
    // Component libraries draw a long list once more, in part, for those who hear it.
    const sets = [...new Set(told.map(({ role }) => role))].map((role) => [
      ...new Set(told.flatMap((one) => (one.role === role ? one.text : []))),
    ])
    return sets.reduce((most, set) => (set.length > most.length ? set : most), [])
  }
}
