import { setTimeout as sleep } from 'node:timers/promises'
import { z } from 'zod'
import { SubmissionGuard } from '@/platform/agent-pages'
import type { Page } from '@/platform/shell'
import type { AgentCommand, PageObservation } from '@/web/model/agents/agent-commands'
import type { BrowserViewport } from './browser-viewport'
import {
  ACTION_GROUP,
  type AgentHand,
  enterPage,
  Evaluated,
  findNodes,
  Handle,
  letGo,
} from './isolated-hands'
import { keyCodeOf } from './keys'
import { MOST_LINES, takeSnapshot } from './page-snapshot'

const SETTLE_MS = 50
const MOST_SAMPLES = 5

const Tree = z.object({ nodes: z.array(z.unknown()) })
const Named = z.object({
  nodes: z.array(z.object({ name: z.object({ value: z.string().catch('') }).optional() })),
})
const Aim = z.object({ x: z.number(), y: z.number(), width: z.number(), height: z.number() })
type Aim = z.infer<typeof Aim>

const isSameAim = (a: Aim, b: Aim) =>
  a.x === b.x && a.y === b.y && a.width === b.width && a.height === b.height

type Params = Record<string, unknown>

const ELEMENT_OF_NODE = `function () {
  return this.nodeType === Node.ELEMENT_NODE ? this : this.parentElement
}`

/**
 * An agent's eyes and hands on one page. It sees numbered elements and acts on what it has just seen.
 * These commands are for workers without eyes of their own: ours works over the debugging endpoint, so
 * of all this only the guard and the viewport are in use with it.
 */
export class BrowserController {
  viewport?: BrowserViewport
  readonly refs = new Map<string, { node: number; generation: number }>()
  observation = 0
  generation = 0
  readonly #guard: SubmissionGuard
  /** The run's own tools act on the page, too, and without a command. */
  #isActing = false

  /** `assertActive` throws unless an agent's command is at work on this page right now. */
  constructor(
    readonly contents: Page,
    readonly tabId: string,
    readonly assertActive: () => void,
  ) {
    contents.on('navigationStarted', ({ mainFrame, sameDocument }) => {
      if (mainFrame || !sameDocument) this.invalidate()
    })
    contents.debugger.on('detached', () => this.invalidate())
    this.#guard = SubmissionGuard.of(contents)
  }

  /** Forgets the elements that were seen: they have moved or gone, or the user has taken over. */
  invalidate(): void {
    this.refs.clear()
    this.generation += 1
    if (this.#isActing && !this.#isActive()) this.#guard.release()
  }

  /** The run is over, and the page the user's. */
  release(): void {
    this.#guard.release()
  }

  async cdp(method: string, params: Params = {}): Promise<Params> {
    this.assertActive()
    await this.viewport?.ready()
    this.assertActive()
    const { destroyed, debugger: link } = this.contents
    if (destroyed) throw new Error('标签页已关闭')
    if (!link.attached) link.attach('1.3')
    try {
      return await link.send(method, params)
    } catch (error) {
      // A stop cuts the connection, which is not what the agent has to know.
      this.assertActive()
      throw error
    }
  }

  async observe(): Promise<PageObservation> {
    await this.viewport?.ready()
    this.invalidate()
    const { generation } = this
    await this.#guard.holdOnce()
    const { nodes } = Tree.parse(await this.cdp('Accessibility.getFullAXTree'))
    const world = await this.#enter()
    const passwords = new Set(await findNodes(this.#send, world, 'secrets'))
    const isLong = nodes.length > MOST_LINES
    const [start] = isLong ? await findNodes(this.#send, world, 'whereToRead') : []
    this.observation += 1
    const refPrefix = `${this.tabId}:e${this.observation}`
    const snapshot = takeSnapshot(nodes, { refPrefix, passwords, start })
    this.#assertUnmoved(generation, '观察期间页面变化，请重新 observe')
    for (const [ref, node] of snapshot.nodes) this.refs.set(ref, { node, generation })
    const { url, title } = this.contents
    const { secrets } = this.#guard
    const text = secrets.hideIn(snapshot.text)
    return { tabId: this.tabId, url, title: secrets.hideIn(title), snapshot: text }
  }

  async withNode<Result>(ref: string, act: (objectId: string) => Promise<Result>): Promise<Result> {
    await this.viewport?.ready()
    const seen = this.refs.get(ref)
    if (seen?.generation !== this.generation) throw new Error('ref 已失效，请重新 observe')
    try {
      const world = await this.#enter()
      return await this.#during(async () => {
        const objectId = await this.#resolve(seen.node, world)
        this.#assertUnmoved(seen.generation, '页面变化，请重新观察')
        return act(objectId)
      })
    } finally {
      await letGo(this.contents)
      this.invalidate()
    }
  }

  async #during<Result>(act: () => Promise<Result>): Promise<Result> {
    this.#isActing = true
    return this.#guard.during(act).finally(() => (this.#isActing = false))
  }

  async #resolve(backendNodeId: number, executionContextId: number): Promise<string> {
    const found = await this.cdp('DOM.resolveNode', {
      backendNodeId,
      executionContextId,
      objectGroup: ACTION_GROUP,
    }).catch(() => {
      this.assertActive()
      return {}
    })
    const { objectId: node } = Handle.parse(found).object ?? {}
    if (!node) throw new Error('元素已移除，请重新观察')
    const element = await this.cdp('Runtime.callFunctionOn', {
      objectId: node,
      functionDeclaration: ELEMENT_OF_NODE,
      objectGroup: ACTION_GROUP,
    })
    const { objectId } = Evaluated.parse(element).result
    if (!objectId) throw new Error('无法定位元素')
    return objectId
  }

