import { call } from '@/platform/server/model/chat-request'
import { complaintsOn, remarksOn } from '@/platform/server/model/page/complaints'
import { uncoveredAt } from '@/platform/server/model/page/consent'
import type { Control, FormPage } from '@/platform/server/model/page/form-page'
import { employerIn } from '@/platform/server/model/user/form-answers'
import { factIn } from '@/platform/server/profiles/facts'
import { captionOf } from '@/platform/server/profiles/form-captions'
import { OTHER_FACTS } from '@/platform/server/profiles/form-places'
import { isBeforeForm } from './openings'
import { wayOn } from './ways-on'
import { isAgreement, withoutMarks, timesTried, type Work } from './work'

const [YES, NO] = ['同意', '不同意']

/**
 * With whom it is made, for other forms of theirs have the same words. What stands behind a comma or in
 * brackets is part of it, as of no other name.
 */
const nameOf = ({ turn, page }: Work, { name }: Control) => {
  const words = withoutMarks(name)
    .replaceAll(/[，,]/g, '；')
    .replaceAll(/[「（(【[]/g, '“')
    .replaceAll(/[」）)】\]]/g, '”')
  return `${employerIn(turn.system) || new URL(page.url).host}：${words}`
}

function decisionOn(work: Work, control: Control): string | undefined {
  const name = nameOf(work, control)
  const said = work.words.findLast(({ label }) => label === captionOf(name))?.value
  const kept = factIn(work.profile, { place: OTHER_FACTS, name })
  return said ?? (kept === YES ? kept : undefined)
}

/** How many steps a form has after this one, where it numbers them: those that are done bear a tick instead. */
function stepsLeft({ text }: FormPage): number {
  const [first = 1, ...others] = [...text.matchAll(/^- (\d)$/gm)].map(([, step]) => Number(step))
  const isRow = others.every((step, at) => step === first + at + 1)
  return first > 1 && isRow ? others.length : 0
}

/** Before more is to be filled in: what comes at the end stands on its card. The last step may only show it all. */
function promisesOn(work: Work, said: string[] = []): Control[] {
  const { page, inCloud, approved } = work
  if (!inCloud) return []
  // Where a site goes no further, and has nothing against any field, it may be for a box of its own.
  const remarks = [...remarksOn(page), ...said]
  if (remarks.length > 0 && complaintsOn(page).length === 0) return lastBoxes(page)
  if (approved) return []
  const hasMore = !wayOn(work)?.isLast && stepsLeft(page) > 1
  return hasMore || isBeforeForm(work) ? page.controls.filter(isAgreement) : []
}

function lastBoxes({ controls }: FormPage): Control[] {
  const choices = controls.flatMap((one) => one.choices ?? []).map(({ ref }) => ref)
  return controls.filter(
    ({ role, checked, ref }) => role === 'checkbox' && !checked && !choices.includes(ref),
  )
}

/** What its user has promised to this employer, they needn't promise again. */
export function promise(work: Work) {
  const steps = work.turn.steps.slice(uncoveredAt(work.turn.steps) + 1)
  const open = (work.inCloud ? lastBoxes(work.page) : []).filter(
    (one) => decisionOn(work, one) === YES && timesTried(steps, one) === 0,
  )
  const actions = open.map(({ ref }) => ({ type: 'fill', ref, value: '是' }))
  return actions.length > 0 && call('act', { actions })
}

const questionsOn = (work: Work, promises: Control[]) =>
  promises
    .filter((one) => decisionOn(work, one) === undefined)
    .map((one) => ({
      id: one.name,
      question: `「${nameOf(work, one)}」是否同意？`,
      detail: '网页要先勾选这项，才能填写后面的内容。',
      keepAs: OTHER_FACTS,
      options: [YES, NO].map((label) => ({ label })),
    }))

/** `said`: by the site, for a moment only. */
export const askForPromises = (work: Work, said: string[] = []) =>
  questionsOn(work, promisesOn(work, said))

/** Most sites let nobody in who hasn't agreed to their terms. */
export function agreeAtDoor(work: Work) {
  const questions = questionsOn(work, work.page.controls.filter(isAgreement))
  return questions.length > 0 && !work.has('ask_user_question')
    ? call('ask_user_question', { questions })
    : promise(work)
}
