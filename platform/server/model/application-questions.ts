import { factIn, isInIdNumber } from '@/platform/server/profiles/facts'
import { captionOf } from '@/platform/server/profiles/form-captions'
import { OTHER_FACTS, placesFor } from '@/platform/server/profiles/form-places'
import {
  isCode,
  isDemanded,
  isEmpty,
  isGivenUp,
  isNoDay,
  MOST_ASKED,
  offer,
  plain,
  timesAsked,
  type Work,
} from './application-work'
import { call, type TurnView } from './chat-request'
import { type Complaint, complaintsOn, offeredFor } from './complaints'
import { findConsent, stepsFor } from './consent'
import { instead, keptAs, subjectFor } from './form-answers'
import { type Control, isField } from './form-page'
import { rowOf } from './form-rows'
import { askForPromises } from './promises'

const CHANGED = /「(.+?)」填的是「(.*?)」，现在(?:是「(.*?)」|空着)/g

/** Names, and what stood and stands there now, of what has changed since it was filled in. */
const changesIn = ({ steps }: TurnView, by: string) =>
  steps
    .flatMap(({ result }) => result.split('\n\n'))
    .filter((part) => part.includes(by))
    .flatMap((part) =>
      [...part.matchAll(CHANGED)].map(([, name, was, now]) => ({ name, was, now })),
    )

/** The page has written over it, and still holds that. */
export const isOverwritten = (turn: TurnView, { name, value }: Control): boolean =>
  changesIn(turn, '又被网页改了').some((one) => one.name === plain(name) && one.now === value)

/** Nobody but the user knows whether it was them. */
export function askWhoChanged({ turn, has }: Work) {
  const changes = changesIn(turn, '上次填好以后变了').filter(
    ({ name = '' }) => !/验证码/.test(name.replaceAll(/\s/g, '')),
  )
  if (changes.length === 0 || has('ask_user_question')) return undefined
  const questions = changes.map(({ name, was = '', now = '' }) => ({
    id: name,
    question: `「${name}」应该怎么填？`,
    detail: `填好以后变了：之前是「${was}」，网页上现在是「${now}」。`,
    ...offer([was, now].filter(Boolean)),
  }))
  return call('ask_user_question', { questions })
}

const looksIn = ({ steps }: TurnView) =>
  steps.flatMap(({ input, result }) => {
    const actions = (input['actions'] ?? []) as { type: string; ref: string }[]
    return actions.some(({ type }) => type === 'options') ? [{ actions, result }] : []
  })

const isLookedAt = (turn: TurnView, { ref }: Control) =>
  looksIn(turn).some(({ actions }) => actions.some((one) => one.ref === ref))

/** What lists that a page draws itself have shown, by their references. */
const optionsSeen = (turn: TurnView): Map<string, string[]> =>
  new Map(
    looksIn(turn).flatMap(({ actions, result }) =>
      [...result.matchAll(/^(\d+)\. 查看选项.*，可选：(.*)/gm)].map(
        ([, place, texts = '']): [string, string[]] => [
          actions[Number(place) - 1]?.ref ?? '',
          texts.split('、'),
        ],
      ),
    ),
  )

/** On one card. */
const MOST_QUESTIONS = 40