  async callNode(
    objectId: string,
    functionDeclaration: string,
    values: readonly unknown[] = [],
  ): Promise<unknown> {
    const reply = await this.#askOf(objectId, 'Runtime.callFunctionOn', {
      functionDeclaration,
      arguments: values.map((value) => ({ value })),
      returnByValue: true,
    })
    const { result, exceptionDetails } = Evaluated.parse(reply)
    if (!exceptionDetails) return result.value
    throw new Error(exceptionDetails.exception?.description?.split('\n', 1)[0] || '页面操作失败')
  }

  /** An element goes with its page, which is then the reason to tell. */
  async #askOf(objectId: string, method: string, params: Params): Promise<Params> {
    const { generation } = this
    try {
      return await this.cdp(method, { objectId, ...params })
    } catch (error) {
      this.#assertUnmoved(generation, '页面变化，请重新观察')
      throw error
    }
  }

  async execute(command: AgentCommand): Promise<unknown> {
    switch (command.action) {
      case 'observe':
        return this.observe()
      case 'screenshot':
        return this.#guard.unseen(() =>
          this.cdp('Page.captureScreenshot', { format: 'png', captureBeyondViewport: false }),
        )
      case 'scroll':
        return this.#scroll(Number(command.dy))
      case 'press':
        return this.#press(command.key)
      case 'click':
      case 'fill':
      case 'select':
        return this.#actOn(command.action, command)
      default:
        throw new Error('不支持的浏览器操作')
    }
  }

  async #scroll(dy: number) {
    if (!(Math.abs(dy) <= 3000)) throw new Error('滚动范围无效')
    const expression = `window.scrollBy({ top: ${dy}, behavior: 'instant' })`
    await this.cdp('Runtime.evaluate', { expression })
    this.invalidate()
    return { ok: true }
  }

  async #press(key: unknown) {
    const code = keyCodeOf(key)
    const named = { key, code: key, windowsVirtualKeyCode: code }
    await this.#during(async () => {
      await this.cdp('Input.dispatchKeyEvent', { type: 'keyDown', ...named })
      await this.cdp('Input.dispatchKeyEvent', { type: 'keyUp', ...named })
    })
    this.invalidate()
    return { ok: true }
  }

  async #actOn(action: 'click' | 'fill' | 'select', { ref, value }: AgentCommand) {
    const isText = typeof value === 'string' && value.length <= 20_000
    if (action !== 'click' && !isText) throw new Error('填写内容无效')
    await this.withNode(String(ref), (element) => {
      if (action === 'click') return this.#click(element)
      return action === 'fill' ? this.#fill(element, value) : this.#ask(element, 'choose', value)
    })
    return { ok: true, next: '操作完成，请重新 observe 后继续' }
  }

  async #fill(element: string, text: unknown): Promise<void> {
    await this.#ask(element, 'enterField')
    this.#guard.note(String(text))
    await this.cdp('Input.insertText', { text })
    const written = await this.callNode(element, 'function () { return this.value }')
    if (written !== text) throw new Error('字段读回与填写值不一致，请观察后核对')
  }

  async #click(element: string): Promise<void> {
    const { x, y } = await this.#aim(element)
    await this.#ask(element, 'expectClick')
    const at = { x, y, button: 'left', clickCount: 1 }
    await this.cdp('Input.dispatchMouseEvent', { type: 'mousePressed', ...at })
    await this.cdp('Input.dispatchMouseEvent', { type: 'mouseReleased', ...at })
    await sleep(SETTLE_MS)
    // A page that the click has led elsewhere has no answer, and took the click.
    const astray = await this.#ask(element, 'endClick').catch(() => null)
    this.assertActive()
    if (typeof astray === 'string') throw new Error(`Error: ${astray}`)
  }

  async #nameOf(element: string): Promise<string> {
    const alone = { fetchRelatives: false }
    const reply = await this.#askOf(element, 'Accessibility.getPartialAXTree', alone)
    const { nodes } = Named.parse(reply)
    return nodes[0]?.name?.value ?? ''
  }

  /** Where to click, once the element has come to rest. */
  async #aim(element: string): Promise<Aim> {
    const name = await this.#nameOf(element)
    let last = Aim.parse(await this.#ask(element, 'aim', name))
    for (let sample = 0; sample < MOST_SAMPLES; sample++) {
      await sleep(SETTLE_MS)
      const now = Aim.parse(await this.#ask(element, 'aim', name))
      if (isSameAim(last, now)) return now
      last = now
    }
    throw new Error('页面布局仍在变化，请重新观察后操作')
  }

  #ask(element: string, hand: AgentHand, ...values: unknown[]): Promise<unknown> {
    const call = `function (...values) { return agentHands.${hand}(this, ...values) }`
    return this.callNode(element, call, values)
  }

  async #enter(): Promise<number> {
    const world = await enterPage(this.#send)
    this.assertActive()
    return world
  }

  readonly #send = (method: string, params?: Params) => this.cdp(method, params)

  #isActive(): boolean {
    try {
      this.assertActive()
      return true
    } catch {
      return false
    }
  }

  #assertUnmoved(generation: number, text: string): void {
    if (generation === this.generation) return
    // A stop makes the elements unknown, too.
    this.assertActive()
    throw new Error(text)
  }
}
