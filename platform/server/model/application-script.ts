import { scoreFor } from '@/platform/server/profiles/exam-scores'
import { factIn, sparesFor, valueAt } from '@/platform/server/profiles/facts'
import { captionOf, writtenFor } from '@/platform/server/profiles/form-captions'
import { OTHER_FACTS } from '@/platform/server/profiles/form-places'
import { dayFor } from '@/platform/server/profiles/told-days'
import { stepsOf } from '@/platform/server/resumes/places'
import { askForCode, logInByCode, login } from './application-login'
import { askWhoChanged, consent, leaveDeclined } from './application-questions'
import {
  askBeforeCode,
  declare,
  handOver,
  leaveRefused,
  leaveUnanswered,
  leaveUnclear,
  submit,
  succeeded,
} from './application-sending'
import { isNoDay, MOST_TRIES, type Work, isEmpty, timesTried } from './application-work'
import { approvedCardIn } from './approved-card'
import { awaitReading, confirm } from './asking-approval'
import { tickCertificates } from './certificates'
import { type ScriptReply, type Step, type TurnView, call, readRecord, say } from './chat-request'
import { offeredFor } from './complaints'
import { answerTo } from './conversation-script'
import { openEntryOn } from './entry-dialog'
import { confirmRemoval, keepOpenEntry, mendEntries, removeAsked } from './entry-mending'
import { addEntry, addKnown, fill, keepEntry } from './filling'
import {
  answerFor,
  answerToEmployer,
  likelyAnswerFor,
  profileIn,
  spareAnswerFor,
} from './form-answers'
import { openPart } from './form-entries'
import { askedBy, type Control, readForm } from './form-page'
import { entryNameOf, rowOf, withRelatives } from './form-rows'
import {
  awaitForm,
  backToOpening,
  goBack,
  leavePress,
  nextPage,
  openForm,
  toStart,
} from './form-steps'
import { upload, uploadKnown } from './form-uploads'
import { lastWord } from './last-word'
import { askForMissing } from './missing-answers'
import { ANY, wishFor } from './option-for'
import { promise } from './promises'
import { findTold } from './told-fields'
import { type Wish, wishesIn } from './wishes'

/** The page shows nothing any more that the earlier to-do asked for. */
function resolved({ turn, has }: Work) {
  const wasAsked =
    turn.system.includes('之前交给用户的待办：') && !turn.system.includes('（等待确认）')
  return wasAsked && !has('resolve_user_action') && call('resolve_user_action')
}

const moves = [
  leavePress,
  succeeded,
  leaveRefused,
  leaveUnanswered,
  logInByCode,
  login,
  leaveUnclear,
  submit,
  handOver,
  consent,
  leaveDeclined,
  openForm,
  toStart,
  confirmRemoval,
  fill,
  tickCertificates,
  promise,
  uploadKnown,
  removeAsked,
  mendEntries,
  addEntry,
  addKnown,
  goBack,
  askForMissing,
  keepOpenEntry,
  keepEntry,
  askWhoChanged,
  upload,
  declare,
  askBeforeCode,
  (work: Work) => askForCode(work),
  nextPage,
  resolved,
  awaitReading,
  confirm,
  awaitForm,
  backToOpening,
]

/** What was answered on cards in this very turn. */
const answersIn = (steps: Step[]): Wish[] =>
  steps
    .filter(({ name }) => name === 'ask_user_question')
    .flatMap(({ result }) => {
      const { answers } = readRecord(result)
      if (!Array.isArray(answers)) return []
      return answers.map((one: { id: string }) => ({
        label: captionOf(one.id),
        value: answerTo(JSON.stringify({ answers: [one] })) ?? '',
      }))
    })

/** What the user has changed in the page by themselves, as the instructions tell it. */
const byHandIn = (system: string): Wish[] =>
  [...system.matchAll(/^「(.+)」= (".*")$/gm)].map(([, name = '', text = '']) => ({
    label: captionOf(name),
    value: JSON.parse(text) as string,
  }))

const KNOWN_REQUEST =
  /继续|好了|完成|已|上传|确认|填|检查|重试|提交|附上|改|换|应该是|应为|更新|档案|同意|接受|服从|可以/

