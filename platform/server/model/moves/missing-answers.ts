import { call } from '@/platform/server/model/chat-request'
import { lettersOf, stepTo } from '@/platform/server/model/page/choosing'
import {
  daysFor,
  isLookedAt,
  offeredFor,
  optionsSeen,
  refusalAt,
} from '@/platform/server/model/page/complaints'
import {
  type Control,
  type FormPage,
  isField,
  isPreset,
} from '@/platform/server/model/page/form-page'
import {
  entryNameOf,
  isDateInLists,
  isInSteps,
  relativeIn,
} from '@/platform/server/model/page/form-rows'
import { spanFor } from '@/platform/server/model/page/how-soon'
import { byHandIn } from '@/platform/server/model/user/by-hand'
import {
  answerFor,
  instead,
  keptAs,
  keptInstead,
  subjectFor,
} from '@/platform/server/model/user/form-answers'
import { isInIdNumber, isOfOpening } from '@/platform/server/profiles/facts'
import { captionOf } from '@/platform/server/profiles/form-captions'
import { OTHER_FACTS, placesFor } from '@/platform/server/profiles/form-places'
import { SKIPPED } from '@/web/model/agents/question'
import { askForPromises } from './promises'
import {
  fits,
  isCode,
  isDemanded,
  isEmpty,
  isFilledBefore,
  isGivenUp,
  isNoDay,
  MOST_ASKED,
  offer,
  withoutMarks,
  timesAsked,
  type Work,
  MOST_QUESTIONS,
} from './work'

/** "陕西省/…" and the arrows of a calendar lead to answers, and are none. */
const LEADS_ON = /\/…$|^[«»‹›]$/

function optionsOf(control: Control, { turn, answer }: Work): string[] {
  if (control.role === 'switch') return ['是', '否']
  const found =
    [
      control.options,
      control.choices?.map(({ name }) => name) ?? [],
      daysFor(control, answer(control), turn.steps),
      optionsSeen(turn.steps, control),
      offeredFor(control, turn.steps),
    ].find((some) => some.length > 0) ?? []
  return found.some((text) => LEADS_ON.test(text)) ? [] : found
}

/** One date in several lists: the profile tells the month, and the list of days is left. */
function monthBeside(control: Control, { page, answer }: Work): string {
  if (!isDateInLists(page, control)) return ''
  const first = page.controls.find(({ name }) => name === control.name)
  const month = first && first !== control ? answer(first) : ''
  return /^\d{4}-\d\d$/.test(month) ? month : ''
}

const knownFor = (control: Control, work: Work) =>
  isRefused(control, work) ? control.value : monthBeside(control, work) || work.answer(control)

const nameOf = (control: Control, { page }: Work) => entryNameOf(page, control) ?? control.name

const subjectOf = (control: Control, work: Work) => {
  const entryName = entryNameOf(work.page, control)
  if (entryName) return entryName
  const name = withoutMarks(control.name)
  const known = knownFor(control, work)
  return known ? instead(name, known) : subjectFor(name, work.turn.system)
}

/** The profile says it, though not to the day, which the page wants: it is worth a question, but one only. */
const lacksDay = (control: Control, work: Work) =>
  daysFor(control, knownFor(control, work), work.turn.steps).length > 0 &&
  timesAsked(work.turn, subjectOf(control, work)) === 0

/** The site would refuse it. */
const isMisfit = (control: Control) => control.value !== '' && !fits(control, control.value)

/** It holds something that can't be sent. */
const isRefused = (control: Control, { turn }: Work) =>
  isMisfit(control) || refusalAt(control, turn.steps) !== ''

const rangeOf = ({ least, most }: NonNullable<Control['length']>) => `${least}-${most}字`

/** What the user has been told and has left so: by then only they can make it fit. */
export const misfitsOn = ({ controls }: FormPage): string =>
  controls
    .filter((one) => isField(one) && (isMisfit(one) || one.isInvalid))
    .map((one) => {
      const { name, value, length } = one
      const fault =
        length && isMisfit(one)
          ? `网页要写${rangeOf(length)}，现在是${value.length}字`
          : `网页不接受「${value}」`
      return `「${withoutMarks(name)}」${fault}，不改投不出去。`
    })
    .join('')

