import { type AttentionTodo, attentionResumeText, checkResultLabels } from './attention'
import type { ApplicationTask, PendingSubmission } from './task'

/** What a waiting task needs: an act in its browser, a reply, or leave to go on. */
export type WaitingKind = 'manual' | 'chat' | 'stopped' | 'interrupted'
export type ManualAttentionKind = 'verification' | 'login'
type Todo = AttentionTodo | null | undefined

export interface WaitingHint {
  title: string
  body: string
  /** The shorter text beside the browser view. */
  panelBody: string
  /** Caption of the button that reports the step as done. */
  action: string
  placeholder: string
  steps?: [string, string, string]
  checkFailure?: string
  nextStep?: string
}

/** Sent for the user when the "done" button is pressed. */
export const manualDoneReply = '已完成，请检查当前页面后继续。'

const loginWords = /登录|登陆|注册|验证|扫码|扫一扫|滑块|拼图|点选|login|sign in|register|captcha/i
const donePhrase =
  /(?:已|已经)(?:完成|通过|登录|登陆|注册|验证)|(?:登录|登陆|注册|验证码|验证|扫码)(?:已|成功|通过|完成(?:了|(?!\p{Script=Han})))/u
const confirmationPhrase =
  /确认.*(?:账号|帐号|手机号|电话|信息|是否)|(?:账号|帐号|手机号|电话|信息).*确认|确认(?:登录|登陆|注册|验证)(?:状态|结果|成功|完成)/
const verb = '(?:操作|处理|完成|填写|选择|调整|修改|点击)'
const somewhere = '(?:在[^，。！？\\n]{0,20})?'
const manualPhrase = new RegExp(
  [
    `(?:手动|自行|亲自|人工)${verb}`,
    `(?:交给|交由|请|需要|麻烦|由|让)(?:你|您|用户)(?:来|先|自己)?${somewhere}${verb}`,
    `[你您](?:来|先|自己)${somewhere}${verb}`,
    '^(?:点击|勾选)',
    '接管浏览器|交还控制|交出控制',
  ].join('|'),
)
const negation = /不用|无需|不需要|不必/
const verificationWords = /验证|滑块|拼图|点选|captcha/i
const smsWords = /短信|手机验证码/
const otherCodeWords = /扫码|扫一扫|二维码|滑块|拼图|点选|图形验证码|图片验证码|邮箱/

const asksForLogin = (clause: string): boolean =>
  loginWords.test(clause) && !donePhrase.test(clause) && !confirmationPhrase.test(clause)

/** 注册会计师证号 is nothing to register for. */
const wantsFacts = ({ asks }: AttentionTodo) => asks === 'upload' || asks === 'missing_info'
/** Nor does a press on 下一步（验证信息） mean a check. */
const wantsHands = ({ asks }: AttentionTodo) => asks === 'press' || asks === 'blocked'

/** By what the agent has said that it asks for, and else by its own short phrase. */
export function attentionActionKind(todo: Todo): 'manual' | 'chat' {
  if (!todo) return 'chat'
  const asksForHands = (clause: string) =>
    !negation.test(clause) &&
    (manualPhrase.test(clause) || (!wantsFacts(todo) && asksForLogin(clause)))
  const isManual =
    todo.kind !== 'action' ||
    todo.asks === 'login' ||
    todo.checkResult !== undefined ||
    todo.action.split(/[，。！？；\n]/).some(asksForHands)
  return isManual ? 'manual' : 'chat'
}

type WaitingTask = Pick<ApplicationTask, 'status' | 'attention' | 'pendingSubmission'>

/** `isStopped`: its user has told the agent to stop, and nothing else since. */
export function classifyWaitingKind(
  task: WaitingTask | null | undefined,
  isStopped = false,
): WaitingKind | null {
  if (task?.status !== 'IDLE') return null
  if (task.pendingSubmission) return 'manual'
  if (!task.attention && isStopped) return 'stopped'
  if (task.attention?.action === attentionResumeText) return 'interrupted'
  return attentionActionKind(task.attention)
}

export function manualAttentionKind(todo: Todo): ManualAttentionKind | null {
  if (!todo || attentionActionKind(todo) !== 'manual') return null
  if (todo.kind === 'verification' || todo.checkResult === 'verification_required') {
    return 'verification'
  }
  if (todo.checkResult) return 'login'
  if (wantsFacts(todo) || wantsHands(todo)) return null
  if (verificationWords.test(todo.action)) return 'verification'
  return todo.asks === 'login' || loginWords.test(todo.action) ? 'login' : null
}

/** The site's login asks for an SMS code that the user may simply send in the chat. */
export const acceptsSmsCodeInChat = (todo: Todo): boolean =>
  !!todo &&
  !todo.smsCode &&
  manualAttentionKind(todo) !== null &&
  smsWords.test(todo.action) &&
  !otherCodeWords.test(todo.action)

/** Its user has been sent a code, and may send it on in the conversation. */
export const awaitsCode = ({ attention: todo, pendingSubmission }: WaitingTask): boolean =>
  !pendingSubmission && (Boolean(todo?.smsCode ?? todo?.emailCode) || acceptsSmsCodeInChat(todo))

/** A login or verification in the cloud browser that has no pop-up of its own. */
export function needsLoginTakeover(
  task: Pick<ApplicationTask, 'status' | 'attention' | 'pendingSubmission' | 'browserProvider'>,
): boolean {
  const { status, attention: todo, pendingSubmission, browserProvider } = task
  if (status !== 'IDLE' || pendingSubmission || browserProvider === 'desktop') return false
  if (!todo || todo.smsCode || todo.emailCode || todo.visualCaptcha) return false
  return manualAttentionKind(todo) !== null && !acceptsSmsCodeInChat(todo)
}

