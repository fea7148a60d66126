import type { Server } from 'node:http'
import { WebSocketServer, type WebSocket } from 'ws'
import type { ServerParts } from '@/platform/server/parts'
import { hasEnded } from '@/platform/server/tasks/tasks'
import { servePageStream } from './page-stream'
import { NoBrowser } from './task-browsers'

const HEARTBEAT_MS = 5000
const PLACE = /^(?:\/api)?\/apply\/tasks\/([\w-]+)\/browser\/page$/
/** Close codes of the protocol. */
const codes = { done: 1000, refused: 1008, failed: 1011, restarting: 1012 }

type Parts = Pick<ServerParts, 'store' | 'accounts' | 'browsers' | 'log'>

/** The sockets over which users see and operate the browsers of their tasks. */
export function serveTaskBrowsers(server: Server, { store, accounts, browsers, log }: Parts) {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: 64 * 1024 })
  let isClosed = false

  function leave(socket: WebSocket, code: number, message: string, final: boolean) {
    socket.send(JSON.stringify({ t: 'closed', message, final }))
    socket.close(code)
  }

  async function showPages(socket: WebSocket, taskId: string, query: URLSearchParams) {
    const token = query.get('token') ?? ''
    const session = accounts.findSession(token)
    if (!session) throw new NoBrowser('登录已过期，请重新登录', true)
    const findTask = () => {
      // Closed data cannot be asked any more.
      if (isClosed || !accounts.findSession(token)) return undefined
      const task = store.tasks.find(taskId)
      return task?.uid === session.uid ? task : undefined
    }
    const task = findTask()
    if (!task) throw new NoBrowser('任务不存在或已删除', true)
    const browser = await browsers.reach(task, { isAutomatic: query.get('auto') === '1' })
    if (socket.readyState !== socket.OPEN) return

    const stream = servePageStream(socket, {
      browser,
      mayAct: () => findTask()?.status === 'IDLE' && !browsers.isDriven(taskId),
      onActed: () => browsers.touch(taskId),
    })
    const stopWatching = browsers.watch(taskId, {
      onTaskChanged: stream.tellState,
      leave: (message, isFinal) =>
        leave(socket, isFinal ? codes.done : codes.failed, message, isFinal),
    })
    const beating = setInterval(() => {
      if (isClosed) return
      const known = findTask()
      if (known && !hasEnded(known)) stream.beat()
      else leave(socket, codes.refused, '登录已过期，请重新登录', true)
    }, HEARTBEAT_MS)
    socket.on('close', () => {
      clearInterval(beating)
      stopWatching()
    })
  }

  server.on('upgrade', (request, connection, head) => {
    const { pathname, searchParams } = new URL(request.url ?? '/', 'http://server')
    const [, taskId] = PLACE.exec(pathname) ?? []
    if (!taskId) {
      connection.end('HTTP/1.1 404 Not Found\r\nConnection: close\r\n\r\n')
      return
    }
    sockets.handleUpgrade(request, connection, head, (socket) => {
      socket.on('error', () => {})
      showPages(socket, taskId, searchParams).catch((error: unknown) => {
        const isKnown = error instanceof NoBrowser
        if (!isKnown) log(error instanceof Error ? (error.stack ?? error.message) : String(error))
        const message = isKnown ? error.message : '网页预览暂不可用，正在恢复连接。'
        leave(socket, codes.refused, message, isKnown && error.isFinal)
      })
    })
  })

  return {
    /** The views come back by themselves once there is a server again. */
    close() {
      isClosed = true
      for (const socket of sockets.clients) socket.close(codes.restarting)
    },
  }
}
