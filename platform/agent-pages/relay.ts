import { setTimeout as sleep } from 'node:timers/promises'
import type { GuardedPage } from './page-types'
import { SubmissionGuard } from './submission-guard'

const YOURS = '这项操作会绕过页面的保护，不能使用'
const CONFIRMS = '网页的询问请由用户决定'
/** What a click sets off has left the page by then. */
const SETTLE_MS = 60

/** These take requests out of the client's hands, or read what was sent in the user's name. */
const REFUSED =
  /^(Fetch|ServiceWorker|WebAuthn|Storage|IO)\.|^Network\.(get(All)?Cookies|setCookies?|getRequestPostData|setBypassServiceWorker|replayXHR|loadNetworkResource)$|^Page\.(setBypassCSP|getCookies)$/
/** More than a look, though no input. */
const ACTS = /^(Page\.(navigate|reload|setDocumentContent)|DOM\.set)/
const SETS_OFF = /^(mouseReleased|touchEnd|keyUp,(Enter| ))/
const TYPED = ['Input.insertText', 'Input.imeSetComposition', 'Input.dispatchKeyEvent']

type Params = Record<string, unknown>

/**
 * What a run's own tools ask of a page, under the same guard as the page commands. Inputs are refused
 * as the page receives them, wherever they land.
 */
export async function relay(
  page: GuardedPage,
  method: string,
  params: Params,
  sessionId?: string,
): Promise<Params> {
  const guard = SubmissionGuard.of(page)
  const send = () => page.debugger.send(method, params, sessionId)
  if (method === 'Agent.endStep') return guard.endStep()
  if (method === 'Agent.beginStep') {
    await guard.beginStep(params.fills === true)
    return {}
  }
  if (method === 'Agent.lookBy') {
    await guard.lookBy(String(params.world), String(params.look))
    return {}
  }
  if (REFUSED.test(method)) throw new Error(YOURS)
  if (method === 'Page.handleJavaScriptDialog' && params.accept === true) throw new Error(CONFIRMS)
  if (isInput(method, params)) {
    if (TYPED.includes(method)) await assertMayType(guard, params)
    return guard.during(async () => {
      const reply = await send()
      if (SETS_OFF.test([params.type, params.key].join(','))) await sleep(SETTLE_MS)
      return reply
    })
  }
  await guard.holdOnce()
  if (ACTS.test(method)) guard.noteAct()
  return guard.secrets.hideFrom(await send()) as Params
}

const isInput = (method: string, { type }: Params) =>
  method === 'DOM.setFileInputFiles' || (method.startsWith('Input.') && type !== 'mouseMoved')

async function assertMayType(guard: SubmissionGuard, { text }: Params): Promise<void> {
  if (typeof text !== 'string' || text === '') return
  await guard.assertMayType()
  guard.note(text)
}
