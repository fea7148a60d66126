import { plainName } from '@/platform/page-controls/button-words.js'
import { call } from '@/platform/server/model/chat-request'
import { EDITS, entryListsOn, hasGaps } from '@/platform/server/model/page/entry-lists'
import { type Control, type FormPage, isField } from '@/platform/server/model/page/form-page'
import { stepHead } from '@/web/model/agents/model-texts'
import { mayMend, timesTried, type Work } from './work'

export const press = ({ ref }: Control) => call('act', { actions: [{ type: 'click', ref }] })

/** Parts of a form that have a button each are kept one by one; one with a way back keeps no more than its part. */
function keepersOn({ controls }: FormPage): Control[] {
  const isKeeper = ({ name }: Control, at: number) =>
    /^(已?保存|saved?)$/i.test(plainName(name)) && at > 0 && isField(controls[at - 1]!)
  const keepers = controls.filter(isKeeper)
  const isOwn = (one: Control) =>
    /^(取消|cancel)$/i.test(plainName(controls[controls.indexOf(one) + 1]?.name))
  return keepers.length > 1 ? keepers : keepers.filter(isOwn)
}

/** Another one that is opened meanwhile would take its place. */
export const isPartOpen = ({ whole }: Work): boolean => keepersOn(whole).length > 0

/** The site has nothing of them before. */
export function keepParts({ turn, page }: Work) {
  const open = keepersOn(page).find((one) => timesTried(turn.steps, one) === 0)
  return open && press(open)
}

/** A part that is shown as a text, with something missing in it, has its fields behind its button. */
export function openPart(work: Work) {
  const { turn, approved, whole, entry } = work
  if (entry || !mayMend({ turn, approved }) || isPartOpen(work)) return undefined
  const ofEntries = entryListsOn(whole).flatMap(({ entries }) => entries.map(({ edit }) => edit))
  const buttons = whole.controls.filter(
    (one) => EDITS.test(one.name.trim()) && !ofEntries.includes(one),
  )
  const isPressed = ({ result }: (typeof turn.steps)[number]) =>
    buttons.some(({ name }) => result.includes(stepHead('click', name)))
  // What is missing there may be unknown: each is looked into once.
  const next = buttons.slice(turn.steps.filter(isPressed).length).find((one) => hasGaps(whole, one))
  return next && press(next)
}
