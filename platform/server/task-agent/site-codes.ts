import { z } from 'zod'
import type { SubmissionGuard } from '@/platform/agent-pages'
import type { Session } from '@/platform/chromium/protocol'
import type { TaskBrowser } from '@/platform/server/task-browsers/browser'
import type { Tab } from '@/platform/server/task-browsers/tab'
import { maskPhone } from '@/web/model/accounts/phone'
import type { CloudCommand } from '@/web/model/agents/cloud-commands'
import type { AttentionTodo } from '@/web/model/applications/attention'
import { letsIn } from '@/web/model/applications/form-words'

type Asked = Extract<CloudCommand, { step: 'code' }>

interface Request {
  tab: Tab
  to: string
  backendNodeId: number
  login: number | undefined
  attempt: number
  wasTyped: boolean
}

/** A site that logs in without a new page needs no longer, either. */
const LOGGED_IN_WITHIN = 4000
const TOO_OFTEN =
  '已经请用户填过两次验证码。请用 request_user_action 让用户自己在网页上登录，不再调用这个工具'
const FOCUS = `function () {
  this.scrollIntoView({ block: 'center' })
  this.focus()
  this.select?.()
}`

const CAPTION = `function () {
  return this.innerText || this.value || this.ariaLabel || this.alt || ''
}`

const Handle = z.object({ object: z.object({ objectId: z.string() }) })
const Text = z.object({ result: z.object({ value: z.string() }) })
const Quads = z.object({ quads: z.array(z.array(z.number())) })

async function handleOf(page: Session, backendNodeId: number): Promise<string> {
  return Handle.parse(await page.send('DOM.resolveNode', { backendNodeId })).object.objectId
}

/** What an agent takes for the button of a login may be one that sends a form. */
async function isEntry(page: Session, backendNodeId: number): Promise<boolean> {
  const objectId = await handleOf(page, backendNodeId)
  const asked = { objectId, functionDeclaration: CAPTION, returnByValue: true }
  return letsIn(Text.parse(await page.send('Runtime.callFunctionOn', asked)).result.value)
}

async function press(page: Session, backendNodeId: number): Promise<void> {
  const node = { backendNodeId }
  await page.send('DOM.scrollIntoViewIfNeeded', node)
  const [quad] = Quads.parse(await page.send('DOM.getContentQuads', node)).quads
  if (!quad) return
  const [left = 0, top = 0, , , right = 0, bottom = 0] = quad
  const at = { x: (left + right) / 2, y: (top + bottom) / 2 }
  const button = { ...at, button: 'left', buttons: 1, clickCount: 1 }
  await page.send('Input.dispatchMouseEvent', { type: 'mousePressed', ...button })
  await page.send('Input.dispatchMouseEvent', { type: 'mouseReleased', ...button })
}

/** As a person types it, for some sites have a box for each digit. */
async function write(page: Session, backendNodeId: number, code: string): Promise<void> {
  const objectId = await handleOf(page, backendNodeId)
  await page.send('Runtime.callFunctionOn', { objectId, functionDeclaration: FOCUS })
  await page.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', windowsVirtualKeyCode: 8 })
  for (const text of code) {
    await page.send('Input.dispatchKeyEvent', { type: 'keyDown', key: text, text })
    await page.send('Input.dispatchKeyEvent', { type: 'keyUp', key: text })
  }
}

const maskEmail = (email: string) => email.replace(/^(.{1,2}).*@/, '$1***@')

/** Login codes on their way from a user to a page. The agent that asks for one never sees it. */
export function createSiteCodes(now: () => string, guardOf: (tab: Tab) => SubmissionGuard) {
  const requests = new Map<string, Request>()

  return {
    /** The to-do by which the user is asked; a second time it says why. */
    ask(taskId: string, tab: Tab, { by, to, backendNodeId, login }: Asked): AttentionTodo {
      const last = requests.get(taskId)
      const attempt = (last?.attempt ?? 0) + 1
      if (attempt > 2) throw new Error(TOO_OFTEN)
      requests.set(taskId, { tab, to, backendNodeId, login, attempt, wasTyped: false })
      const retry = last && (last.wasTyped ? ('wrong_code' as const) : ('resent' as const))
      const prompt = { sentAt: now(), attempt, ...(retry && { retry }) }
      const isSms = by === 'sms'
      return {
        id: crypto.randomUUID(),
        kind: 'action',
        action: isSms ? '填写短信验证码' : '填写邮箱验证码',
        createdAt: now(),
        ...(isSms
          ? { smsCode: { ...prompt, arm: 'dialog' as const, phone: maskPhone(to) } }
          : { emailCode: { ...prompt, email: maskEmail(to) } }),
      }
    },
    /**
     * The login is the user's own, and with it the press on its button. Beside a form a code only proves a
     * phone number: nothing is pressed, and nothing leaves for it. False where the page that asked has gone.
     */
    async type(taskId: string, code: string, { tabs }: TaskBrowser): Promise<boolean> {
      const request = requests.get(taskId)
      if (!request || !tabs.includes(request.tab)) return false
      const { tab, to, backendNodeId, login } = request
      const { page } = tab
      const entry =
        login !== undefined && (await isEntry(page, login).catch(() => false)) ? login : null
      const guard = guardOf(tab)
      await guard.letOut({ kind: 'code', to: entry === null ? null : to }, async () => {
        const arrived = tab.nextDocument(LOGGED_IN_WITHIN)
        const typed = guard.during(async () => {
          await write(page, backendNodeId, code)
          request.wasTyped = true
          if (entry !== null) await press(page, entry)
        })
        await typed.catch((error: unknown) => {
          // The site has answered at once.
          const [, said] = /网页提示：(.*)/s.exec(String(error)) ?? []
          if (said) guard.missed.noteSaid(said)
        })
        if (entry !== null) await arrived
      })
      guard.release()
      return true
    },
    /** The site has let its user in. */
    forget: (taskId: string) => void requests.delete(taskId),
  }
}
export type SiteCodes = ReturnType<typeof createSiteCodes>