const isUnsaid = (control: Control, work: Work) =>
  isEmpty(control) &&
  (isDemanded(work.page, control) || lacksDay(control, work)) &&
  (!work.answer(control) || isGivenUp(work, control))

/** Other forms ask for it, too, and nobody has told it: what the page has set by itself is no answer. */
const isPagesOwn = (control: Control, work: Work) =>
  isPreset(control) &&
  placesFor(control.name).length > 0 &&
  work.answer(control) === '' &&
  !isFilledBefore(work.turn) &&
  timesAsked(work.turn, subjectOf(control, work)) === 0

/** Each name once, and nothing that another answer on the card says as well. */
function findMissing(work: Work): Control[] {
  const { page, turn } = work
  const isMissing = (control: Control) =>
    (isRefused(control, work) || isUnsaid(control, work)) &&
    timesAsked(turn, subjectOf(control, work)) <
      (isRefused(control, work) || !control.required ? 1 : MOST_ASKED)
  const missing = page.controls.filter(
    (control) =>
      !isCode(control) &&
      control.name !== '' &&
      (isPreset(control)
        ? isPagesOwn(control, work)
        : (isField(control) || (control.role === 'boxes' && control.required)) &&
          isMissing(control)),
  )
  const placeOf = ({ name }: Control) => placesFor(name)[0]
  const hasId = missing.some((one) => placeOf(one) === 'basic_info.ID_number')
  return missing.filter(
    (control, at) =>
      missing.findIndex((other) => nameOf(other, work) === nameOf(control, work)) === at &&
      !(hasId && isInIdNumber(placeOf(control))),
  )
}

/** Each of its lists has only a part of the answer. */
const hasNoOptions = (control: Control, { page }: Work) =>
  isInSteps(page, control) || isDateInLists(page, control) || isBirthday(control)
const isBirthday = ({ name }: Control) => placesFor(name).includes('basic_info.date_of_birth')

/** Lists that have yet to show what they offer. */
function lookInto(missing: Control[], work: Work) {
  const { turn } = work
  const closed = missing.filter(
    (one) =>
      !isRefused(one, work) &&
      !isPreset(one) &&
      !hasNoOptions(one, work) &&
      !isLookedAt(turn.steps, one) &&
      optionsOf(one, work).length === 0,
  )
  const actions = closed.map(({ ref }) => ({ type: 'options', ref }))
  return actions.length > 0 && call('act', { actions })
}

/** A list may ask in words how soon a day is that the profile tells. */
function fillSpans(missing: Control[], work: Work) {
  const { turn, answer } = work
  const actions = missing.flatMap((control) => {
    const span = spanFor(optionsOf(control, work), answer(control), turn.now)
    const isTried = turn.steps.some(({ input }) => JSON.stringify(input).includes(`"${span}"`))
    return span && !isTried ? stepTo(control, span) : []
  })
  return actions.length > 0 && call('act', { actions })
}

const ASKS_DAY = /日期|时间|何时|什么时候/

/** Goes without saying where there are several. */
const UNKNOWN = '档案里没有这项资料。'
const INSISTS = '你跳过了这一项，但网页必须填写，不填就投不了。'

