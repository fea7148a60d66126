import { call, type Step, type TurnView } from '@/platform/server/model/chat-request'
import { isOffered, lettersOf, stepsToEmpty, stepTo } from '@/platform/server/model/page/choosing'
import { isLookedAt, offeredFor } from '@/platform/server/model/page/complaints'
import { entryListsOn, isOfTexts } from '@/platform/server/model/page/entry-lists'
import { ADDS_JOB, ADDS_SCHOOL, findGap } from '@/platform/server/model/page/form-entries'
import {
  type Control,
  type FormPage,
  isAnswerable,
  isField,
  isPreset,
} from '@/platform/server/model/page/form-page'
import { isEmployer, isSchool } from '@/platform/server/model/page/form-rows'
import { spanFor } from '@/platform/server/model/page/how-soon'
import { needsList, optionFor } from '@/platform/server/model/page/option-for'
import { changesIn } from '@/platform/server/model/user/by-hand'
import { valueAt } from '@/platform/server/profiles/facts'
import { stepHead, stepTexts } from '@/web/model/agents/model-texts'
import { holdsLaterWish, remarkOn } from './narrowed'
import {
  MOST_TRIES,
  type Work,
  isEmpty,
  isGivenUp,
  mayMend,
  timesTried,
  withoutMarks,
} from './work'

/** What the user has approved, where a form that is filled in anew holds something else. */
function otherOnCard(control: Control, { approved, isUnshown }: Work): string | undefined {
  const { name, value } = control
  const onCard = approved?.isLost && !isUnshown(control) && approved.valueOf(name)
  return onCard && value !== '' && value !== onCard ? onCard : undefined
}

/** Some sites write 2004-9-18. */
const isSameDay = (...days: string[]) =>
  days.every((day) => /^\d{4}[-/]\d{1,2}[-/]\d{1,2}$/.test(day)) &&
  new Set(days.map((day) => day.split(/\D/).map(Number).join())).size === 1

/** "英语六级" is all that a list takes of "英语六级 568", and 2004-09 all that some take of a day. */
const isCutOff = ({ value, takes }: Control, known: string) =>
  takes !== 'day' && known.startsWith(value) && !/^[\s、，]/.test(known.slice(value.length))

/** Somebody stopped in the middle of it, or the user wants it otherwise. */
function isWrong(control: Control, work: Work): boolean {
  const { answer, told, isNews, mayCorrect, form, turn } = work
  const { value } = control
  if (otherOnCard(control, work) || isOverwritten(turn, control)) return true
  if (work.isOutdated(control) && timesTried(turn.steps, control) === 0) return true
  const wanted = answer(control)
  // "430405 2002…" has its spaces until its user says otherwise.
  const isSaid = isNews(control) && value !== wanted && !form.isDone(control)
  if ((lettersOf(value) === lettersOf(wanted) && !isSaid) || wanted === '') return false
  if (isSameDay(value, wanted)) return false
  // What a site has chosen or read out of a résumé gives way to the profile, and its own scale to that of a known score.
  const isChosen = control.isPart || (control.options.length > 0 && isOffered(control, wanted))
  const isSites = work.entry?.known || isChosen || /满分/.test(control.name)
  if (isSites && mayMend(work) && timesTried(turn.steps, control) === 0) return true
  return (
    (isCutOff(control, wanted) && !control.options.includes(value)) ||
    (timesTried(turn.steps, control) > 0 && holdsLaterWish(control, work)) ||
    (told(control) !== '' && mayCorrect(control) && !form.isDone(control))
  )
}

/** What a page has set by itself gives way to what is known, as long as nobody has seen the form filled in. */
function isPresetWrong(control: Control, work: Work): boolean {
  const { answer, told, isNews, form, turn } = work
  if (otherOnCard(control, work)) return true
  const wanted = answer(control)
  const isSame = wanted === control.value || parseFloat(wanted) === parseFloat(control.value)
  if (wanted === '' || isSame || form.isDone(control)) return false
  const isUntouched = timesTried(turn.steps, control) === 0 && mayMend(work)
  // How a painted switch stands is only to be seen: whoever fills it in looks.
  // A page that was opened anew has lost what its user had said of it.
  const isSaid = isNews(control) || told(control) !== ''
  return isSaid || (isUntouched && (control.value !== '' || control.role === 'switch'))
}

/** What its user wants empty; what they have typed there since stays. */
function emptied({ page, turn, isToBeEmpty, mayCorrect, isOutdated, answer }: Work) {
  const isDue = (one: Control) =>
    isToBeEmpty(one) ? mayCorrect(one) : isOutdated(one) && answer(one) === ''
  return page.controls
    .filter((one) => isAnswerable(one) && timesTried(turn.steps, one) === 0 && isDue(one))
    .flatMap(stepsToEmpty)
}

function isToFill(control: Control, work: Work): boolean {
  if (isPreset(control)) return isPresetWrong(control, work)
  // Boxes that answer one question are ticked as their user says, or has said to another form.
  const isKnown = () => mayMend(work) && isOffered(control, work.answer(control))
  const isMeant =
    isField(control) || (isAnswerable(control) && (work.told(control) !== '' || isKnown()))
  return isMeant && (isEmpty(control) || isWrong(control, work))
}

