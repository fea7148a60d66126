import { factIn } from '@/platform/server/profiles/facts'
import { captionOf, writtenFor } from '@/platform/server/profiles/form-captions'
import { OTHER_FACTS } from '@/platform/server/profiles/form-places'
import { dayIn } from '@/platform/server/profiles/told-days'
import { isDoor, isPromise } from '@/web/model/form-words'
import { type ApprovedCard, approvedCardIn, isCleared } from './approved-card'
import { call, readRecord, say, type ScriptReply, type Step, type TurnView } from './chat-request'
import { type Complaint, complaintsOn, isSamePart, offeredFor } from './complaints'
import { findConsent, stepsFor, uncoveredAt } from './consent'
import { answerTo } from './conversation-script'
import { answerFor, instead, keptAs, profileIn, spareAnswerFor } from './form-answers'
import { findEmptyList, openPart } from './form-entries'
import { fileFor, isFileUnknown, isToBeReplaced, knownResume, replacementFor } from './form-files'
import { type Control, type FormPage, isField, readForm, refsOf } from './form-page'
import { rowOf } from './form-rows'
import { findSendButton, successOn } from './last-step'
import { optionFor, wishFor } from './option-for'
import { findTold, type Told } from './told-fields'
import { requestsIn, type Wish, wishesIn } from './wishes'

const MOST_TRIES = 2
/** More than any form has. */
const MOST_PAGES = 8

/** What an application's agent is at: the page it saw last and what the user has told it. */
interface Work {
  turn: TurnView
  page: FormPage
  /** With what lies under an open entry of a list. */
  whole: FormPage
  /** What the form should say: the user's word, or the profile's. */
  answer: (control: Control) => string
  /** What the user has answered where a page refused what the profile says. */
  spareFor: (control: Control) => string
  /** The user's alone. */
  told: (control: Control) => string
  form: Told
  /** What the user wants otherwise now. */
  wishes: Wish[]
  /** Said just now, or over what the agent has put there: what the user typed into the page stays. */
  mayCorrect: (control: Control) => boolean
  has: (tool: string) => boolean
  /** Said since the turn began. */
  isNews: (control: Control) => boolean
  approved: ApprovedCard | undefined
  /** All that the user has said of fields, the oldest first. */
  words: Wish[]
  profile: object
  /** The page stands on the server: its user only sees it, and the agent sends what is approved. */
  inCloud: boolean
}

const SENDS_CODE = /(获取|发送)验证码/
const isCode = ({ role, name }: Control) => role === 'textbox' && /验证码|短信码/.test(name)
/** A code that was typed is shown as little as a password. */
const isPassword = (control: Control) =>
  /密码/.test(control.name) || (control.value === '[密码]' && !isCode(control))
const isAtDoor = ({ controls }: FormPage) =>
  isDoor(controls.flatMap(({ role, name }) => (role === 'button' ? name : [])))
const saysNothing = (text: string) => !/[^请选择年月日时分期\s-]/.test(text)
const isEmpty = ({ value }: Control) => saysNothing(value)

function succeeded({ page, has }: Work) {
  const evidence = successOn(page)
  const isNew = evidence && !has('report_submission_success')
  return isNew && call('report_submission_success', { evidence, note: '网页显示投递成功' })
}

