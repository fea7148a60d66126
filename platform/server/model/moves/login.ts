import { call, type Step } from '@/platform/server/model/chat-request'
import { type Control, type FormPage, isField } from '@/platform/server/model/page/form-page'
import { answerFor } from '@/platform/server/model/user/form-answers'
import { saidForUser, taskTexts } from '@/web/model/agents/model-texts'
import { isDoor, letsIn } from '@/web/model/applications/form-words'
import { agreeAtDoor } from './promises'
import { isCode, PARTLY_SHOWN, senderOf, type Work } from './work'

/** A code that was typed is shown as little as a password. */
const isPassword = (control: Control) =>
  /密码/.test(control.name) || (control.value === '[密码]' && !isCode(control))

const textsOn = ({ text }: FormPage) =>
  text.split('\n').flatMap((line) => /^- (.+)/.exec(line)?.[1] ?? [])

/** Its button may only be drawn; what is called so above its fields belongs to the whole site. */
const isButton = ({ role }: Control, at: number, { controls }: FormPage) =>
  role === 'button' || (role === 'clickable' && controls.slice(0, at).some(isCode))

const isAtDoor = (page: FormPage) =>
  isDoor(
    page.controls.flatMap((one, at) => (isButton(one, at, page) ? one.name : [])),
    textsOn(page),
  )

const isMail = ({ name }: Control) => /邮[箱件]|e-?mail/i.test(name)
const isPhone = ({ name }: Control) => /手机|电话/.test(name)
const wayTo = (contact: string) => (contact.includes('@') ? 'email' : 'sms')

/** Where a code is sent: as it says itself, or else to a phone. */
function contactFor(code: Control, { controls }: FormPage): Control | undefined {
  const fields = controls.filter((one) => isField(one) && !isCode(one))
  const [mail, phone] = [fields.find(isMail), fields.find(isPhone)]
  return isMail(code) ? mail : (phone ?? mail)
}

/** A site that lets its applicants in by a code sends it first; the user tells it to the page, not to us. */
export function logInByCode(work: Work) {
  const { turn, page, answer, inCloud, profile } = work
  const code = page.controls.find(isCode)
  const isLogin = inCloud && isAtDoor(page) && !page.controls.some(isPassword)
  const contact = code && contactFor(code, page)
  if (!isLogin || !contact) return undefined
  const to = answer(contact) || answerFor(isMail(contact) ? '邮箱' : '手机号', profile)
  if (!to) return undefined
  if (contact.value !== to) {
    return call('act', { actions: [{ type: 'fill', ref: contact.ref, value: to }] })
  }
  const agreed = agreeAtDoor(work)
  if (agreed) return agreed
  const send = senderOf(code, page)
  // After a slip the code that was sent still counts.
  const isSent = turn.userText.startsWith(saidForUser.codeTyped)
  const last = turn.steps.findLast(({ name }) => name === 'request_code')
  if (last) return call('request_user_action', { kind: 'login', action: '登录招聘网站' })
  const button = isSent ? undefined : send?.ref
  const behind = page.controls.slice(page.controls.indexOf(code))
  const entryOf = (role: string, texts?: string[]) =>
    behind.find((one) => one.role === role && one !== send && letsIn(one.name, texts))
  const enter = entryOf('button', textsOn(page)) ?? entryOf('clickable')
  return call('request_code', {
    ref: code.ref,
    by: wayTo(to),
    to,
    ...(button && { button }),
    ...(enter && { login: enter.ref }),
  })
}

const checks = {
  登录招聘网站: {
    checkResult: 'not_logged_in',
    nextStep: '在网页里填好手机号，以及密码或验证码，再点登录',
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
function askFor({ turn }: Work, kind: string, action: keyof typeof checks, ref?: string) {
  const isRepeated = turn.system.includes(`${taskTexts.todo}${action}`)
  return call('request_user_action', {
    kind,
    action,
    ...(ref && { ref }),
    ...(isRepeated && checks[action]),
  })
}

export function login(work: Work) {
  const { page } = work
  const asksWho = page.controls.some(isPassword) || (isAtDoor(page) && page.controls.some(isCode))
  if (asksWho || /扫码登录|请先登录/.test(page.text)) {
    return askFor(work, 'login', '登录招聘网站')
  }
  return /拖动滑块|人机验证/.test(page.text) && askFor(work, 'captcha', '完成网站验证')
}

export const refusesCode = (text: string) => /验证码.{0,8}(错|误|失效|过期|不正确|不对)/.test(text)

/** By the time that a form is sent its code may not hold any more. */
export const askForNewCode = (work: Work, since: readonly Step[]) =>
  since.some(({ result }) => refusesCode(result)) && askForCode(work, true)

/** Some sites send it once they have the rest. */
const CODE_SENT = /^- (?=.*验证码).*已.*[发寄送]/m

/** One within the form is typed last: most don't hold for long. */
export function askForCode(work: Work, isAgain = false) {
  const { page, answer, inCloud, has } = work
  const code = page.controls.find((one) => isCode(one) && (isAgain || one.value === ''))
  if (!code) return undefined
  const send = senderOf(code, page)
  const contact = contactFor(code, page)
  const to = contact && answer(contact)
  // A new one can't be sent yet: what its user has mistyped still holds.
  const isOnItsWay = PARTLY_SHOWN.test(code.name) || CODE_SENT.test(page.text)
  const canAsk =
    send || isOnItsWay || page.controls.some(({ name }) => /^\D{0,6}\d+\s*(s|秒)/.test(name))
  return inCloud && canAsk && to && !has('request_code')
    ? call('request_code', {
        ref: code.ref,
        by: wayTo(to),
        to,
        ...(send && { button: send.ref }),
      })
    : askFor(work, 'captcha', '填写网页上的验证码', code.ref)
}
