import type { WebSocket } from 'ws'
import { z } from 'zod'
import type { Remove } from '@/platform/chromium/events'
import type { AgentTab, GuardedPage } from './page-types'

export interface Route {
  taskId: string
  epoch: string
}

export type Params = Record<string, unknown>

export interface PageSession {
  tab: AgentTab
  /** As the page's debugger names a frame or worker of the page. */
  native?: string
}

/** One connection to the endpoint. */
export interface Peer {
  ws: WebSocket
  route: Route
  sessions: Map<string, PageSession>
  /** Further sessions on the browser as a whole. */
  browserSessions: Set<string>
  serial: number
  listeners: Map<GuardedPage, Remove>
  autoAttach: boolean
  discover: boolean
}

export const Message = z.object({
  id: z.number().optional(),
  method: z.string(),
  params: z.record(z.string(), z.unknown()).default({}),
  sessionId: z.string().optional(),
})
export type Message = z.infer<typeof Message>

export const newPeer = (ws: WebSocket, route: Route): Peer => ({
  ws,
  route,
  sessions: new Map(),
  browserSessions: new Set(),
  serial: 0,
  listeners: new Map(),
  autoAttach: false,
  discover: false,
})

export function send({ ws }: Peer, record: object): void {
  if (ws.readyState === ws.OPEN) ws.send(JSON.stringify(record))
}

export const pageSession = (tab: AgentTab, native = '') =>
  native ? `page-${tab.id}/${native}` : `page-${tab.id}`
