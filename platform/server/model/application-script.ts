import { captionOf } from '@/platform/server/profiles/form-captions'
import { cardHead, taskTexts } from '@/web/model/agents/model-texts'
import { askForCode, logInByCode, login } from './application-login'
import { askWhoChanged, consent, leaveDeclined } from './application-questions'
import {
  askForCorrection,
  declare,
  handOver,
  leaveAnswered,
  leaveGivenUp,
  leaveLost,
  leaveRefused,
  leaveUnanswered,
  leaveUnclear,
  submit,
  succeeded,
} from './application-sending'
import { type Work } from './application-work'
import { approvedCardIn } from './approved-card'
import { awaitReading, confirm, pressOwn } from './asking-approval'
import { byHandIn } from './by-hand'
import { tickCertificates } from './certificates'
import { type ScriptReply, type Step, type TurnView, call, readRecord, say } from './chat-request'
import { answerTo } from './conversation-script'
import { openEntryOn } from './entry-dialog'
import { confirmRemoval, keepOpenEntry, mendEntries, removeAsked } from './entry-mending'
import { answersFor, isOutdatedIn } from './field-answers'
import { addEntry, addKnown, fill, keepEntry } from './filling'
import { profileIn } from './form-answers'
import { openPart } from './form-entries'
import { type FormPage, readForm } from './form-page'
import { withRelatives } from './form-rows'
import {
  answerToUser,
  awaitForm,
  backToOpening,
  goBack,
  leavePress,
  nextPage,
  openForm,
  toStart,
  tryWays,
} from './form-steps'
import { upload, uploadKnown } from './form-uploads'
import { refusalOfSecond } from './last-step'
import { lastWord } from './last-word'
import { askForMissing } from './missing-answers'
import { namedAnswer } from './named-answers'
import { promise } from './promises'
import { findTold } from './told-fields'
import { withoutQuestion, withWordsAsked } from './ways-on'
import { asMeant, type Wish, wishesIn, wishesSaid } from './wishes'

/** The page shows nothing any more that the earlier to-do asked for. */
function resolved({ turn, has }: Work) {
  const wasAsked =
    turn.system.includes(taskTexts.todo) && !turn.system.includes(cardHead({ status: 'pending' }))
  return wasAsked && !has('resolve_user_action') && call('resolve_user_action')
}

const moves = [
  pressOwn,
  leavePress,
  succeeded,
  leaveLost,
  leaveAnswered,
  leaveRefused,
  leaveUnanswered,
  leaveGivenUp,
  logInByCode,
  login,
  leaveUnclear,
  promise,
  submit,
  handOver,
  consent,
  leaveDeclined,
  openForm,
  toStart,
  confirmRemoval,
  fill,
  tickCertificates,
  uploadKnown,
  removeAsked,
  mendEntries,
  addEntry,
  addKnown,
  goBack,
  answerToUser,
  askForCorrection,
  askForMissing,
  keepOpenEntry,
  keepEntry,
  askWhoChanged,
  upload,
  declare,
  (work: Work) => askForCode(work),
  nextPage,
  resolved,
  awaitReading,
  confirm,
  awaitForm,
  tryWays,
  backToOpening,
]

/** What was answered on cards in this very turn. */
const answersIn = (steps: Step[]): Wish[] =>
  steps
    .filter(({ name }) => name === 'ask_user_question')
    .flatMap(({ result }) => {
      const { answers } = readRecord(result)
      if (!Array.isArray(answers)) return []
      return asMeant(
        answers.map((one: { id: string }) => ({
          label: captionOf(one.id),
          value: answerTo(JSON.stringify({ answers: [one] })) ?? '',
        })),
      )
    })

/** Its numbers mean other elements in the next document. */
function forgetRefs({ input, ...step }: Step): Step {
  const { actions } = input
  const all = Array.isArray(actions) ? (actions as object[]) : []
  return { ...step, input: { ...input, actions: all.map((one) => ({ ...one, ref: '' })) } }
}

/** What was done on pages that have been left since says nothing of the fields of this one. */
function sinceOpened(steps: Step[], { url }: FormPage): Step[] {
  const urls = steps.map(({ result }) => readForm(result)?.url)
  const other = urls.findLastIndex((one) => one !== undefined && one !== url)
  const opened = other < 0 ? -1 : urls.indexOf(url, other)
  return steps.map((step, at) => (at <= opened && step.name === 'act' ? forgetRefs(step) : step))
}

/** Stands in for the model of an application's agent. */
export function applicationScript(given: TurnView): ScriptReply {
  const { system, userText, mayCall, tools, said } = given
  if (!mayCall) return lastWord(given)
  const inCloud = tools.has('submit_application')
  const whole = given.steps.map(({ result }) => readForm(result)).findLast(Boolean)
  if (!whole) {
    const failure = given.steps.at(-1)?.result
    if (!failure) return call('observe')
    return leaveLost({ turn: given, inCloud }) || say(`暂时看不到网页：${failure}`)
  }
  const steps = sinceOpened(given.steps, whole)
  const turn = { ...given, steps }
  const last = steps.at(-1)
  // What an action answers may name the changes only.
  const hasMoved = /^(act|tabs|submit_application)$/.test(last?.name ?? '')
  if (hasMoved && !readForm(last!.result)) return call('observe')
  const profile = profileIn(system)
  const entry = openEntryOn(whole, profile, steps)
  const shown = withoutQuestion(withRelatives(entry?.page ?? openPart(whole)), steps)
  const page = withWordsAsked(shown, turn, profile)
  const approved = approvedCardIn(turn)
  const form = findTold(steps, page)
  const names = form.names
  const answered = namedAnswer(turn, names)
  const wishes = answered ? [answered] : wishesIn(userText, names, said.at(-2))
  const news = [...wishes, ...answersIn(steps)]
  const byHand = byHandIn(turn)
  const before = said.filter((text) => text !== userText)
  const words = [...wishesSaid(before, names), ...byHand, ...news]
  const known = { turn, page, entry, form, approved, words, byHand, news, profile }
  const work: Work = {
    turn,
    page,
    whole,
    entry,
    form,
    wishes,
    inCloud,
    approved,
    words,
    profile,
    ...answersFor(known),
    isOutdated: isOutdatedIn(known),
    has: (tool) => steps.some(({ name }) => name === tool),
  }
  for (const move of moves) {
    const reply = move(work)
    if (reply) return reply
  }
  const refusal = refusalOfSecond(page)
  return say(
    refusal
      ? `网站显示「${refusal}」，不能再投一次。`
      : '这个页面上没有我能填写的表单。请打开申请页面后发送「继续」。',
  )
}