/** A site that lets its applicants in by a code sends it first; the user tells it to the page, not to us. */
function logInByCode({ turn, page, answer, inCloud }: Work) {
  const code = page.controls.find(isCode)
  const contact = page.controls.find(({ name }) => /手机|邮箱/.test(name) && !/验证码/.test(name))
  const isLogin = inCloud && isAtDoor(page) && !page.controls.some(isPassword)
  if (!isLogin || !code || !contact) return undefined
  const to = answer(contact)
  if (!to) return undefined
  if (contact.value !== to) {
    return call('act', { actions: [{ type: 'fill', ref: contact.ref, value: to }] })
  }
  const send = page.controls.find(({ name }) => SENDS_CODE.test(name))
  // After a slip the code that was sent still counts.
  const isSent = /验证码已经填进网页/.test(turn.userText)
  const by = /手机/.test(contact.name) ? 'sms' : 'email'
  const last = turn.steps.findLast(({ name }) => name === 'request_code')
  if (last) return call('request_user_action', { kind: 'login', action: '登录招聘网站' })
  const button = isSent ? undefined : send?.ref
  const letsIn = ({ role, name }: Control) => role === 'button' && /^登\s*录/.test(name)
  const enter = page.controls.find(letsIn)
  return call('request_code', {
    ref: code.ref,
    by,
    to,
    ...(button && { button }),
    ...(enter && { login: enter.ref }),
  })
}

const checks = {
  登录招聘网站: {
    checkResult: 'not_logged_in',
    nextStep: '在网页里填好手机号、密码和图形验证码，再点登录',
  },
  完成网站验证: {
    checkResult: 'verification_required',
    nextStep: '把滑块拖到拼图和缺口重合的位置，再点网页上的确认',
  },
  填写网页上的验证码: {
    checkResult: 'verification_required',
    nextStep: '在网页的验证码输入框里填上图片或短信里的验证码',
  },
}

/** Whoever has said to have done it learns why that was not enough. */
function askFor({ turn }: Work, kind: string, action: keyof typeof checks) {
  const isRepeated = turn.system.includes(`之前交给用户的待办：${action}`)
  return call('request_user_action', { kind, action, ...(isRepeated && checks[action]) })
}

function login(work: Work) {
  const { page } = work
  if (page.controls.some(isPassword) || /扫码登录|请先登录/.test(page.text)) {
    return askFor(work, 'login', '登录招聘网站')
  }
  const isBlocked =
    (isAtDoor(page) && page.controls.some(isCode)) || /拖动滑块|人机验证/.test(page.text)
  return isBlocked && askFor(work, 'captcha', '完成网站验证')
}

/** One within the form is typed last: most don't hold for long. */
function askForCode(work: Work) {
  const { page, answer, inCloud, has } = work
  const code = page.controls.find((control) => isCode(control) && control.value === '')
  if (!code) return undefined
  const send = page.controls.find(({ name }) => SENDS_CODE.test(name))
  const phone = page.controls.find((one) => isField(one) && /手机/.test(one.name) && !isCode(one))
  const to = phone && answer(phone)
  return inCloud && send && to && !has('request_code')
    ? call('request_code', { ref: code.ref, by: 'sms', to, button: send.ref })
    : askFor(work, 'captcha', '填写网页上的验证码')
}

/** Somebody had to stop between the press and the site's answer: nobody presses again but the user. */
function leaveUnclear({ turn }: Work) {
  if (!turn.userText.includes('点击过提交，结果不明')) return undefined
  const instructions =
    '已经点击过提交，但看不出官网是否已收到申请。请在网页上核对；没有收到的话，请自行提交，再告诉我。'
  return call('hand_over_submission', { instructions })
}

/** The page shows nothing any more that the earlier to-do asked for. */
function resolved({ turn, has }: Work) {
  const wasAsked =
    turn.system.includes('之前交给用户的待办：') && !turn.system.includes('（等待确认）')
  return wasAsked && !has('resolve_user_action') && call('resolve_user_action')
}

const isAgreement = ({ role, name, checked, required }: Control) =>
  role === 'checkbox' && !checked && isPromise(name, required)

const NO_BUTTON = '没有找到提交申请的按钮。请在网页上核对并提交，再告诉我。'

