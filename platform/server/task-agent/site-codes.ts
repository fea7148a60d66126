import { setTimeout as sleep } from 'node:timers/promises'
import { z } from 'zod'
import type { Session } from '@/platform/chromium/protocol'
import type { TaskBrowser } from '@/platform/server/task-browsers/browser'
import type { Tab } from '@/platform/server/task-browsers/tab'
import { maskPhone } from '@/web/model/accounts/phone'
import type { CloudCommand } from '@/web/model/agents/cloud-commands'
import type { AttentionTodo } from '@/web/model/applications/attention'
import letsIn from './in-page/lets-in.js?in-page'

type Asked = Extract<CloudCommand, { step: 'code' }>

interface Request {
  tab: Tab
  backendNodeId: number
  login: number | undefined
  attempt: number
  wasTyped: boolean
}

/** What comes right after an agent has left a page still counts as the agent's. */
const FREE_AFTER = 250
/** A site that logs in without a new page needs no longer, either. */
const LOGGED_IN_WITHIN = 4000
const TOO_OFTEN =
  '已经请用户填过两次验证码。请用 request_user_action 让用户自己在网页上登录，不再调用这个工具'
const FOCUS = `function () {
  this.scrollIntoView({ block: 'center' })
  this.focus()
  this.select?.()
}`

const LETS_IN = `function (field) { return ${letsIn}(this, field) }`

const Handle = z.object({ object: z.object({ objectId: z.string() }) })
const Verdict = z.object({ result: z.object({ value: z.boolean() }) })
const Quads = z.object({ quads: z.array(z.array(z.number())) })

async function handleOf(page: Session, backendNodeId: number): Promise<string> {
  return Handle.parse(await page.send('DOM.resolveNode', { backendNodeId })).object.objectId
}

/** Beside a whole form a code proves a phone number: a key there might send the form. */
const STANDS_ALONE = `function () {
  const fields = [...this.ownerDocument.querySelectorAll('input, select, textarea')]
  const isOpen = (one) => !/^(hidden|checkbox|radio|button|submit|image)$/.test(one.type) && one.checkVisibility()
  return fields.filter((one) => isOpen(one) && one.maxLength !== 1).length <= 4
}`

async function standsAlone(page: Session, objectId: string): Promise<boolean> {
  const asked = { objectId, functionDeclaration: STANDS_ALONE, returnByValue: true }
  return Verdict.parse(await page.send('Runtime.callFunctionOn', asked)).result.value
}

/** Where the button is that lets the user in with their code; null for one that is something else. */
async function findLogin(page: Session, login: number, field: string) {
  const asked = {
    objectId: await handleOf(page, login),
    functionDeclaration: LETS_IN,
    arguments: [{ objectId: field }],
    returnByValue: true,
  }
  const { result } = Verdict.parse(await page.send('Runtime.callFunctionOn', asked))
  if (!result.value) return null
  const node = { backendNodeId: login }
  await page.send('DOM.scrollIntoViewIfNeeded', node)
  const [quad] = Quads.parse(await page.send('DOM.getContentQuads', node)).quads
  const [left = 0, top = 0, , , right = 0, bottom = 0] = quad ?? []
  return quad ? { x: (left + right) / 2, y: (top + bottom) / 2 } : null
}

/** The login is the user's own, and with it its last press: on its button, or else a key. */
async function logIn(page: Session, { login }: Request, field: string): Promise<void> {
  const at = login === undefined ? null : await findLogin(page, login, field).catch(() => null)
  if (!at && !(await standsAlone(page, field))) return
  const enter = { key: 'Enter', code: 'Enter', windowsVirtualKeyCode: 13 }
  if (at) {
    const press = { ...at, button: 'left', buttons: 1, clickCount: 1 }
    await page.send('Input.dispatchMouseEvent', { type: 'mousePressed', ...press })
    await page.send('Input.dispatchMouseEvent', { type: 'mouseReleased', ...press })
  } else {
    await page.send('Input.dispatchKeyEvent', { type: 'keyDown', text: '\r', ...enter })
    await page.send('Input.dispatchKeyEvent', { type: 'keyUp', ...enter })
  }
}

const maskEmail = (email: string) => email.replace(/^(.{1,2}).*@/, '$1***@')

/** Login codes on their way from a user to a page. The agent that asks for one never sees it. */
export function createSiteCodes(now: () => string) {
  const requests = new Map<string, Request>()

  return {
    /** The to-do by which the user is asked; a second time it says why. */
    ask(taskId: string, tab: Tab, { by, to, backendNodeId, login }: Asked): AttentionTodo {
      const last = requests.get(taskId)
      const attempt = (last?.attempt ?? 0) + 1
      if (attempt > 2) throw new Error(TOO_OFTEN)
      requests.set(taskId, { tab, backendNodeId, login, attempt, wasTyped: false })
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
    /** As a person types it, for some sites have a box for each digit. False where the page that asked has gone. */
    async type(taskId: string, code: string, { tabs }: TaskBrowser): Promise<boolean> {
      const request = requests.get(taskId)
      if (!request || !tabs.includes(request.tab)) return false
      const { page } = request.tab
      await sleep(FREE_AFTER)
      const objectId = await handleOf(page, request.backendNodeId)
      await page.send('Runtime.callFunctionOn', { objectId, functionDeclaration: FOCUS })
      await page.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', windowsVirtualKeyCode: 8 })
      for (const text of code) {
        await page.send('Input.dispatchKeyEvent', { type: 'keyDown', key: text, text })
        await page.send('Input.dispatchKeyEvent', { type: 'keyUp', key: text })
      }
      request.wasTyped = true
      const arrived = request.tab.nextDocument(LOGGED_IN_WITHIN)
      await logIn(page, request, objectId)
      await arrived
      return true
    },
    /** The site has let its user in. */
    forget: (taskId: string) => void requests.delete(taskId),
  }
}
export type SiteCodes = ReturnType<typeof createSiteCodes>