function reasonFor(control: Control, work: Work): string {
  const known = knownFor(control, work)
  const { length, value } = control
  if (length && isMisfit(control)) {
    return `网页要写${rangeOf(length)}，现在是${value.length}字。`
  }
  const refusal = refusalAt(control, work.turn.steps)
  if (refusal) return `网页提示：${refusal}`
  if (monthBeside(control, work) || daysFor(control, known, work.turn.steps).length > 0) {
    return `网页要具体到日，档案里只写到月：${known}。`
  }
  if (isNoDay(control, known)) return `这里要填具体日期，档案里写的是「${known}」。`
  const refused = known && `网页没有接受「${known}」，`
  if (isDateInLists(work.page, control) || isBirthday(control)) {
    return `${refused}请写完整的日期，例如 2004-09-18。`
  }
  if (refused && optionsOf(control, work).length > 0) return `${refused}请按网页上的选项回答。`
  if (refused)
    return `${refused}${ASKS_DAY.test(control.name) ? '请写日期，例如 2027-07-01。' : '请换个写法。'}`
  const skipped = `「${subjectOf(control, work)}」应该怎么填？\n${SKIPPED}`
  if (work.turn.said.some((text) => text.includes(skipped))) return INSISTS
  const unclear = work.told(control) === '' && work.form.wordsFor(work.words, control).at(-1)
  if (unclear) return `你说的「${unclear}」没有填进去，请直接回答。`
  if (work.isToBeEmpty(control)) return '你想让它空着，但网页必须填写，不填就投不了。'
  if (control.takes === 'address') return '这里只能填网址，例如 https://example.com。'
  if (isPreset(control) && value !== '') return `网页预设的是「${value}」。`
  if (!isInSteps(work.page, control)) return UNKNOWN
  const said = answerFor(control.name, work.profile)
  return `网页要一级一级地选，请写全，例如「陕西省西安市碑林区」。${said && `现在只有「${said}」。`}`
}

/** Whoever thinks in 元 would write ten thousand times as much. */
function detailFor(control: Control, work: Work): string {
  const reason = reasonFor(control, work)
  const { unit, length } = control
  const rules = [
    unit && `网页上的单位是「${unit}」。`,
    length && !isMisfit(control) && `网页要写${rangeOf(length)}。`,
  ].filter(Boolean)
  return rules.length > 0 ? [reason === UNKNOWN ? '' : reason, ...rules].join('') : reason
}

function keptFor(control: Control, work: Work): string | undefined {
  if (entryNameOf(work.page, control)) return OTHER_FACTS
  return knownFor(control, work)
    ? keptInstead(
        control.name,
        hasNoOptions(control, work) || optionsOf(control, work).length === 0,
      )
    : keptAs(control.name, work.turn.system)
}

const questionFor = (control: Control, work: Work) => ({
  id: nameOf(control, work),
  question: `「${subjectOf(control, work)}」应该怎么填？`,
  header: relativeIn(control.name),
  detail: detailFor(control, work),
  keepAs: keptFor(control, work),
  // To be cut or gone on with.
  ...(isMisfit(control) && { draft: control.value }),
  ...(!hasNoOptions(control, work) && offer(optionsOf(control, work))),
  ...(control.role === 'boxes' && { multiSelect: true }),
})

/** What its user has typed into the page by themselves other forms may want, too: they decide on the next card. */
function offerOwn({ page, turn, profile }: Work) {
  const typed = new Map(byHandIn(turn).map((one) => [one.label, one]))
  return [...typed.values()].flatMap(({ label, value, change }) => {
    const control = page.controls.find((one) => isField(one) && captionOf(one.name) === label)
    const name = withoutMarks(control?.name ?? '')
    const [place, known] = [keptAs(name, turn.system), answerFor(name, profile)]
    const isKnown = lettersOf(known) === lettersOf(value) || (known && isOfOpening(place ?? ''))
    if (!control || change || !place || isKnown || timesAsked(turn, name) > 0) return []
    const detail = `你在网页上填的是「${value}」${known && `，档案里是「${known}」`}。`
    const keepAs = place
    return [{ id: control.name, question: `「${name}」应该怎么填？`, detail, keepAs, draft: value }]
  })
}

export function askForMissing(work: Work) {
  if (work.has('ask_user_question')) return undefined
  const promises = askForPromises(work)
  const missing = findMissing(work).slice(0, MOST_QUESTIONS - promises.length)
  const step = lookInto(missing, work) || fillSpans(missing, work)
  if (step) return step
  const asked = missing.map((control) => questionFor(control, work))
  const told = asked.map(({ detail, ...rest }) =>
    asked.length > 1 && detail === UNKNOWN ? rest : { ...rest, detail },
  )
  if (told.length + promises.length === 0) return undefined
  const own = offerOwn(work).filter((one) => !told.some(({ id }) => id === one.id))
  const questions = [...told, ...own, ...promises].slice(0, MOST_QUESTIONS)
  return call('ask_user_question', { questions })
}
