import { answerFor } from '@/platform/server/model/user/form-answers'
import { type Control, type FormPage, isField } from './form-page'

/** Who applies, and how they are reached: two of them tell that a page shows the answers once more. */
const TELLING = ['姓名', '手机号', '邮箱', '毕业院校']

export const showsAnswers = ({ text, controls }: FormPage, profile: object): boolean =>
  !controls.some(isField) &&
  TELLING.map((name) => answerFor(name, profile)).filter((one) => one && text.includes(one))
    .length > 1

/** Some pages want nothing but a file: once that stands there, a press on its field sends it. */
export function findWholeFile({ controls }: FormPage): Control | undefined {
  const isWhole = ({ role, value }: Control) => role === 'file' && value !== ''
  const isBare = controls.every((one) => one.role === 'link' || isWhole(one))
  return isBare ? controls.find(isWhole) : undefined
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
  /[不未没無无勿满仅只须]|(?<!有)限|要求|失败|错误|异常|繁忙|超时|过期|失效|(截止|结束)(?![后前])|停[止招]|重[试复新]|抱歉|遗憾|\b(no|not|cannot|sorry|unfortunately|error|failed|only|must)\b|n[’']t\b/i

export const speaksAgainst = (text: string): boolean => AGAINST.test(text)

const TAKEN =
  /成功|收[到讫]|已经?([提递上]?交|投|报名|报考|申请|发送|送达|呈送|报送|寄出|送出)|(提交|登记|报名|投递|申请)(好了|完[成毕])|(回复|答复|联系|通知)[您你]|received|success|submitted/i
/** Whoever is thanked for their interest has got no further. */
const THANKS = new RegExp(`(感谢|谢谢)(?!([你您]的?)?关注)|thank|${TAKEN.source}`, 'i')

export const saysThanks = (text: string): boolean => THANKS.test(text) && !speaksAgainst(text)

/** Those who take nothing may thank their visitors, too. */
export const saysTaken = (text: string): boolean => TAKEN.test(text) && !speaksAgainst(text)

/** The site itself doesn't know yet what becomes of it. */
export const isUndecided = (text: string): boolean => /超时|排队|处理中|timed? ?out/i.test(text)

/** What an applicant has done before, or when they may come again: 上个月刚面试过，三个月后再来吧. */
const OF_PAST = /(?<![超通经不没已期])过了?(?=面试|\P{L}|$)|[天周月年]以?后再/u

/** Nothing that is put right in a field changes it: the opening is closed, or the site has the application. */
export const isOfApplication = (text: string): boolean =>
  (OF_PAST.test(text) || /报过?名|报考|投递|应聘|招聘|申请|岗位|职位|\bappl/i.test(text)) &&
  !/格式|填|修改|正确|为空/.test(text)

/** Whoever is sorry has taken nothing. */
export const isSorry = (text: string): boolean =>
  /抱歉|遗憾|不予|未被|未能|sorry|unfortunately/i.test(text) && !TAKEN.test(text)

/** A site that has the application may warn of a second one in the same breath. */
export const closesOpening = (text: string): boolean =>
  isOfApplication(text) && speaksAgainst(text) && !THANKS.test(text)
