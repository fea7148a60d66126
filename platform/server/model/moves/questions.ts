import { call, say } from '@/platform/server/model/chat-request'
import { lettersOf, stepTo } from '@/platform/server/model/page/choosing'
import {
  type Complaint,
  complaintsOn,
  namedIn,
  remarksOn,
  saidToUser,
} from '@/platform/server/model/page/complaints'
import { closerOn, findConsent, stepsFor } from '@/platform/server/model/page/consent'
import { type Control, type FormPage, isAnswerable } from '@/platform/server/model/page/form-page'
import { speaksAgainst } from '@/platform/server/model/page/last-step'
import { changesIn } from '@/platform/server/model/user/by-hand'
import { instead, keptAs, keptInstead, subjectFor } from '@/platform/server/model/user/form-answers'
import { factIn } from '@/platform/server/profiles/facts'
import { captionOf } from '@/platform/server/profiles/form-captions'
import { OTHER_FACTS } from '@/platform/server/profiles/form-places'
import { stepHead, stepTexts } from '@/web/model/agents/model-texts'
import { isDenial } from '@/web/model/applications/spoken-choice'
import { isWay } from './ways-on'
import {
  MOST_TRIES,
  type Work,
  isCode,
  isEmpty,
  offer,
  withoutMarks,
  timesAsked,
  timesTried,
  MOST_QUESTIONS,
} from './work'

/** Nobody but the user knows whether it was them. */
export function askWhoChanged({ turn, has }: Work) {
  const changes = changesIn(turn, 'before').filter(
    ({ name }) => !/验证码/.test(name.replaceAll(/\s/g, '')),
  )
  if (changes.length === 0 || has('ask_user_question')) return undefined
  const questions = changes.map(({ name, was, now }) => ({
    id: name,
    question: `「${name}」应该怎么填？`,
    detail: `填好以后变了：之前是「${was}」，网页上现在是「${now}」。`,
    ...offer([was, now].filter(Boolean)),
  }))
  return call('ask_user_question', { questions })
}

/** No answer in a field changes that. */
const OF_FILE = /文件|附件|\.(pdf|docx?|png|jpe?g)\b|\d\s?[MK]B\b/i
const WANTS_MORE =
  /[请须要](填|选|输|上传|勾|补|完善)|必[填选]|[为是]空|空[着白]|完整|缺少|遗漏|[没未][填选写]|required/i

/**
 * A site that names no field may want any that is blank, unless it only thanks. `isSent`: it has the form, and
 * says no to it in many ways.
 */
function blanksOn(page: FormPage, isSent: boolean): Complaint[] {
  const isAgainst = (text: string) => speaksAgainst(text) || /[请填选]/.test(text)
  const isOfBlank = (one: string) =>
    !OF_FILE.test(one) && (isSent ? WANTS_MORE.test(one) : isAgainst(one))
  const text = remarksOn(page).find(isOfBlank)
  const isBlank = (one: Control) => isAnswerable(one) && isEmpty(one) && !isCode(one)
  return text ? page.controls.filter(isBlank).map((control) => ({ control, text })) : []
}

