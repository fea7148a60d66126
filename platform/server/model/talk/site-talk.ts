import { call, say, type ScriptReply, type TurnView } from '@/platform/server/model/chat-request'
import { readForm } from '@/platform/server/model/page/form-page'
import { pageTexts } from '@/web/model/agents/model-texts'
import { tellStart } from './job-talk'

const CANNOT =
  '我在这里打不开网页。把岗位链接贴到 [AI自动网申](/dashboard/apply)，就能启动独立的投递任务。'

const TITLE = new RegExp(`^${pageTexts.title}(.+)$`, 'm')
const titleIn = (result: string) => TITLE.exec(result)?.[1] ?? '这个网页'

const OPENED = '已打开「'
const addressIn = (text: string) => /https?:\/\/[^\s，。）」]+/.exec(text)?.[0]

/** Only who says so applies, not who asks about applications. */
const WANTED = /^(?:请|帮我|我想|我要)*(?:投递|申请|网申|投)(?:一下)?\s*(?:这|它|https?:|$)/

/** The page that the user wants to apply on: the one they name, or the one that they have just been shown. */
export function applyOnSite(turn: TurnView): ScriptReply | undefined {
  const { userText, heard, said, steps } = turn
  const [started] = steps
  const named = addressIn(userText)
  const isQuestion = /[？?]|什么|吗/.test(userText.replace(named ?? '', ''))
  if (!WANTED.test(userText) || isQuestion) return undefined
  const shown = heard[0]?.startsWith(OPENED) ? said.findLast(addressIn) : undefined
  const url = named ?? addressIn(shown ?? '')
  if (!url) return undefined
  return started ? tellStart(turn, started.result) : call('start_application', { url })
}

/** Opens the address that the user has given, or looks again at the page that they hand back. */
export function lookAtSite({ userText, steps, tools }: TurnView): ScriptReply {
  if (!tools.has('observe')) return say(CANNOT)
  const url = addressIn(userText)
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
  return say(`${OPENED}${titleIn(last.result)}」${list}\n\n想投递的话，告诉我「投递这个岗位」。`)
}
