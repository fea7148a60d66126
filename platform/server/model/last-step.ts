import { type Control, type FormPage, isField, readForm } from './form-page'

const SUBMIT = /提交|投递|submit|apply/i
/** Keeps the form, leaves it, or belongs to a part of it. */
const ASIDE =
  /保存|暂存|草稿|返回|取消|重置|清空|预览|上一|下一|验证码|添加|新增|增加|上传|选择|删除|图标|退出|登录|注册|关闭|不同意|save|back|cancel|reset|add|upload/i

const isPressed = ({ role }: Control) => role === 'button' || role === 'clickable'

/** By its name, or because a form ends with it: 发送. Many sites have one of that name above the form, too. */
export function findSendButton({ controls }: FormPage): Control | undefined {
  const fields = controls.filter((one) => !one.choices && (isField(one) || one.role === 'file'))
  const last = Math.max(-1, ...fields.map((one) => controls.indexOf(one)))
  const behind = controls.slice(last + 1).filter((one) => isPressed(one) && !ASIDE.test(one.name))
  const isNamed = ({ name }: Control) => SUBMIT.test(name)
  return (
    behind.find(isNamed) ??
    controls.find((one) => one.role === 'button' && isNamed(one)) ??
    (fields.length > 0
      ? behind.findLast(({ role, name }) => role === 'button' && name !== '')
      : undefined)
  )
}

/** Some pages want nothing but a file: once that stands there, a press on its field sends it. */
export function findWholeFile({ controls }: FormPage): Control | undefined {
  const isWhole = ({ role, value }: Control) => role === 'file' && value !== ''
  const isBare = controls.every((one) => one.role === 'link' || isWhole(one))
  return isBare ? controls.find(isWhole) : undefined
}

const YES = /^(确定|确认|是|是的|继续|同意|ok|yes|confirm)/i

/** Many sites ask once more, in a window that the press has opened: what was approved holds for that, too. */
export function findSecondPress(result: string): Control | undefined {
  const [, shown = ''] =
    /(?:没有发出申请|已把申请发出)。[^]*?网页有这些变化，其余不变：\n([^]*?)(?=\n不再显示：|$)/.exec(
      result,
    ) ?? []
  const { controls = [] } = readForm(`网址：\n${shown}`) ?? {}
  const isAsked = /(确认|确定|是否|吗|不可|不能)/.test(shown) && !controls.some(isField)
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
