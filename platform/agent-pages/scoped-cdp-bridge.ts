import { randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { createServer, type IncomingMessage } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Duplex } from 'node:stream'
import { type WebSocket, WebSocketServer } from 'ws'
import { z } from 'zod'
import type { AgentTab } from './page-types'
import {
  Message,
  newPeer,
  pageSession,
  type Params,
  type Peer,
  type PageSession,
  type Route,
  send,
} from './peer'
import { relay } from './relay'
import { createRootCommands, type RootParts, targetInfo } from './root-commands'
import { SubmissionGuard } from './submission-guard'

const MOST_BYTES = 16 * 1024 * 1024
/** On a page's session these concern the page's own frames and workers. */
const OWN_TARGETS = ['Target.setAutoAttach', 'Target.detachFromTarget']
/** A button may take its time to go down, but must not come up before; a picture moves the view. */
const IN_TURN = /^(Input\.|Agent\.|Page\.captureScreenshot$)/

const Described = z.object({ targetInfo: z.object({ targetId: z.string() }) })

export interface BridgeParts extends Omit<RootParts, 'prepare' | 'attach' | 'attachAgain'> {
  /** The active tab first. */
  getTabs: (taskId: string) => AgentTab[]
  /** Throws unless the task still runs under this epoch. */
  assertActive: (route: Route) => void
  /** A PNG as Base64 text, of what the command asks for. */
  takeScreenshot: (tab: AgentTab, params: Params) => Promise<string>
  /** The address in full; throws for one that no task's tab may show. */
  validateUrl: (url: unknown) => string
  /** Throws for a text that the task's agent has to keep to itself. */
  assertMayTell?: ((text: string, taskId: string) => void) | undefined
  /** Throws for a place to which neither the user nor the task's pages lead. */
  assertKnown: (url: string, taskId: string) => Promise<void>
}

/** A browser's debugging endpoint that knows the tabs of one task, for as long as its run lasts. */
export class ScopedCdpBridge {
  readonly routes = new Map<string, Route>()
  readonly peers = new Set<Peer>()
  readonly server = createServer((_request, response) => void response.writeHead(404).end())
  readonly sockets = new WebSocketServer({ noServer: true, maxPayload: MOST_BYTES })
  readonly listening: Promise<unknown>
  readonly #turns = new WeakMap<AgentTab, Promise<unknown>>()
  readonly #rootCommands: ReturnType<typeof createRootCommands>