/** The button that leads to what a waiting task needs. */
export function waitingAct(task: ApplicationTask): string {
  const { attention: todo, submissionConfirmation } = task
  if (task.pendingSubmission) return '去完成投递'
  if (submissionConfirmation?.status === 'pending') return '去确认'
  if (todo?.smsCode || todo?.emailCode) return '去填验证码'
  const kind = manualAttentionKind(todo)
  if (kind) return kind === 'login' ? '去登录' : '去验证'
  const waiting = classifyWaitingKind(task)
  if (waiting === 'interrupted') return '去继续'
  return waiting === 'manual' ? '去操作' : '去回答'
}

const hints: Record<WaitingKind, WaitingHint> = {
  manual: {
    title: '这一步需要你在浏览器里完成',
    body: '请按助手的说明在任务浏览器操作。完成后回复「已完成」，助手会检查页面并继续。',
    panelBody:
      '请按助手的说明在这个页面操作。完成后点下面的按钮，或回到对话回复「已完成」，助手会检查页面并继续。',
    action: '已完成操作，检查并继续',
    placeholder: '完成浏览器操作后，回复「已完成」，助手继续…',
  },
  chat: {
    title: '助手在等你回复',
    body: '请查看助手的问题，在对话框补充信息或说明是否确认。',
    panelBody: '请查看对话中助手的问题，在对话框补充信息或说明是否确认。',
    action: '去回复',
    placeholder: '回复助手的问题，或说明需要修改的内容…',
  },
  stopped: {
    title: '已让助手停下',
    body: '你可以直接在任务浏览器里操作网页。操作完点「检查并继续」，助手会先看一下页面再接着做；也可以在对话框告诉助手接下来怎么做。',
    panelBody:
      '你可以直接在这个页面操作。操作完点下面的按钮，助手会先检查页面再接着做；也可以在对话框告诉助手接下来怎么做。',
    action: '检查并继续',
    placeholder: '告诉助手接下来怎么做，或点「检查并继续」…',
  },
  interrupted: {
    title: '助手这一轮意外中断了',
    body: '不是你的操作问题。点浏览器下方的「检查并继续」，或在对话框发一句「继续」，助手会先看一下页面，再从中断的地方接着填；如果很快又中断，过几分钟再试一次。',
    panelBody:
      '不是你的操作问题。点下面的按钮，助手会先看一下页面，再从中断的地方接着填；如果很快又中断，过几分钟再试一次。',
    action: '检查并继续',
    placeholder: '发一句「继续」，助手会接着填…',
  },
}

function siteLoginHint(kind: ManualAttentionKind): Partial<WaitingHint> {
  const step = kind === 'verification' ? '验证' : '登录'
  return {
    body: `请先在任务浏览器中的招聘网页完成${step}，再点「已完成${step}，检查并继续」交还助手。手机扫码后可能还需确认。现在没空也可以先离开，任务和浏览器页面会保留，之后回到这个任务完成${step}，助手会接着往下填。`,
    panelBody: '',
    action: `已完成${step}，检查并继续`,
    steps: [
      kind === 'verification'
        ? '先在上方招聘网页完成验证码或安全验证'
        : '先在上方招聘网页完成登录；手机扫码后请点确认',
      '确认官网已登录后，点下方按钮，助手检查后接着填',
      '助手填写后会请你确认最终提交；未确认前不会代你授权提交',
    ],
    placeholder: `完成${step}后，回复「已完成」，助手会核对页面并继续…`,
  }
}

function withChatCode(hint: WaitingHint, code: string): WaitingHint {
  const [, second = '', third = ''] = hint.steps ?? []
  return {
    ...hint,
    body: `收到${code}后，直接发在下面的对话框里，助手会帮你填进网页并登录；也可以自己在任务浏览器的招聘网页里输入。现在没空也可以先离开，任务和浏览器页面会保留；回来时验证码如果过期了，在网页里重新获取一次就行。`,
    steps: [
      `收到${code}后直接发在对话框里，助手帮你填；也可以在上方招聘网页自己输入并登录`,
      second,
      third,
    ],
    placeholder: `收到的${code}直接发在这里，助手会帮你填进网页并登录…`,
  }
}

function manualHint(todo: Todo, chatCode: boolean): WaitingHint {
  const kind = manualAttentionKind(todo)
  const hint: WaitingHint = {
    ...hints.manual,
    ...(todo?.action && { title: todo.action }),
    ...(kind && siteLoginHint(kind)),
  }
  if (!chatCode) return hint
  // A code that has a dialog of its own is taken in the chat, too.
  if (todo?.emailCode) return withChatCode(hint, '邮箱验证码')
  return todo?.smsCode || acceptsSmsCodeInChat(todo) ? withChatCode(hint, '短信验证码') : hint
}

/** What the user reads while the task waits. `chatCode`: SMS codes may be sent in the chat. */
export function buildWaitingHint(
  kind: WaitingKind,
  todo?: Todo,
  pendingSubmission?: PendingSubmission | null,
  { chatCode = false } = {},
): WaitingHint {
  if (pendingSubmission) {
    const { instructions } = pendingSubmission
    return {
      ...hints.manual,
      title: '尚未投递成功，请完成最后一步',
      body: instructions,
      panelBody: instructions,
      action: '已完成操作，检查投递结果',
    }
  }
  if (kind !== 'manual') return hints[kind]
  const hint = manualHint(todo, chatCode)
  if (!todo?.checkResult) return hint
  return {
    ...hint,
    checkFailure: checkResultLabels[todo.checkResult],
    ...(todo.nextStep && { nextStep: todo.nextStep }),
  }
}