/** Stands in for the model of an application's agent. */
export function applicationScript(turn: TurnView): ScriptReply {
  const { steps, system, userText, mayCall, tools, said, now } = turn
  if (!mayCall) return lastWord(turn)
  const inCloud = tools.has('submit_application')
  if (!inCloud && !KNOWN_REQUEST.test(userText) && wishesIn(userText).length === 0) {
    return say(
      '我没听懂要改哪里。可以告诉我哪一栏改成什么，例如「期望月薪改成8000」；发送「继续」，我就接着按档案填写。',
    )
  }
  const whole = steps.map(({ result }) => readForm(result)).findLast(Boolean)
  if (!whole) {
    const failure = steps.at(-1)?.result
    return failure ? say(`暂时看不到网页：${failure}`) : call('observe')
  }
  const last = steps.at(-1)
  // What an action answers may name the changes only.
  const isSent = last?.name === 'submit_application' && last.result.includes('已把申请发出')
  const hasMoved = last?.name === 'act' || last?.name === 'tabs' || isSent
  if (hasMoved && !readForm(last.result)) return call('observe')
  const profile = profileIn(system)
  const entry = openEntryOn(whole, profile, steps)
  const page = withRelatives(entry?.page ?? openPart(whole))
  const approved = approvedCardIn(turn)
  const form = findTold(steps, page)
  const names = form.names
  const wishes = wishesIn(userText, names)
  const news = [...wishes, ...answersIn(steps)]
  const byHand = byHandIn(system)
  const words = [...said.flatMap((text) => wishesIn(text, names)), ...byHand, ...news]
  /** Said of another form's list, it is one of several answers that would do. */
  const isSpareElsewhere = (control: Control, word: string) => {
    const offered = [...control.options, ...offeredFor(control, steps)]
    const isOffered = offered.some((one) => one.includes(word) || word.includes(one))
    return (
      !ANY.test(word) &&
      offered.length > 0 &&
      !isOffered &&
      sparesFor(profile, control.name).includes(word)
    )
  }
  const told = (control: Control) => {
    const word = form.wordsFor(words, control).at(-1) ?? ''
    if (isSpareElsewhere(control, word)) return ''
    const asked = askedBy(control)
    // "9月底" is in the year that the profile tells of that very job.
    const known = entryNameOf(page, control) ? ownAnswer(control) : answerFor(asked, profile)
    const shown = /^\d{4}-\d\d/.test(known) ? known : control.value
    const day = dayFor(control.name, word, shown, now)
    return writtenFor(asked, scoreFor(control.name, day))
  }
  const ownAnswer = (control: Control) => {
    if (entry?.known) return entry.answer(control)
    const { name, row, place } = rowOf(page, control)
    const own = entryNameOf(page, control)
    const exact = own && factIn(profile, { place: OTHER_FACTS, name: own })
    if (exact) return exact
    return place
      ? valueAt(profile, place, row)
      : answerFor(askedBy({ ...control, name }), profile, row)
  }
  const spareFor = ({ name }: Control) => spareAnswerFor(name, profile)
  const isNews = (control: Control) => form.wordsFor(news, control).length > 0
  const unshown = [...turn.unshown.flatMap((text) => wishesIn(text, names)), ...byHand, ...news]
  const isUnshown = (control: Control) => form.wordsFor(unshown, control).length > 0
  const work: Work = {
    turn,
    page,
    whole,
    entry,
    form,
    wishes,
    told,
    isToBeEmpty: (control) => form.isToBeEmpty(words, control),
    mayCorrect: (control) =>
      isNews(control) ||
      control.value === answerFor(askedBy(control), profile) ||
      form.wordsFor(words, control).includes(control.value),
    inCloud,
    isNews,
    isUnshown,
    approved,
    words,
    profile,
    answer(control) {
      if (form.isToBeEmpty(words, control)) return ''
      const { name, row, step, beside } = rowOf(page, control)
      const isOfUse = (one: Control) =>
        !isEmpty(one) || (rowOf(page, one).row > 0 && ownAnswer(one) !== '')
      if (beside.length > 0 && !beside.some(isOfUse)) return ''
      const known = isUnshown(control) || row > 0 ? undefined : approved?.valueOf(name)
      const isVain = timesTried(steps, control) >= MOST_TRIES
      const isRefused = isEmpty(control) && (isVain || isNoDay(control, answerFor(name, profile)))
      const spare = isRefused && !told(control) && spareFor(control)
      if (spare) return spare
      if (known === '') return ''
      const own = ownAnswer(control)
      const offered = offeredFor(control, steps)
      const isTaken = timesTried(steps, control) > 0
      const towns = [own, ...(own ? sparesFor(profile, name) : [])].join('、')
      const wish = wishFor(control, towns, offered, isTaken)
      const fact = wish === towns ? own : wish
      const kept = fact || answerToEmployer(name, system, profile)
      const likely = row > 0 ? '' : likelyAnswerFor(name, profile)
      const word = wishFor(control, told(control), offered, isTaken) || kept || (known ?? likely)
      return step === undefined ? word : (stepsOf(word)[step] ?? '')
    },
    spareFor,
    has: (tool) => steps.some(({ name }) => name === tool),
  }
  for (const move of moves) {
    const reply = move(work)
    if (reply) return reply
  }
  return say('这个页面上没有我能填写的表单。请打开申请页面后发送「继续」。')
}
