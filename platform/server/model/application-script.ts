import { captionOf, writtenFor } from '@/platform/server/profiles/form-captions'
import { dayIn } from '@/platform/server/profiles/told-days'
import { stepsOf } from '@/platform/server/resumes/places'
import { askForCode, login, logInByCode } from './application-login'
import {
  askForMissing,
  askForRefused,
  askWhoChanged,
  consent,
  isOverwritten,
} from './application-questions'
import {
  declare,
  handOver,
  leaveUnclear,
  NO_BUTTON,
  submit,
  succeeded,
} from './application-sending'
import {
  buttonOn,
  isAgreement,
  isEmpty,
  isGivenUp,
  lettersOf,
  MOST_TRIES,
  putFile,
  stepTo,
  timesTried,
  type Work,
} from './application-work'
import { approvedCardIn, isCleared } from './approved-card'
import { call, readRecord, say, type ScriptReply, type Step, type TurnView } from './chat-request'
import { isSamePart, offeredFor } from './complaints'
import { answerTo } from './conversation-script'
import { answerFor, answerToEmployer, profileIn, spareAnswerFor } from './form-answers'
import { findEmptyList, openPart } from './form-entries'
import {
  asksForPhoto,
  fileFor,
  holdsFile,
  isFileUnknown,
  isToBeReplaced,
  knownResume,
  replacementFor,
} from './form-files'
import { type Control, isField, readForm } from './form-page'
import { rowOf, withRelatives } from './form-rows'
import { findSendButton } from './last-step'
import { optionFor, wishFor } from './option-for'
import { findTold } from './told-fields'
import { requestsIn, type Wish, wishesIn } from './wishes'

/** The page shows nothing any more that the earlier to-do asked for. */
function resolved({ turn, has }: Work) {
  const wasAsked =
    turn.system.includes('之前交给用户的待办：') && !turn.system.includes('（等待确认）')
  return wasAsked && !has('resolve_user_action') && call('resolve_user_action')
}