/** What the user has approved goes its way: declarations, the pages that are left, the last button. */
function submit(work: Work) {
  const { turn, page, answer, inCloud, approved } = work
  if (!inCloud || !approved || (approved.isLost && !isCleared(turn))) return undefined
  const isUnfilled = (one: Control) => isField(one) && isEmpty(one) && answer(one) !== ''
  if (page.controls.some(isUnfilled)) return undefined
  const asked = turn.steps.findLastIndex(({ name }) => name === 'request_submission_confirmation')
  const last = turn.steps.slice(asked + 1).findLast(({ name }) => name === 'submit_application')
  if (last && !last.result.startsWith('已点击，网页')) {
    const refused = askForRefused(work)
    if (refused) return refused
    const [, told = ''] = /没有发出申请。[^]*\n- (\S.{3,40})$/m.exec(last.result) ?? []
    const action = `自行处理：${told}`
    if (told) return call('request_user_action', { kind: 'missing_info', action })
  }
  // What differs from the card by now has to be approved anew.
  if (last && !last.result.startsWith('已点击')) {
    return asked < 0 ? undefined : say(`没能提交：${last.result}`)
  }
  if (last) return say('已点击提交，但网页还没有显示投递成功。请在网页上核对，再告诉我。')
  const agreements = page.controls.filter(isAgreement)
  // One that only a later page shows is approved of first.
  if (!agreements.every(({ name }) => approved.names(name))) return undefined
  const open = agreements.filter((one) => timesTried(turn.steps, one) === 0)
  if (open.length > 0) {
    return call('act', { actions: open.map(({ ref }) => ({ type: 'fill', ref, value: '是' })) })
  }
  const isButton = ({ role }: Control) => role === 'button'
  const next = page.controls.find((one) => isButton(one) && one.name.startsWith('下一步'))
  if (next && timesTried(turn.steps, next) < MOST_PAGES) {
    return call('act', { actions: [{ type: 'click', ref: next.ref }] })
  }
  const button = findSendButton(page)
  return button
    ? call('submit_application', { ref: button.ref })
    : call('hand_over_submission', { instructions: NO_BUTTON })
}

/** The declarations that stand on the card are approved with it. */
function declare({ turn, page, approved }: Work) {
  const open = page.controls.filter(
    (one) => isAgreement(one) && approved?.names(one.name) && timesTried(turn.steps, one) === 0,
  )
  const actions = open.map(({ ref }) => ({ type: 'fill', ref, value: '是' }))
  return approved?.isLost && actions.length > 0 && call('act', { actions })
}

function handOver({ turn, page, inCloud, approved }: Work) {
  if (inCloud || !approved || approved.isLost) return undefined
  // It was refused: what differs from the card by now has to be approved anew.
  const isRefused = turn.steps.some(({ name }) => name === 'hand_over_submission')
  if (isRefused) return call('request_submission_confirmation')
  const button = findSendButton(page)
  const target = button ? `点击「${button.name}」` : '提交申请'
  return call('hand_over_submission', { instructions: `请在网页上核对内容，然后${target}。` })
}

const timesTried = (steps: Step[], control: Control) =>
  steps.filter(
    ({ name, input }) =>
      name === 'act' && refsOf(control).some((ref) => JSON.stringify(input).includes(`"${ref}"`)),
  ).length

const lettersOf = (name: string) => name.replaceAll(/[^\p{L}\p{N}]/gu, '')

/** What the user has approved, where a form that is filled in anew holds something else. */
function otherOnCard(control: Control, { approved, isNews }: Work): string | undefined {
  const { name, value } = control
  const known = approved?.isLost && !isNews(control) && approved.valueOf(name)
  return known && value !== '' && value !== known ? known : undefined
}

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
const isOverwritten = (turn: TurnView, { name, value }: Control): boolean =>
  changesIn(turn, '又被网页改了').some((one) => one.name === plain(name) && one.now === value)

/** Nobody but the user knows whether it was them. */
function askWhoChanged({ turn, has }: Work) {
  const changes = changesIn(turn, '上次填好以后变了')
  if (changes.length === 0 || has('ask_user_question')) return undefined
  const questions = changes.map(({ name, was = '', now = '' }) => ({
    id: name,
    question: `「${name}」应该怎么填？`,
    detail: `填好以后变了：之前是「${was}」，网页上现在是「${now}」。`,
    ...offer([was, now].filter(Boolean)),
  }))
  return call('ask_user_question', { questions })
}