export function askForMissing(work: Work) {
  const { turn, page, answer, has } = work
  const subjectOf = (control: Control) =>
    answer(control)
      ? instead(plain(control.name), answer(control))
      : subjectFor(plain(control.name), turn.system)
  const missing = page.controls.filter(
    (control) =>
      isField(control) &&
      !isCode(control) &&
      control.name !== '' &&
      isDemanded(page, control) &&
      isEmpty(control) &&
      (!answer(control) || isGivenUp(work, control)) &&
      timesAsked(turn, subjectOf(control)) < MOST_ASKED,
  )
  const promises = askForPromises(work)
  if (missing.length + promises.length === 0 || has('ask_user_question')) return undefined
  const placeOf = ({ name }: Control) => placesFor(name)[0]
  const hasId = missing.some((one) => placeOf(one) === 'basic_info.ID_number')
  const isFirst = (control: Control, at: number) =>
    missing.findIndex((other) => other.name === control.name) === at &&
    !(hasId && isInIdNumber(placeOf(control)))
  const asked = missing.filter(isFirst).slice(0, MOST_QUESTIONS - promises.length)
  const seen = optionsSeen(turn)
  const isInSteps = (control: Control) => rowOf(page, control).step !== undefined
  const isClosed = (control: Control) =>
    control.options.length === 0 &&
    !isInSteps(control) &&
    !isLookedAt(turn, control) &&
    offeredFor(control, turn.steps).length === 0
  const closed = asked.filter(isClosed)
  if (closed.length > 0) {
    return call('act', { actions: closed.map(({ ref }) => ({ type: 'options', ref })) })
  }
  const optionsOf = (control: Control) =>
    [control.options, seen.get(control.ref) ?? [], offeredFor(control, turn.steps)].find(
      (some) => some.length > 0,
    ) ?? []
  const detailOf = (control: Control) => {
    const known = answer(control)
    if (isNoDay(control, known)) return `这里要填具体日期，档案里写的是「${known}」。`
    if (known) return `网页没有接受「${known}」，请按网页上的选项回答。`
    return isInSteps(control)
      ? '网页要一级一级地选，请写全，例如「陕西省西安市碑林区」。'
      : '档案里没有这项资料。'
  }
  const questions = asked.map((control) => ({
    id: control.name,
    question: `「${subjectOf(control)}」应该怎么填？`,
    detail: detailOf(control),
    // Where the page refuses what the profile says, that stays as it is, beside what else will do.
    keepAs: answer(control) ? OTHER_FACTS : keptAs(control.name, turn.system),
    ...(!isInSteps(control) && offer(optionsOf(control))),
  }))
  return call('ask_user_question', { questions: [...questions, ...promises] })
}

/** What the site says beside a field once one wants to go on, its user answers. */
export function askForRefused({ turn, page, has }: Work) {
  if (has('ask_user_question')) return undefined
  const subjectOf = ({ name, value }: Control) =>
    value ? instead(plain(name), value) : subjectFor(plain(name), turn.system)
  // What they have answered already is for them to see to on the page.
  const isNews = ({ control }: Complaint, at: number, all: Complaint[]) =>
    !isCode(control) &&
    all.findIndex((one) => one.control.name === control.name) === at &&
    timesAsked(turn, subjectOf(control)) === 0
  const questions = complaintsOn(page, turn.steps)
    .filter(isNews)
    .map(({ control, text }) => ({
      id: control.name,
      question: `「${subjectOf(control)}」应该怎么填？`,
      detail: `网页提示：${text}`,
      keepAs: control.value ? OTHER_FACTS : keptAs(control.name, turn.system),
      ...offer(control.options),
    }))
  return questions.length > 0
    ? call('ask_user_question', { questions: questions.slice(0, MOST_QUESTIONS) })
    : undefined
}

/** What a site wants agreed to before it takes anything is the user's to decide, once for each employer. */
export function consent({ turn, page, words, profile }: Work) {
  const asked = findConsent(turn, page)
  if (!asked) return undefined
  const said = words.findLast(({ label }) => label === captionOf(asked.name))?.value
  const decision = said ?? factIn(profile, { place: OTHER_FACTS, name: asked.name })
  const actions = stepsFor(asked, decision)
  if (actions.length > 0) return call('act', { actions })
  const options = asked.buttons.map(({ name }) => ({ label: name }))
  const question = {
    id: asked.name,
    question: `「${asked.name}」是否同意？`,
    detail: asked.text,
    keepAs: OTHER_FACTS,
    options,
  }
  return call('ask_user_question', { questions: [question] })
}