/** What the user has approved, where a form that is filled in anew holds something else. */
function otherOnCard(control: Control, { approved, isNews }: Work): string | undefined {
  const { name, value } = control
  const known = approved?.isLost && !isNews(control) && approved.valueOf(name)
  return known && value !== '' && value !== known ? known : undefined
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

function fill(work: Work) {
  const { page, answer } = work
  const isDue = (control: Control) => isEmpty(control) || isWrong(control, work)
  const actions = page.controls
    .filter((control) => isField(control) && isDue(control) && !isGivenUp(work, control))
    .flatMap((control) => {
      const value = otherOnCard(control, work) ?? answer(control)
      const { steps } = work.turn
      const isRefused = timesTried(steps, control) > 0
      return stepTo(control, optionFor(control, value, offeredFor(control, steps), isRefused))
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
    (control) =>
      control.role === 'file' &&
      !holdsFile(control, turn, page.text) &&
      isWanted(control) &&
      timesTried(turn.steps, control) === 0,
  )
  if (!field) return undefined
  const file = fileFor(turn, told(field), field)
  const isAsked = /上传/.test(turn.userText) && !turn.userText.includes('停下')
  if (file && (isAsked || inCloud)) {
    return putFile(field, file)
  }
  const action = asksForPhoto(field) ? '上传证件照' : '上传简历'
  return call('request_user_action', { kind: 'upload', action })
}

const MOST_IN_VAIN = 3

/** Messages that a press brings up may look like fields, too. */
const MOST_MESSAGES = 3

/** Whether a press has led to another part of the form, as one that is filled in already lets pass at once. */
function bringsOthers(result: string): boolean {
  const names = [...result.matchAll(/^\[\d+\] \w+ "([^"]+)"/gm)].map(([, name]) => name)
  return result.includes('\n网址：') || new Set(names).size > MOST_MESSAGES
}

const noticeIn = (result: string) => /网页提示：(.+)/.exec(result)?.[1]

/** The button was pressed last, and the same fields are there, or the page has spoken up. */
function isStuckAt({ name }: Control, { turn: { steps }, page }: Work): boolean {
  const acts = steps.filter((step) => step.name === 'act').map(({ result }) => result)
  const wasTaken = (result: string) => result.includes(`点击「${name}」`)
  const last = acts.at(-1) ?? ''
  // Some pages come back drawn anew, so that there is something to fill in again.
  const [notice, earlier] = acts.filter(wasTaken).map(noticeIn).toReversed()
  if (notice && notice === earlier) return true
  if (!wasTaken(last)) return false
  // Pages that were seen long ago are no longer told.
  const isIdle = (result: string) => wasTaken(result) && !bringsOthers(result)
  const isVain = acts.length >= MOST_IN_VAIN && acts.slice(-MOST_IN_VAIN).every(isIdle)
  const before = steps
    .slice(
      0,
      steps.findLastIndex((step) => step.name === 'act'),
    )
    .map(({ result }) => readForm(result))
    .findLast(Boolean)
  return isVain || last.includes('网页提示：') || (before !== undefined && isSamePart(before, page))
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
  // What was asked for stood on a page that may be long gone.
  const wasAsked = turn.userText.includes('」应该怎么填？')
  const isSeen = ({ label }: Wish) => !wasAsked || form.isSeen(label)
  return [
    ...wishes.filter(isSeen).map((wish) => form.failureOf(wish)),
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

const MOST_LOCKED = 4

/** What can't be ticked before it was read stands on no card until then. */
function awaitReading({ turn, page }: Work) {
  const lines = page.text.split('\n')
  const isLocked = ({ ref }: Control) =>
    lines.some((line) => line.startsWith(`[${ref}] `) && /\(.*disabled.*\)$/.test(line))
  const waits = turn.steps.filter(({ input }) => JSON.stringify(input).includes('"type":"wait"'))
  const isEarly = waits.length < MOST_LOCKED && page.controls.filter(isAgreement).some(isLocked)
  return isEarly && call('act', { actions: [{ type: 'wait', ms: 3000 }] })
}

function confirm(work: Work) {
  const { turn, page, has, inCloud, approved } = work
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
  // Approved already, and there is no way on that could be found.
  if (approved && isCleared(turn)) return call('hand_over_submission', { instructions: NO_BUTTON })
  const summary = unchanged(work)
  return call('request_submission_confirmation', summary ? { summary } : {})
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
  awaitReading,
  confirm,
]

const askForPhoto =
  '网站要上传证件照。请在对话框里加上照片发给我，我传好后接着填写；也可以在网页上自己选文件。'

const askForUpload = (resume?: string) =>
  resume
    ? `网站要上传简历。发送「上传简历」，我就传「${resume}」，再接着填写；也可以在网页上自己选文件。`
    : '网站要上传简历。请在对话框里加上简历，发送「上传简历」，我传好后接着填写。'

function lastWord(turn: TurnView): ScriptReply {
  const last = turn.steps.at(-1)
  const { kind, action = '', instructions = '' } = last?.input ?? {}
  switch (last?.name) {
    case 'request_user_action':
      if (action === '上传证件照') return say(askForPhoto)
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
  const page = withRelatives(openPart(whole))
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
      const { name, row, step, beside } = rowOf(page, control)
      const isOfUse = (one: Control) => {
        const own = rowOf(page, one)
        return !isEmpty(one) || (own.row > 0 && answerFor(own.name, profile, own.row) !== '')
      }
      if (beside.length > 0 && !beside.some(isOfUse)) return ''
      const known = isNews(control) || row > 0 ? undefined : approved?.valueOf(name)
      const isRefused = isEmpty(control) && timesTried(steps, control) >= MOST_TRIES
      const spare = isRefused && !told(control) && spareFor(control)
      if (spare) return spare
      if (known === '') return ''
      const fact = wishFor(control, answerFor(name, profile, row), offeredFor(control, steps))
      const kept = fact || answerToEmployer(name, system, profile)
      const word = told(control) || kept || (known ?? '')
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
