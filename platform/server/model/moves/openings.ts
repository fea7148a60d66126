import type { TurnView } from '@/platform/server/model/chat-request'
import { entryListsOn, hasGaps, isOfTexts } from '@/platform/server/model/page/entry-lists'
import { type Control, type FormPage, isField } from '@/platform/server/model/page/form-page'
import { showsAnswers } from '@/platform/server/model/page/last-step'
import { answerFor } from '@/platform/server/model/user/form-answers'
import { taskTexts } from '@/web/model/agents/model-texts'
import { isFilledBefore, type Work } from './work'

const PLACE = new RegExp(`^${taskTexts.page}(\\S+)$`, 'm')
const JOB = new RegExp(`^${taskTexts.title}.+? · (.+)$`, 'm')

/** Where the task began. */
export const openingOf = ({ system }: TurnView) => PLACE.exec(system)?.[1]

/** What the task's job is called, as far as that is known. */
export const jobOf = ({ system }: TurnView): string => JOB.exec(system)?.[1] ?? ''

interface Act {
  type: string
  value?: string
}
/** To agree to something is no answer. */
const isAnswer = ({ type, value }: Act) => type === 'upload' || (type === 'fill' && value !== '是')

/** Asks for nothing yet, and nothing has been filled in: whatever is pressed there leads to the form. */
export function isBeforeForm({ turn, page, whole, profile, approved }: Work): boolean {
  if (approved && !approved.isLost) return false
  // One that was opened anew begins anew.
  const opened = turn.steps.findLastIndex(({ name }) => name === 'tabs')
  const acts = turn.steps
    .slice(opened + 1)
    .flatMap(({ input }) => (input['actions'] ?? []) as Act[])
  // Behind a form that was filled in before, it may be the last look; not where the task began.
  const isKnown = isFilledBefore(turn) && page.url !== openingOf(turn)
  const isAsking = (one: Control) => isField(one) || one.role === 'file'
  const asks =
    [page, whole].some(({ controls }) => controls.some(isAsking)) ||
    entryListsOn(whole).some(isOfTexts) ||
    whole.controls.some((one) => hasGaps(whole, one))
  const hasNothing = !asks && !showsAnswers(page, profile)
  return hasNothing && !isKnown && !acts.some(isAnswer)
}

/** How a question calls it. */
export const WANTED_OPENING = '要投递的岗位'

export interface Opening {
  name: string
  /** All that stands above its way in. */
  text: string
  entry: Control
}

const nameOf = (line: string) =>
  line
    .replace(/^- /, '')
    .replace(/^(岗位|职位)?\s*[\d一二三四五六七八九十]{0,2}\s*[:：.、]\s*/, '')
    .replace(/\s*[（(]\d+\s*[人名][）)]$/, '')
    .trim()

/** An announcement may tell of several openings, each with a way in of the same name below it. */
export function openingsAt({ text, controls }: FormPage, { role, name }: Control): Opening[] {
  const lines = text.split('\n')
  const entries = controls.filter((one) => one.role === role && one.name === name)
  const places = entries.map(({ ref }) => lines.findIndex((line) => line.startsWith(`[${ref}] `)))
  const gaps = places.slice(1).map((place, at) => place - places[at]! - 1)
  // What stands before the first one is about all of them, but for as much as the others have.
  const first = places[0]! - Math.min(...gaps)
  const openings = entries.map((entry, at) => {
    const block = lines.slice(at === 0 ? first : places[at - 1]! + 1, places[at])
    return { name: nameOf(block[0] ?? ''), text: block.join('\n'), entry }
  })
  const names = new Set(openings.map((one) => one.name))
  return names.size > 1 && names.size === openings.length && !names.has('') ? openings : []
}

/** The one that the user has named, that the task is called after, or that the profile wishes for. */
export function wantedOf(openings: Opening[], { turn, words, profile }: Work): Opening | undefined {
  const said = words.findLast(({ label }) => label === WANTED_OPENING)?.value
  const named = [said, jobOf(turn)].filter(Boolean)
  const byName = openings.find((one) => named.some((name) => one.name.includes(name!)))
  if (byName || said) return byName
  const wishes = answerFor('意向职位', profile)
    .split(/[、,，\s]+/)
    .filter(Boolean)
  const wished = openings.filter(({ text }) => wishes.some((wish) => text.includes(wish)))
  return wished.length === 1 ? wished[0] : undefined
}
