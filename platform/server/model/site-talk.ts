import { call, say, type ScriptReply, type TurnView } from './chat-request'
import { readForm } from './form-page'

const CANNOT =
  '我在这里打不开网页。把岗位链接贴到 [AI自动网申](/dashboard/apply)，就能启动独立的投递任务。'

const titleIn = (result: string) => /^标题：(.+)$/m.exec(result)?.[1] ?? '这个网页'

/** Opens the address that the user has given, or looks again at the page that they hand back. */
export function lookAtSite({ userText, steps, tools }: TurnView): ScriptReply {
  if (!tools.has('observe')) return say(CANNOT)
  const [url] = /https?:\/\/[^\s，。）」]+/.exec(userText) ?? []
  const last = steps.at(-1)
  if (!last && url) return call('tabs', { operation: 'new', url })
  if (!last || last.name === 'tabs') return call('observe')
  if (last.name === 'request_user_action') {
    return say('这个网站需要你登录。浏览器已经打开，请登录后点「交还助手」，再发消息给我。')
  }
  const page = readForm(last.result)
  if (!page) return say(`网页没有打开：${last.result}`)
  const isLogin =
    page.controls.some(({ name, value }) => value === '[密码]' || /密码/.test(name)) ||
    /扫码登录|请先登录/.test(page.text)
  if (isLogin) return call('request_user_action', { kind: 'login', action: '登录招聘网站' })
  const links = page.controls
    .filter(({ role, name }) => role === 'link' && name)
    .map(({ name }) => `- ${name}`)
  const list = links.length > 0 ? `，页面上有：\n\n${links.slice(0, 8).join('\n')}` : '。'
  return say(`已打开「${titleIn(last.result)}」${list}\n\n想投递的话，告诉我「投递岗位」。`)
}
