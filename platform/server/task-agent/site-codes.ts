import { setTimeout as sleep } from 'node:timers/promises'
import { z } from 'zod'
import { SaidByPage, type SubmissionGuard } from '@/platform/agent-pages'
import type { Session } from '@/platform/chromium/protocol'
import type { TaskBrowser } from '@/platform/server/task-browsers/browser'
import type { Tab } from '@/platform/server/task-browsers/tab'
import { maskPhone } from '@/web/model/accounts/phone'
import type { CloudCommand } from '@/web/model/agents/cloud-commands'
import type { AttentionTodo } from '@/web/model/applications/attention'
import spotOn from './in-page/spot-on.js?in-page'

type Asked = Extract<CloudCommand, { step: 'code' }>

interface Request extends Asked {
  tab: Tab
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

/** A page that is busy covers itself for a while. */
const FREE_WITHIN = 3000
const BETWEEN_LOOKS = 200
const COVERED = '这个按钮被别的内容挡住了，请先关掉挡住它的内容'

const Handle = z.object({ object: z.object({ objectId: z.string() }) })
const Spot = z.object({
  result: z.object({ value: z.object({ x: z.number(), y: z.number() }).nullish() }),
})

/** Elements are known by their nodes, for some forms stand in frames. */
async function callOn(page: Session, backendNodeId: number, functionDeclaration: string) {
  const { object } = Handle.parse(await page.send('DOM.resolveNode', { backendNodeId }))
  const asked = { objectId: object.objectId, functionDeclaration, returnByValue: true }
  return page.send('Runtime.callFunctionOn', asked)
}

/** What lies over a button may be one that sends something. */
async function press(page: Session, backendNodeId: number): Promise<void> {
  const look = async () =>
    Spot.parse(await callOn(page, backendNodeId, `function () { return ${spotOn}(this) }`)).result
      .value
  let spot = await look()
  for (const start = performance.now(); !spot; spot = await look()) {
    if (performance.now() - start > FREE_WITHIN) throw new Error(COVERED)
    await sleep(BETWEEN_LOOKS)
  }
  const button = { ...spot, button: 'left', buttons: 1, clickCount: 1 }
  await page.send('Input.dispatchMouseEvent', { type: 'mousePressed', ...button })
  await page.send('Input.dispatchMouseEvent', { type: 'mouseReleased', ...button })
}

/** As a person types it, for some sites have a box for each digit. */
async function write(page: Session, backendNodeId: number, code: string): Promise<void> {
  await callOn(page, backendNodeId, FOCUS)
  await page.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', windowsVirtualKeyCode: 8 })
  for (const text of code) {
    await page.send('Input.dispatchKeyEvent', { type: 'keyDown', key: text, text })
    await page.send('Input.dispatchKeyEvent', { type: 'keyUp', key: text })
  }
}

const maskEmail = (email: string) => email.replace(/^(.{1,2}).*@/, '$1***@')

/** Codes on their way from a site to its user, and from them into the page. The agent that asks for one never sees it. */
export function createSiteCodes(now: () => string, guardOf: (tab: Tab) => SubmissionGuard) {
  const requests = new Map<string, Request>()

  /** Answers what the site has said to that. */
  function haveSent(tab: Tab, button: number, to: string): Promise<string> {
    const guard = guardOf(tab)
    return guard.letOut({ kind: 'code', to }, async (passage) => {
      try {
        await guard.during(() => press(tab.page, button))
        await passage.whenUsed()
        return ''
      } catch (error) {
        // Many sites say there that the code is on its way.
        if (!(error instanceof SaidByPage)) throw error
        return `网页提示：${error.said}`
      }
    })
  }

  /** The to-do by which the user is asked; a second time it says why. */
  function todoFor({ by, to, attempt }: Request, last: Request | undefined): AttentionTodo {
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
  }

  return {
    /** Has the site send one, where it hasn't yet. */
    async ask(taskId: string, tab: Tab, asked: Asked) {
      const last = requests.get(taskId)
      const request = { ...asked, tab, attempt: (last?.attempt ?? 0) + 1, wasTyped: false }
      if (request.attempt > 2) throw new Error(TOO_OFTEN)
      const { button, to } = asked
      const notice = button === undefined ? '' : await haveSent(tab, button, to)
      requests.set(taskId, request)
      return { attention: todoFor(request, last), notice }
    },
    /**
     * The login is the user's own, and with it the press on its button. Beside a form a code only proves where
     * they can be reached: nothing is pressed, and nothing leaves for it. False where it couldn't be typed.
     */
    async type(taskId: string, code: string, { tabs }: TaskBrowser): Promise<boolean> {
      const request = requests.get(taskId)
      if (!request || !tabs.includes(request.tab)) return false
      const { tab, to, backendNodeId, login } = request
      const guard = guardOf(tab)
      const errand = { kind: 'code', to: login === undefined ? null : to } as const
      await guard.letOut(errand, async () => {
        const arrived = tab.nextDocument(LOGGED_IN_WITHIN)
        const typed = guard.during(async () => {
          await write(tab.page, backendNodeId, code)
          request.wasTyped = true
          if (login !== undefined) await press(tab.page, login)
        })
        // Its agent reads next what the site has answered at once.
        await typed.catch((error: unknown) => {
          if (error instanceof SaidByPage) guard.missed.noteSaid(error.said)
        })
        if (login !== undefined) await arrived
      })
      guard.release()
      return request.wasTyped
    },
    /** The site has let its user in. */
    forget: (taskId: string) => void requests.delete(taskId),
  }
}
export type SiteCodes = ReturnType<typeof createSiteCodes>