/** Somebody stopped in the middle of it, or the user wants it otherwise. */
function isWrong(control: Control, work: Work): boolean {
  const { answer, told, mayCorrect, form, turn } = work
  const { value } = control
  if (otherOnCard(control, work) || isOverwritten(turn, control)) return true
  const known = answer(control)
  if (lettersOf(value) === lettersOf(known) || known === '') return false
  return (
    known.startsWith(value) ||
    (told(control) !== '' && mayCorrect(control) && !form.isDone(control))
  )
}

/** An answer of the user's is worth tries of its own. */
function isGivenUp(work: Work, control: Control): boolean {
  const { turn, page, spareFor, told, answer, profile } = work
  const { steps } = turn
  const asked = steps.findLastIndex(({ name }) => name === 'ask_user_question')
  const since = Math.max(asked, uncoveredAt(steps))
  const hasSpare = spareFor(control) !== ''
  const wishes = answerFor(control.name, profile).split('、')
  const isNarrowed = wishes.length > 1 && wishes.includes(answer(control))
  const isWorthMore = hasSpare || isNarrowed || isDemanded(page, control) || told(control) !== ''
  const most = isWorthMore ? MOST_TRIES * (hasSpare ? 2 : 1) : 1
  return timesTried(steps.slice(since + 1), control) >= most
}

function stepTo({ ref, choices }: Control, value: string) {
  if (value === '') return []
  if (!choices) return [{ type: 'fill', ref, value }]
  const [word, names] = [lettersOf(value), choices.map(({ name }) => lettersOf(name))]
  const same = names.indexOf(word)
  const like = names.findIndex((name) => name.includes(word) || word.includes(name))
  const choice = choices[same < 0 ? like : same]
  return choice ? [{ type: 'click', ref: choice.ref }] : []
}

function fill(work: Work) {
  const { page, answer } = work
  const isDue = (control: Control) => isEmpty(control) || isWrong(control, work)
  const actions = page.controls
    .filter((control) => isField(control) && isDue(control) && !isGivenUp(work, control))
    .flatMap((control) => {
      const value = otherOnCard(control, work) ?? answer(control)
      return stepTo(control, optionFor(control, value, offeredFor(control, work.turn.steps)))
    })
  return actions.length > 0 && call('act', { actions: actions.slice(0, 60) })
}

/** Each page of some sites has a button of its own for it. */
const hasGoneOn = ({ steps }: TurnView) =>
  steps.some(({ result }) => result.includes('点击「下一步'))

/** What the user now wants otherwise may stand on a page that lies behind the agent. */
function goBack({ turn, page, form, wishes }: Work) {
  const isMissing = (wish: Wish) => !form.isOnPage(wish.label) && !form.hasComeTrue(wish)
  const back = buttonOn(page, '上一步')
  if (!back || hasGoneOn(turn) || !wishes.some(isMissing)) return undefined
  return call('act', { actions: [{ type: 'click', ref: back.ref }] })
}

/** Some forms say only once one wants to go on what they can't do without. */
const isDemanded = ({ text }: FormPage, { name, required }: Control) =>
  required ||
  text
    .split('\n')
    .some((line) => /^- 请(填写|选择|输入)/.test(line) && plain(line).endsWith(plain(name)))

/** What lists that a page draws itself have shown, by their references; nothing before the first look. */
function optionsSeen({ steps }: TurnView): Map<string, string[]> | undefined {
  const look = steps.find(({ input }) => JSON.stringify(input).includes('"type":"options"'))
  if (!look) return undefined
  const refs = (look.input['actions'] as { ref: string }[]).map(({ ref }) => ref)
  const offered = look.result.matchAll(/^(\d+)\. 查看选项.*，可选：(.*)/gm)
  return new Map(
    [...offered].map(([, place, texts = '']) => [refs[Number(place) - 1] ?? '', texts.split('、')]),
  )
}