  constructor(readonly parts: BridgeParts) {
    this.server.on('upgrade', (request, socket, head) => this.#admit(request, socket, head))
    this.server.listen(0, '127.0.0.1').unref()
    this.listening = once(this.server, 'listening')
    this.#rootCommands = createRootCommands({
      ...parts,
      prepare: (tab) => this.prepare(tab),
      attach: (peer, tab) => this.attach(peer, tab),
      attachAgain: (peer, tab) => this.attachAgain(peer, tab),
    })
  }

  async endpoint(taskId: string, epoch: string): Promise<string> {
    await this.listening
    const path = `/${randomBytes(32).toString('base64url')}`
    const route = { taskId, epoch }
    this.parts.assertActive(route)
    this.routes.set(path, route)
    const { port } = this.server.address() as AddressInfo
    return `ws://127.0.0.1:${port}${path}`
  }

  revoke(taskId: string): void {
    for (const [path, route] of this.routes) if (route.taskId === taskId) this.routes.delete(path)
    // One that does not answer a farewell would hold on to the pages.
    for (const peer of this.#peersOf(taskId)) peer.ws.terminate()
  }

  close(): void {
    this.routes.clear()
    for (const { ws } of this.peers) ws.terminate()
    this.sockets.close()
    this.server.close()
  }

  connect(ws: WebSocket, route: Route): void {
    const peer = newPeer(ws, route)
    this.peers.add(peer)
    ws.on('error', () => {})
    ws.on('close', () => this.#forget(peer))
    ws.on('message', (data: Buffer) => {
      const message = readMessage(data)
      if (message) void this.receive(peer, message)
      else ws.close()
    })
  }

  tabs({ route }: Peer): AgentTab[] {
    return this.parts.getTabs(route.taskId).filter(({ view }) => !view.page.destroyed)
  }

  async prepare(tab: AgentTab): Promise<void> {
    const link = tab.view.page.debugger
    if (!link.attached) link.attach('1.3')
    if (tab.cdpTargetId !== undefined) return
    tab.cdpTargetId = Described.parse(await link.send('Target.getTargetInfo')).targetInfo.targetId
  }

  async attach(peer: Peer, tab: AgentTab): Promise<string> {
    await this.prepare(tab)
    const sessionId = pageSession(tab)
    if (peer.sessions.has(sessionId)) return sessionId
    peer.sessions.set(sessionId, { tab })
    this.#listen(peer, tab)
    const params = { sessionId, targetInfo: targetInfo(tab), waitingForDebugger: false }
    send(peer, { method: 'Target.attachedToTarget', params })
    return sessionId
  }

  async attachAgain(peer: Peer, tab: AgentTab): Promise<string> {
    const sessionId = `${await this.attach(peer, tab)}#${++peer.serial}`
    peer.sessions.set(sessionId, { tab })
    return sessionId
  }

  async added(tab: AgentTab): Promise<void> {
    const peers = this.#peersOf(tab.taskId)
    if (peers.length === 0) return
    await this.prepare(tab)
    for (const peer of peers) {
      if (!this.#isActive(peer)) {
        peer.ws.close()
        continue
      }
      if (peer.discover) {
        send(peer, { method: 'Target.targetCreated', params: { targetInfo: targetInfo(tab) } })
      }
      if (peer.autoAttach) await this.attach(peer, tab)
    }
  }

  removed(tab: AgentTab): void {
    const targetId = tab.cdpTargetId
    for (const peer of this.#peersOf(tab.taskId)) {
      peer.listeners.get(tab.view.page)?.()
      peer.listeners.delete(tab.view.page)
      for (const [sessionId, session] of peer.sessions) {
        if (session.tab !== tab) continue
        peer.sessions.delete(sessionId)
        send(peer, { method: 'Target.detachedFromTarget', params: { sessionId, targetId } })
      }
      send(peer, { method: 'Target.targetDestroyed', params: { targetId } })
    }
  }

  async receive(peer: Peer, message: Message): Promise<void> {
    const { id, sessionId, method } = message
    const head = { id, ...(sessionId !== undefined && { sessionId }) }
    try {
      this.parts.assertActive(peer.route)
      const isRoot = sessionId === undefined || peer.browserSessions.has(sessionId)
      const result = await (isRoot ? this.#onRoot(peer, message) : this.#onPage(peer, message))
      this.parts.assertActive(peer.route)
      send(peer, { ...head, result: result ?? {} })
      if (isRoot && method === 'Browser.close') peer.ws.close()
    } catch (error) {
      const text = error instanceof Error ? error.message : String(error)
      send(peer, { ...head, error: { code: -32000, message: text } })
    }
  }

  async #onRoot(peer: Peer, { method, params, sessionId }: Message): Promise<object | void> {
    const tabs = this.tabs(peer)
    for (const tab of tabs) await this.prepare(tab)
    const target = () => {
      const named = tabs.find(({ cdpTargetId }) => cdpTargetId === params.targetId)
      if (!named) throw new Error('CDP target 不属于本任务')
      return named
    }
    const run = Object.hasOwn(this.#rootCommands, method) ? this.#rootCommands[method] : undefined
    if (!run) throw new Error(`不支持的浏览器根命令：${method}`)
    return run({ peer, params, tabs, target, isFurther: sessionId !== undefined })
  }

  async #onPage(peer: Peer, message: Message): Promise<object | void> {
    const session = peer.sessions.get(message.sessionId ?? '')
    if (session?.tab.taskId !== peer.route.taskId) throw new Error('CDP session 不属于本任务')
    const { tab } = session
    const carryOut = () => this.#onTab(peer, session, message)
    if (!IN_TURN.test(message.method)) return carryOut()
    const turn = (this.#turns.get(tab) ?? Promise.resolve()).then(carryOut)
    this.#turns.set(
      tab,
      turn.catch(() => {}),
    )
    return turn
  }

  async #onTab(
    peer: Peer,
    { tab, native }: PageSession,
    { method, params }: Message,
  ): Promise<object | void> {
    await tab.viewport.ready()
    this.parts.assertActive(peer.route)
    if (method === 'Page.captureScreenshot') {
      const take = () => this.parts.takeScreenshot(tab, params)
      return { data: await SubmissionGuard.of(tab.view.page).unseen(take) }
    }
    if (method === 'Target.getTargetInfo' && !native) return { targetInfo: targetInfo(tab) }
    if (method === 'Page.bringToFront') return this.parts.selectTab(tab.id, tab.taskId)
    // Otherwise a page could take the task's last tab with it.
    if (method === 'Page.close') return this.parts.closeTab(tab.id)
    if (/^(Browser|Target)\./.test(method) && !OWN_TARGETS.includes(method)) {
      throw new Error('不能通过页面 session 访问其他浏览器目标')
    }
    const given = this.#rewritten(peer, method, params)
    if (method === 'Input.insertText') this.parts.assertMayTell?.(String(given.text), tab.taskId)
    if (method === 'Page.navigate') await this.parts.assertKnown(String(given.url), tab.taskId)
    return relay(tab.view.page, method, given, native)
  }

  #rewritten(peer: Peer, method: string, params: Params): Params {
    switch (method) {
      case 'Page.navigate': {
        const { url } = params
        return { ...params, url: url === 'about:blank' ? url : this.parts.validateUrl(url) }
      }
      case 'Target.setAutoAttach':
        return { ...params, flatten: true }
      case 'Target.detachFromTarget':
        return { sessionId: nativeSession(peer, params) }
      default:
        return params
    }
  }

  #listen(peer: Peer, tab: AgentTab): void {
    const { page } = tab.view
    // The connection may have ended while the page was prepared.
    if (peer.listeners.has(page) || !this.peers.has(peer)) return
    const remove = page.debugger.on('message', (method, params, from) => {
      if (!this.#isActive(peer)) return
      const named = followChildren(peer, { tab }, method, params)
      const told = SubmissionGuard.of(page).secrets.hideFrom(named)
      send(peer, { method, params: told, sessionId: pageSession(tab, from) })
    })
    peer.listeners.set(page, remove)
  }

  #forget(peer: Peer): void {
    this.peers.delete(peer)
    for (const [page, remove] of peer.listeners) {
      remove()
      const isUsed = [...this.peers].some(({ listeners }) => listeners.has(page))
      // Its next user then finds every part of the protocol switched off, as after a start.
      if (!isUsed && !page.destroyed && page.debugger.attached) page.debugger.detach()
    }
  }

  #admit(request: IncomingMessage, socket: Duplex, head: Buffer): void {
    socket.on('error', () => {})
    const route = this.routes.get(request.url ?? '')
    if (!route || !this.#isActive({ route })) socket.destroy()
    else this.sockets.handleUpgrade(request, socket, head, (ws) => this.connect(ws, route))
  }

  #isActive({ route }: Pick<Peer, 'route'>): boolean {
    try {
      this.parts.assertActive(route)
      return true
    } catch {
      return false
    }
  }

  #peersOf(taskId: string): Peer[] {
    return [...this.peers].filter(({ route }) => route.taskId === taskId)
  }
}

function readMessage(data: Buffer): Message | undefined {
  try {
    return Message.safeParse(JSON.parse(data.toString())).data
  } catch {
    return undefined
  }
}

/** A page's frames and workers get names under which the peer, and no other, reaches them. */
function followChildren(peer: Peer, { tab }: PageSession, method: string, params: Params): Params {
  const native = params.sessionId
  if (typeof native !== 'string') return params
  const sessionId = pageSession(tab, native)
  if (method === 'Target.detachedFromTarget') {
    peer.sessions.delete(sessionId)
    return { ...params, sessionId }
  }
  if (method !== 'Target.attachedToTarget') return params
  peer.sessions.set(sessionId, { tab, native })
  const info = { ...(params.targetInfo as Params), browserContextId: `task-${tab.taskId}` }
  return { ...params, sessionId, targetInfo: info }
}

function nativeSession({ sessions }: Peer, { sessionId }: Params): string {
  const native = sessions.get(String(sessionId))?.native
  if (native === undefined) throw new Error('CDP session 不属于本任务')
  return native
}
