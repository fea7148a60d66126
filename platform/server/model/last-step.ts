import {
  advancesBy,
  leadsOnBy,
  plainName,
  saysEnd,
  saysOnward,
  saysSend,
} from '@/platform/page-controls/button-words.js'
import { pageTexts, sentTexts } from '@/web/model/agents/model-texts'
import { answerFor } from './form-answers'
import { type Control, type FormPage, isField, readForm } from './form-page'

/** Gives something up, or belongs to a part of a form or to its visitor's account. */
const ASIDE =
  /返回|首页|打印|下载|取消|重置|清空|删除|不同意|验证码|图标|退出|登录|注册|记录|我的|print|cancel|back|reset/i

const isPressed = ({ role }: Control) => role === 'button' || role === 'clickable'
/** Might lead somebody on who wants to apply. */
export const isWay = (one: Control): boolean =>
  (isPressed(one) || one.role === 'link') && one.name !== '' && !ASIDE.test(one.name)
const isFormsOwn = (one: Control) =>
  isPressed(one) && one.name !== '' && !ASIDE.test(one.name) && !leadsOnBy(plainName(one.name))

const sends = ({ name }: Control) => saysSend(plainName(name))
const ends = ({ name }: Control) => saysEnd(plainName(name)) && !saysOnward(plainName(name))

/** Its name says so, not only its place. */
export const saysItEnds = (one: Control): boolean => sends(one) || ends(one)

/** Who applies, and how they are reached: two of them tell that a page shows the answers once more. */
const TELLING = ['姓名', '手机号', '邮箱', '毕业院校']

export const showsAnswers = ({ text, controls }: FormPage, profile: object): boolean =>
  !controls.some(isField) &&
  TELLING.map((name) => answerFor(name, profile)).filter((one) => one && text.includes(one))
    .length > 1

const fieldsOn = ({ controls }: FormPage) =>
  controls.filter((one) => !one.choices && (isField(one) || one.role === 'file'))

/** What stands behind the last field. */
const endOf = (page: FormPage) => {
  const fields = fieldsOn(page).map((one) => page.controls.indexOf(one))
  return page.controls.slice(Math.max(-1, ...fields) + 1)
}

/** Leads to the next part of a form. A section may be called 继续教育, and lists of openings have pages, too. */
export function findNext(page: FormPage): Control | undefined {
  const isList = fieldsOn(page).length === 0
  const isNext = (one: Control) =>
    isPressed(one) && advancesBy(plainName(one.name)) && !(isList && one.name.includes('页'))
  const isNamed = ({ role, name }: Control) => role === 'button' && name.startsWith('下一步')
  return endOf(page).findLast(isNext) ?? page.controls.find(isNamed)
}

/** Behind the last field, in words that tell neither that it leads on nor that it ends something: 写完了，看一遍. */
export function findUntold(page: FormPage): Control | undefined {
  const own = endOf(page).filter((one) => isFormsOwn(one) || PREVIEW.test(one.name))
  return fieldsOn(page).length === 0 || own.some(saysItEnds) ? undefined : own.at(-1)
}
const PREVIEW = /预览|preview/i

/**
 * By its name, or because a form or its last look ends with it: 发送. Many sites have one of that name above
 * the form, too.
 */
export function findSendButton(page: FormPage, profile: object = {}): Control | undefined {
  const behind = endOf(page).filter(isFormsOwn)
  const hasFields = fieldsOn(page).length > 0
  const isButton = ({ role }: Control) => role === 'button'
  const named =
    behind.find(sends) ??
    (hasFields ? behind.find(ends) : undefined) ??
    page.controls.find((one) => isButton(one) && isFormsOwn(one) && sends(one))
  // 保存并上交: one that keeps the form may do more.
  const isLast = (one: Control) =>
    isButton(one) && !ASIDE.test(one.name) && !advancesBy(plainName(one.name))
  if (named || hasFields) return named ?? behind.findLast(isButton) ?? endOf(page).findLast(isLast)
  return showsAnswers(page, profile) ? (behind.findLast(ends) ?? behind.at(-1)) : undefined
}

/** Some pages want nothing but a file: once that stands there, a press on its field sends it. */
export function findWholeFile({ controls }: FormPage): Control | undefined {
  const isWhole = ({ role, value }: Control) => role === 'file' && value !== ''
  const isBare = controls.every((one) => one.role === 'link' || isWhole(one))
  return isBare ? controls.find(isWhole) : undefined
}

const YES = /^(确定|确认|是|是的|继续|同意|ok|yes|confirm)/i

const CHANGES = new RegExp(`${pageTexts.changes}\\n([^]*?)(?=\\n${pageTexts.gone}|$)`)

/** What the press on the last button has brought up. */
export function broughtBy(result: string): FormPage | undefined {
  const isTold = [sentTexts.yes, sentTexts.no].some((text) => result.startsWith(text))
  const [, shown = ''] = (isTold && CHANGES.exec(result)) || []
  return readForm(`${pageTexts.url}\n${shown}`)
}

/** Many sites ask once more, in a window that the press has opened: what was approved holds for that, too. */
export function findSecondPress(result: string): Control | undefined {
  const { controls = [], text = '' } = broughtBy(result) ?? {}
  const said = [...text.matchAll(/^- .+$/gm)].join('')
  const isAsked = /(确认|确定|是否|吗|不可|不能)/.test(said) && !controls.some(isField)
  const buttons = controls.filter((one) => isPressed(one) && !ASIDE.test(one.name))
  return isAsked ? buttons.find(({ name }) => YES.test(name.replaceAll(/\s/g, ''))) : undefined
}

const SUCCESS =
  /(投递|申请|提交|报名|应聘)成功|感谢(你|您)的(投递|申请|报名)|已收到(你|您)的(申请|简历|报名)|(申请|简历|报名)已收到/
/** Say it only where nothing is left to fill in. */
const RECEIPT = /收到[啦了]|(投递|申请|报名|应聘)(编号|序号)/

/** Rules for all applicants begin with an "if". */
const HAS_IT =
  /(?<![如若凡][^，。；\n]{0,5})已经?(成功)?(投递|申请|报名|应聘)过?了?(该|此|这个|本|当前)(职位|岗位)/

/** The words by which a site refuses an application that it has already. */
export const refusalOfSecond = ({ text }: FormPage): string | undefined => HAS_IT.exec(text)?.[0]

/** The words by which a site says that it has taken an application. */
export function successOn({ text, controls }: FormPage): string | undefined {
  const receipt = controls.some(isField) ? null : RECEIPT.exec(text)
  return (SUCCESS.exec(text) ?? receipt)?.[0]
}

/** No, sorry, too late, full: a site that takes an application has no use for them. */
const AGAINST =
  /[不未没無无勿满限仅只须]|要求|失败|错误|异常|繁忙|超时|过期|失效|截止|结束|重[试复]|抱歉|遗憾|\b(no|not|cannot|sorry|unfortunately|error|failed|only|must)\b|n[’']t\b/i

export const speaksAgainst = (text: string): boolean => AGAINST.test(text)