const offer = (options: string[]) =>
  options.length > 0 && {
    options: options.filter((label) => !saysNothing(label)).map((label) => ({ label })),
  }

/** A list that may not stay empty gets its first entry: its fields are filled in like any others. */
function addEntry({ turn, whole, inCloud }: Work) {
  const list = inCloud ? findEmptyList(whole) : undefined
  if (!list || list.keep || timesTried(turn.steps, list.add) > 0) return undefined
  return call('act', { actions: [{ type: 'click', ref: list.add.ref }] })
}

function keepEntry({ turn, whole }: Work) {
  const keep = findEmptyList(whole)?.keep
  const isOpen = keep && timesTried(turn.steps, keep) < MOST_TRIES
  return isOpen && call('act', { actions: [{ type: 'click', ref: keep.ref }] })
}

function askForMissing(work: Work) {
  const { turn, page, answer, has } = work
  const missing = page.controls.filter(
    (control) =>
      isField(control) &&
      !isCode(control) &&
      control.name !== '' &&
      isDemanded(page, control) &&
      isEmpty(control) &&
      (!answer(control) || isGivenUp(work, control)),
  )
  if (missing.length === 0 || has('ask_user_question')) return undefined
  const isFirst = ({ name }: Control, at: number) =>
    missing.findIndex((other) => other.name === name) === at
  const asked = missing.filter(isFirst).slice(0, 10)
  const seen = optionsSeen(turn)
  const closed = asked.filter(({ options }) => options.length === 0)
  if (closed.length > 0 && !seen) {
    return call('act', { actions: closed.map(({ ref }) => ({ type: 'options', ref })) })
  }
  const optionsOf = (control: Control) =>
    [control.options, seen?.get(control.ref) ?? [], offeredFor(control, turn.steps)].find(
      (some) => some.length > 0,
    ) ?? []
  const subjectOf = (control: Control) =>
    answer(control) ? instead(plain(control.name), answer(control)) : plain(control.name)
  const questions = asked.map((control) => ({
    id: control.name,
    question: `「${subjectOf(control)}」应该怎么填？`,
    detail: answer(control)
      ? `网页没有接受「${answer(control)}」，请按网页上的选项回答。`
      : '档案里没有这项资料。',
    // Where the page refuses what the profile says, that stays as it is, beside what else will do.
    keepAs: answer(control) ? OTHER_FACTS : keptAs(control.name),
    ...offer(optionsOf(control)),
  }))
  return call('ask_user_question', { questions })
}

const BUSY = /正在(解析|识别|读取|上传)|(解析|识别|上传)中/
const MOST_WAITS = 6

/** Some sites read the résumé and fill in what they find: nobody is asked for that. */
function uploadKnown(work: Work) {
  const { inCloud, turn, page } = work
  const waits = turn.steps.filter(({ input }) => JSON.stringify(input).includes('"type":"wait"'))
  if (BUSY.test(page.text) && waits.length < MOST_WAITS) {
    return call('act', { actions: [{ type: 'wait', ms: 2000 }] })
  }
  return inCloud && fileFor(turn, '') !== undefined && upload(work)
}

/** Some fields forget their file once the site has it, and name it in their own text. */
const holdsFile = ({ name, value }: Control) =>
  value !== '' || /\.(pdf|docx?|png|jpe?g)\b/i.test(name)

function upload(work: Work) {
  const { turn, page, told, inCloud } = work
  const isWanted = (control: Control) =>
    control.required || /简历|resume/i.test(control.name) || told(control) !== ''
  const isNew = (control: Control) =>
    isToBeReplaced(control, turn) && !timesTried(turn.steps, control)
  const outdated = page.controls.find(isNew)
  const replacement = outdated && replacementFor(outdated, turn)
  if (replacement) return putFile(outdated, replacement)
  const field = page.controls.find(
    (control) => control.role === 'file' && !holdsFile(control) && isWanted(control),
  )
  if (!field) return undefined
  const file = fileFor(turn, told(field))
  const isAsked = /上传/.test(turn.userText) && !turn.userText.includes('停下')
  if (file && (isAsked || inCloud)) {
    return timesTried(turn.steps, field) === 0 && putFile(field, file)
  }
  return call('request_user_action', { kind: 'upload', action: '上传简历' })
}