/** "改成党员" names no field: lists tell what they offer only once they are asked. */
export function lookForAnswer({ turn, page, form, wishes }: Work) {
  const isLost = wishes.some(
    ({ label, value, change }) => !change && label === value && !form.isSeen(label),
  )
  const closed = page.controls.filter(
    (one) => one.role === 'combobox' && one.options.length === 0 && !isLookedAt(turn.steps, one),
  )
  const actions = closed.map(({ ref }) => ({ type: 'options', ref }))
  return isLost && actions.length > 0 && call('act', { actions })
}

export function fill(work: Work) {
  const { page, answer } = work
  const fields = [...page.controls, ...page.rows]
  const due = fields.filter((one) => isToFill(one, work) && !isGivenUp(work, one))
  const remarks = new Set(due.map((control) => remarkOn(control, answer(control), work)))
  const news = [...remarks].filter((one) => !work.turn.remarks.some((text) => text.includes(one)))
  const actions = due.flatMap((control) => {
    const value = otherOnCard(control, work) ?? answer(control)
    const { steps, now } = work.turn
    const isRefused = timesTried(steps, control) > 0 && isEmpty(control)
    const offered = offeredFor(control, steps)
    const span = spanFor([...control.options, ...offered], value, now)
    if (needsList(control, value) && !isLookedAt(steps, control)) {
      return [{ type: 'options', ref: control.ref }]
    }
    return stepTo(control, span ?? optionFor(control, value, offered, isRefused))
  })
  const all = [...emptied(work), ...actions]
  return all.length > 0 && call('act', { actions: all.slice(0, 60) }, news.join(''))
}

/** Lists from whose level on a form means it. */
const BEFORE_COLLEGE = /高中|中专|初中/

const ADDS_ROW = /^\[?[+＋]?\s*(添加|新增|增加)一?[行条项]\]?$/

/** Of several tables with a button for one more row: that below the caption of what it is about. */
function rowButtonFor(about: RegExp, { text, controls }: FormPage): Control | undefined {
  const lines = text.split('\n')
  return controls.find(({ ref, name }) => {
    const at = lines.findIndex((line) => line.startsWith(`[${ref}] `))
    const caption =
      lines.slice(0, at).findLast((line) => /^- .*经[历验]|^- .*实践/.test(line)) ?? ''
    return ADDS_ROW.test(name.trim()) && about.test(caption)
  })
}

/** What the profile tells of and its user would add: a list that has no entry yet, or fewer. */
export function addKnown({ turn, page, whole, profile }: Work) {
  const buttonFor = (adds: RegExp) =>
    page.controls.find(({ role, name }) => role === 'button' && adds.test(name))
  const [jobs, schools] = [isEmployer, isSchool].map((is) => page.controls.filter(is).length)
  const isKnown = (place: string, rows: number) => valueAt(profile, place, rows) !== ''
  const level = valueAt(profile, 'education_background.education_level', schools)
  // A list without fields for its first school has its entries written elsewhere.
  const hasSchool =
    schools! > 0 && !BEFORE_COLLEGE.test(level) && isKnown('education_background.school', schools!)
  const due = [
    {
      add: buttonFor(ADDS_SCHOOL) ?? rowButtonFor(/教育|学习/, page),
      rows: schools!,
      isDue: hasSchool,
    },
    {
      add: buttonFor(ADDS_JOB) ?? rowButtonFor(/实习|工作/, page),
      rows: jobs!,
      isDue: isKnown('work_experience.company', jobs!),
    },
  ]
  // What is written in a dialog is seen to as its list says.
  const isOther = (add: Control) =>
    entryListsOn(whole).some((one) => one.add === add && isOfTexts(one))
  // One that opens a page of its own, or nothing, isn't pressed again.
  const next = due.find(
    ({ add, rows, isDue }) => isDue && add && !isOther(add) && timesTried(turn.steps, add) <= rows,
  )
  return next?.add && call('act', { actions: [{ type: 'click', ref: next.add.ref }] })
}

/** A list gets the entry that it may not do without, or what that lacks: its fields are filled in like any others. */
export function addEntry({ turn, whole }: Work) {
  const list = findGap(whole)
  if (!list || list.keep) return undefined
  const { add } = list
  // Something may have lain over it.
  const isDone = ({ result }: Step) =>
    !result.includes(stepHead('click', add.name) + stepTexts.failed)
  const isPressed = timesTried(turn.steps.filter(isDone), add) > 0
  if (isPressed || timesTried(turn.steps, add) >= MOST_TRIES) return undefined
  return call('act', { actions: [{ type: 'click', ref: add.ref }] })
}

export function keepEntry({ turn, whole }: Work) {
  const keep = findGap(whole)?.keep
  const isOpen = keep && timesTried(turn.steps, keep) < MOST_TRIES
  return isOpen && call('act', { actions: [{ type: 'click', ref: keep.ref }] })
}

/** The page has written over it, and still holds that. */
const isOverwritten = (turn: TurnView, { name, value }: Control): boolean =>
  changesIn(turn, 'now').some((one) => one.name === withoutMarks(name) && one.now === value)
