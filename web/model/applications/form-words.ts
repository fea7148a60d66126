/** Of a text that was read, or of the truth of what was said: nobody sends a form without it. */
const DECLARES =
  /承诺|声明|属实|(信息|内容|资料|材料|情况|以上).{0,8}真实|真实(有效|准确|完整|无误|可靠)|已.{0,6}(阅读|知悉|知晓|了解)|(同意|接受|遵守|授权).*(协议|条款|政策|须知|隐私|规定|个人信息)|\b(certify|declare|acknowledge|have read|terms|privacy|true and)\b/i
/** May as well be a wish or an offer: of being moved, of news by e-mail. */
const AGREES = /同意|确认|保证|授权|接受|知悉|知晓|遵守|\b(agree|consent|confirm|accept)\b/i

/** Whether a single box to tick is a promise that the form can't be sent without, and no answer to a question. */
export const isPromise = (name: string, isRequired: boolean): boolean =>
  DECLARES.test(name) || (isRequired && AGREES.test(name))

const LETS_IN =
  /^.{0,4}(登录|登陆|登入|注册)|^(立即)?进入(.{0,6}(系统|平台|中心))?$|^(log|sign) ?(in|up|on)$|^register$/i
/** What a page that lets somebody in calls itself, whatever its button says. */
const IS_ENTRY = /^.{0,6}(登录|登陆|登入)$|^(log|sign) ?(in|on)$/i
const LEADS_ON = /提交|投递|保存|暂存|下一步|上一步|预览|submit|apply|save|next|preview/i

/** Whether a button leaves the form, or keeps it. */
export const leadsOn = (name: string): boolean => LEADS_ON.test(name.replaceAll(/\s/g, ''))

/** Sends what a site has of somebody already. */
const APPLIES = /申请|应聘|报名|简历/

const isEntry = (texts: readonly string[]) =>
  texts.flatMap((text) => text.split(/[-–—|·_]/)).some((part) => IS_ENTRY.test(part.trim())) &&
  !texts.some((text) => leadsOn(text) || APPLIES.test(text))

/** Whether a button lets somebody in, and does nothing else. `texts` are what its page says beside its controls. */
export function letsIn(name: string, texts: readonly string[] = []): boolean {
  const said = name.replaceAll(/\s/g, '')
  const isMore = leadsOn(said) || APPLIES.test(said)
  return !isMore && (LETS_IN.test(said) || isEntry(texts))
}

/** Whether a page that asks for a secret does so to let somebody in, by what its buttons and its texts say. */
export function isDoor(buttons: readonly string[], texts: readonly string[] = []): boolean {
  const said = buttons.map((name) => name.replaceAll(/\s/g, ''))
  return (isEntry(texts) || said.some((name) => LETS_IN.test(name))) && !said.some(leadsOn)
}

const SENDS_CODE = /(获取|发送)(短信|手机|邮箱)?验证码/
const SENDS = /^(点击|免费|立即|重新)?(获取|发送)$|^(get|send)$/i

/** Whether a button has its site send a code; `isBeside`: it follows the field of the code, and the form goes on behind it. */
export const sendsCode = (name: string, isBeside: boolean): boolean =>
  SENDS_CODE.test(name) || (isBeside && SENDS.test(name.trim()))

/** What a box says. */
export const TICKED = '已勾选'
export const UNTICKED = '未勾选'