const putFile = ({ ref }: Control, file: string) =>
  call('act', { actions: [{ type: 'upload', ref, files: [file] }] })

const MOST_IN_VAIN = 3

/** The button was pressed last, and the same fields are there, or the page has spoken up. */
function isStuckAt({ name }: Control, { turn: { steps }, page }: Work): boolean {
  const acts = steps.filter((step) => step.name === 'act').map(({ result }) => result)
  const wasTaken = (result: string) => result.includes(`点击「${name}」`)
  const last = acts.at(-1) ?? ''
  if (!wasTaken(last)) return false
  // Pages that were seen long ago are no longer told.
  const isVain = acts.length >= MOST_IN_VAIN && acts.slice(-MOST_IN_VAIN).every(wasTaken)
  const before = steps
    .slice(
      0,
      steps.findLastIndex((step) => step.name === 'act'),
    )
    .map(({ result }) => readForm(result))
    .findLast(Boolean)
  return isVain || last.includes('网页提示：') || (before !== undefined && isSamePart(before, page))
}

const buttonOn = ({ controls }: FormPage, caption: string) =>
  controls.find(({ role, name }) => role === 'button' && name.startsWith(caption))

/** What the site says beside a field once one wants to go on, its user answers. */
function askForRefused({ turn, page, has, told }: Work) {
  if (has('ask_user_question')) return undefined
  // What they have answered already is for them to see to on the page.
  const isNews = ({ control }: Complaint) => told(control) === ''
  const questions = complaintsOn(page, turn.steps)
    .filter(isNews)
    .map(({ control: { name, value, options }, text }) => ({
      id: name,
      question: `「${value ? instead(plain(name), value) : plain(name)}」应该怎么填？`,
      detail: `网页提示：${text}`,
      keepAs: value ? OTHER_FACTS : keptAs(name),
      ...offer(options),
    }))
  return questions.length > 0
    ? call('ask_user_question', { questions: questions.slice(0, 10) })
    : undefined
}

/** Some sites open a form where it was left: a card tells all of it only if its first pages were seen, too. */
function toStart(work: Work) {
  const { turn, page, approved } = work
  const isNew = approved?.isLost || turn.userText.includes('请打开网页并填写申请表')
  const back = buttonOn(page, '上一步')
  if (!isNew || !back || hasGoneOn(turn) || isStuckAt(back, work)) return undefined
  return call('act', { actions: [{ type: 'click', ref: back.ref }] })
}

function nextPage(work: Work) {
  const { page, inCloud } = work
  // The user agrees to them by approving of the form.
  if (inCloud && page.controls.some(isAgreement)) return undefined
  const next = buttonOn(page, '下一步')
  if (!next) return undefined
  if (!isStuckAt(next, work)) return call('act', { actions: [{ type: 'click', ref: next.ref }] })
  return (
    askForRefused(work) ??
    call('request_user_action', { kind: 'missing_info', action: '自行填写网页上的必填内容' })
  )
}

/** What the user wants otherwise and stays as it is. */
function unchanged({ turn, page, form, wishes }: Work): string {
  const isFileMeant = page.controls.some((one) => isToBeReplaced(one, turn))
  const requests = requestsIn(turn.userText).map((text) => `「${text}」`)
  return [
    ...wishes.map((wish) => form.failureOf(wish)),
    requests.length > 0 &&
      `${requests.join('')}没有做到：本地的规则脚本只会改申请表里的单项内容，请在网页上修改。`,
    isFileMeant && isFileUnknown(turn) && '没有找到你说的文件，附件没有换。可以把它随消息发给我。',
  ]
    .filter(Boolean)
    .join('\n')
}

