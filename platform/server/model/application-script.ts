import { type ScriptReply, type Step, type TurnView, call, say } from './chat-request'
import { leaveLost } from './moves/answered'
import { answersFor, isOutdatedIn } from './moves/field-answers'
import { lastWord } from './moves/last-word'
import { phases } from './moves/phases'
import { withoutQuestion, withWordsAsked } from './moves/ways-on'
import { type Work } from './moves/work'
import { openEntryOn, withoutSpare } from './page/entry-dialog'
import { openPart } from './page/form-entries'
import { type FormPage, readForm } from './page/form-page'
import { withRelatives } from './page/form-rows'
import { refusalOfSecond } from './page/last-step'
import { findTold } from './page/told-fields'
import { approvedCardIn } from './user/approved-card'
import { byHandIn } from './user/by-hand'
import { answersIn } from './user/card-answers'
import { profileIn } from './user/form-answers'
import { namedAnswer } from './user/named-answers'
import { wishesIn, wishesSaid } from './user/wishes'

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
  const views = given.steps.map(({ result }) => readForm(result))
  const whole = views.findLast(Boolean)
  const unseen = given.steps.slice(views.findLastIndex(Boolean) + 1)
  const failures = unseen.filter(({ name }) => name === 'observe')
  // A page that was there may be on its way to the next.
  if (failures.length > (whole ? 1 : 0)) {
    const failure = failures.at(-1)!.result
    return leaveLost({ turn: given, inCloud }) || say(`暂时看不到网页：${failure}`)
  }
  if (!whole) return call('observe')
  const steps = sinceOpened(given.steps, whole)
  const turn = { ...given, steps }
  const last = steps.at(-1)
  // What an action answers may name the changes only.
  const hasMoved = /^(act|tabs|submit_application)$/.test(last?.name ?? '')
  if (hasMoved && !readForm(last!.result)) return call('observe')
  const profile = profileIn(system)
  const entry = openEntryOn(whole, profile, steps)
  const part = entry?.page ?? withoutSpare(openPart(whole), profile, steps)
  const shown = withoutQuestion(withRelatives(part), steps)
  const page = withWordsAsked(shown, turn, profile)
  const approved = approvedCardIn(turn)
  const form = findTold(steps, page)
  const answered = namedAnswer(turn, form.fields)
  const wishes = answered ? [answered] : wishesIn(userText, form.fields, said.at(-2))
  const news = [...wishes, ...answersIn(steps)]
  const byHand = byHandIn(turn)
  const before = said.filter((text) => text !== userText)
  const words = [...wishesSaid(before, form.fields), ...byHand, ...news]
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
  for (const move of Object.values(phases).flat()) {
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