/** What the site says beside a field once one wants to go on, its user answers. */
export function askForRefused(
  { turn, page, has, answer }: Work,
  said: string[] = [],
  isSent = false,
) {
  if (has('ask_user_question')) return undefined
  const told = [...saidToUser(turn), ...said].flatMap((text) => namedIn(text, page))
  const named = [...complaintsOn(page), ...told]
  const complaints = named.length > 0 ? named : blanksOn(page, isSent)
  // Another form may have had them correct it meanwhile.
  const corrected = complaints.flatMap(({ control }) => {
    const value = answer(control)
    const isOther = value !== '' && lettersOf(value) !== lettersOf(control.value)
    return isOther && timesTried(turn.steps, control) === 0 ? stepTo(control, value) : []
  })
  if (corrected.length > 0) return call('act', { actions: corrected })
  const subjectOf = (control: Control) => {
    const name = withoutMarks(control.name)
    return isEmpty(control) ? subjectFor(name, turn.system) : instead(name, control.value)
  }
  // What they have answered already is for them to see to on the page.
  const isNews = ({ control }: Complaint, at: number, all: Complaint[]) =>
    !isCode(control) &&
    all.findIndex((one) => one.control.name === control.name) === at &&
    timesAsked(turn, subjectOf(control)) === 0
  const questions = complaints.filter(isNews).map(({ control, text }) => ({
    id: control.name,
    question: `「${subjectOf(control)}」应该怎么填？`,
    detail: `网页提示：${text}`,
    keepAs: isEmpty(control)
      ? keptAs(control.name, turn.system)
      : keptInstead(control.name, control.options.length === 0),
    ...offer(control.choices?.map(({ name }) => name) ?? control.options),
    ...(control.role === 'boxes' && { multiSelect: true }),
  }))
  return questions.length > 0
    ? call('ask_user_question', { questions: questions.slice(0, MOST_QUESTIONS) })
    : undefined
}

/** A site may have something against a field that stands on an earlier page. */
export function askForFieldBehind({ turn, approved, has }: Work, said: string[]) {
  const found = said.flatMap((text) => {
    const field = approved?.fieldIn(text)
    return field ? [{ ...field, text }] : []
  })
  const questions = found.map(({ label, value, text }) => ({
    id: label,
    question: `「${instead(label, value)}」应该怎么填？`,
    detail: `网页提示：${text}`,
    keepAs: keptInstead(label, true),
  }))
  const isAsked = questions.some(({ question }) => turn.said.some((one) => one.includes(question)))
  return questions.length > 0 && !isAsked && !has('ask_user_question')
    ? call('ask_user_question', { questions })
    : undefined
}

const DECLINED = new RegExp(stepHead('click', '不(?:同意|接受)[^」]*') + stepTexts.done)
const AGREES_NOW = /^(?:我)?(?:同意|接受)[了吧]?[。！]?$/

/** Without its statement a site takes no application: whoever has declined it may think again. */
export function leaveDeclined({ turn }: Work) {
  if (!turn.steps.some(({ result }) => DECLINED.test(result))) return undefined
  const asked = turn.said.flatMap((text) => [...text.matchAll(/「([^」\n]+)」是否同意？\n不/g)])
  const name = asked.at(-1)?.[1] ?? '网站的声明'
  return say(`你没有同意「${name}」，网站不会接受申请，我先停在这里。改变主意的话，回复「同意」。`)
}

/** What a site wants agreed to before it takes anything is the user's to decide, once for each employer. */
export function consent({ turn, page, words, profile }: Work) {
  const asked = findConsent(turn, page)
  const closer = asked ? undefined : closerOn(turn, page)
  if (closer && timesTried(turn.steps, closer) < MOST_TRIES) {
    return call('act', { actions: [{ type: 'click', ref: closer.ref }] })
  }
  if (!asked) return undefined
  // Some have a box for it, and a button that only leads on.
  const isAgreed = asked.boxes.length > 0 && asked.boxes.every(({ checked }) => checked)
  const said =
    isAgreed || AGREES_NOW.test(turn.userText)
      ? '同意'
      : words.findLast(({ label }) => label.endsWith(captionOf(asked.title)))?.value
  const kept = factIn(profile, { place: OTHER_FACTS, name: asked.name })
  // Whoever has declined it for one opening is asked again for the next.
  const decision = said ?? (isDenial(kept) ? '' : kept)
  const actions = stepsFor(asked, decision, asked.buttons.findLast(isWay))
  const pressed = asked.buttons.find(({ ref }) => ref === actions.at(-1)?.ref)
  // Some want their text read to its end before they let anybody agree.
  if (pressed && timesTried(turn.steps, pressed) >= MOST_TRIES) {
    const action = `点击${lettersOf(pressed.name)}`.slice(0, 20)
    return call('request_user_action', { kind: 'press', action, ref: pressed.ref })
  }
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