const TELLS_OF_JOB =
  /(岗位|工作|职位)(职责|描述|介绍|内容|要求)|(任职|应聘|报名|招聘|基本)(要求|资格|条件)/
const ENTRY =
  /^(?:(我要|立即|马上|在线|点击)(申请|报名|投递|应聘)|(申请|报名|投递|应聘)(这个|该|此|本)?(职位|岗位))$/

/** Asks for nothing yet, and nothing has been filled in: what is called 投递 there leads to the form. */
function findEntry({ turn, page }: Work): Control | undefined {
  const hasFilled = turn.steps.some(({ input }) => /"type":"(?!click)/.test(JSON.stringify(input)))
  const isKnown = turn.system.includes('已经填写并记录过')
  if (hasFilled || isKnown || page.controls.some(isField)) return undefined
  const isBare = (name: string) => /^(申请|报名|投递)$/.test(name) && TELLS_OF_JOB.test(page.text)
  return page.controls.find(({ name }) => ENTRY.test(name.trim()) || isBare(name.trim()))
}

function confirm(work: Work) {
  const { turn, page, has, inCloud } = work
  const fields = page.controls.filter(isField)
  const filled = fields.filter((control) => !isEmpty(control))
  // The last of several pages often lists the answers and offers nothing but to send them.
  const isEnd = findSendButton(page) !== undefined || (inCloud && page.controls.some(isAgreement))
  if (filled.length === 0 && (!isEnd || findEntry(work))) return undefined
  const namesOf = (controls: Control[]) =>
    controls.map(({ name }) => name.replaceAll(/[*\s]/g, '')).join('、')
  const names = namesOf(filled) || '申请表各页'
  if (!has('report_application_service_completed') && !turn.system.includes('已经填写并记录过')) {
    const input = { url: page.url, note: `已填写：${names}`.slice(0, 500) }
    return call('report_application_service_completed', input)
  }
  const summary = unchanged(work)
  return call('request_submission_confirmation', summary ? { summary } : {})
}

/** What a site wants agreed to before it takes anything is the user's to decide, once for each employer. */
function consent({ turn, page, words, profile }: Work) {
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

/** An opening's own page has no form yet, only the way to it. */
function openForm(work: Work) {
  const { turn, page } = work
  if (page.controls.some(({ role }) => role === 'textbox')) return undefined
  const link =
    page.controls.find(({ role, name }) => role === 'link' && /申请/.test(name)) ?? findEntry(work)
  // A press may have come to nothing while the page was still on its way.
  const isOpen = link && timesTried(turn.steps, link) < MOST_TRIES
  return isOpen && call('act', { actions: [{ type: 'click', ref: link.ref }] })
}

/** A form's own buttons are its user's in the client; the agent goes on by itself afterwards. */
function leavePress({ turn, inCloud }: Work) {
  const last = turn.steps.findLast(({ name }) => name !== 'observe')
  const [, caption = ''] = /请用户点击网页上的「(.+?)」/.exec(last?.result ?? '') ?? []
  const action = `点击${lettersOf(caption)}`.slice(0, 20)
  const isLeft = !inCloud && last?.name === 'act' && caption !== ''
  return isLeft && call('request_user_action', { kind: 'press', action })
}

const moves = [
  leavePress,
  succeeded,
  logInByCode,
  login,
  leaveUnclear,
  submit,
  handOver,
  consent,
  openForm,
  toStart,
  fill,
  uploadKnown,
  addEntry,
  goBack,
  askForMissing,
  keepEntry,
  askWhoChanged,
  upload,
  declare,
  askForCode,
  nextPage,
  resolved,
  confirm,
]

const askForUpload = (resume?: string) =>
  resume
    ? `网站要上传简历。发送「上传简历」，我就传「${resume}」，再接着填写；也可以在网页上自己选文件。`
    : '网站要上传简历。请在对话框里加上简历，发送「上传简历」，我传好后接着填写。'

function lastWord(turn: TurnView): ScriptReply {
  const last = turn.steps.at(-1)
  const { kind, action = '', instructions = '' } = last?.input ?? {}
  switch (last?.name) {
    case 'request_user_action':
      if (kind === 'upload') return say(askForUpload(knownResume(turn)))
      return say(`需要你来完成：${String(action)}。完成后我会先检查页面，再接着填写。`)
    case 'request_submission_confirmation':
      return say(
        last.result.includes('和上次确认的不同')
          ? '有内容和你上次确认的不同，还没有提交。不同之处标在卡片上，请再核对一次。'
          : '申请表已经按档案填好，请核对后在确认卡片上选择。我不会自动提交。',
      )
    case 'hand_over_submission':
      return say(`${String(instructions)}提交后告诉我，我来核实结果。`)
    case 'report_submission_success':
      return say('网页显示投递成功，已经记录。祝你顺利！')
    case 'ask_user_question':
      return say('有些内容需要你来回答，答完我接着填写。')
    case 'request_code':
      return say('网站把登录验证码发给你了，收到后告诉我。')
    default:
      return say('我先停在这里。可以在网页上核对已填写的内容，发送「继续」我会接着做。')
  }
}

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

const plain = (label: string) => label.replaceAll(/[*✱\s]|[：:]$/g, '')

const KNOWN_REQUEST =
  /继续|好了|完成|已|上传|确认|填写|检查|重试|提交|改成|改为|换成|应该是|应为|应该怎么填/

/** Stands in for the model of an application's agent. */
export function applicationScript(turn: TurnView): ScriptReply {
  const { steps, system, userText, mayCall, tools, said, now } = turn
  if (!mayCall) return lastWord(turn)
  const inCloud = tools.has('submit_application')
  if (!inCloud && !KNOWN_REQUEST.test(userText)) {
    return say(
      '我现在由本地的规则脚本应答，不是真正的大模型：只会按档案填写这一页，发送「继续」就会开始。',
    )
  }
  const whole = steps.map(({ result }) => readForm(result)).findLast(Boolean)
  if (!whole) {
    const failure = steps.at(-1)?.result
    return failure ? say(`暂时看不到网页：${failure}`) : call('observe')
  }
  const page = openPart(whole)
  const last = steps.at(-1)
  // What an action answers may name the changes only.
  const isSent = last?.name === 'submit_application' && last.result.includes('已把申请发出')
  if ((last?.name === 'act' || isSent) && !readForm(last.result)) return call('observe')
  const profile = profileIn(system)
  const approved = approvedCardIn(turn)
  const form = findTold(steps, page)
  const wishes = wishesIn(userText)
  const news = [...wishes, ...answersIn(steps)]
  const words = [...said.flatMap(wishesIn), ...news]
  const told = (control: Control) => {
    const word = form.wordsFor(words, control).at(-1) ?? ''
    return writtenFor(control.name, dayIn(word, control.value, now))
  }
  const spareFor = ({ name }: Control) => spareAnswerFor(name, profile)
  const isNews = (control: Control) => form.wordsFor(news, control).length > 0
  const work: Work = {
    turn,
    page,
    whole,
    form,
    wishes,
    told,
    mayCorrect: (control) =>
      isNews(control) ||
      control.value === answerFor(control.name, profile) ||
      form.wordsFor(words, control).includes(control.value),
    inCloud,
    isNews,
    approved,
    words,
    profile,
    answer(control) {
      const { name, row, isRelatives } = rowOf(page, control)
      if (isRelatives) return told(control)
      const known = isNews(control) || row > 0 ? undefined : approved?.valueOf(name)
      const isRefused = isEmpty(control) && timesTried(steps, control) >= MOST_TRIES
      const spare = isRefused && !told(control) && spareFor(control)
      if (spare) return spare
      const fact = wishFor(control, answerFor(name, profile, row), offeredFor(control, steps))
      return known === '' ? '' : told(control) || fact || (known ?? '')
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
