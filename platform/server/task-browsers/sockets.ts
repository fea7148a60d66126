import type { Server } from 'node:http'
import { WebSocketServer, type WebSocket } from 'ws'
import { askedAddress } from '@/platform/server/http/asked-address'
import { isOwnRequest } from '@/platform/server/http/own-names'
import { serveLivePage } from '@/platform/server/live-page/mirror-stream'
import type { ServerParts } from '@/platform/server/parts'
import { type BrowserOwner, NoBrowser } from './browser-owners'
import { servePageStream, type Viewer } from './page-stream'
import { serveRemoteDesktop } from './remote-desktop'
import type { TaskBrowsers, Watcher } from './task-browsers'

const HEARTBEAT_MS = 5000
/** For a view that doesn't answer when it is told to leave. */
const PATIENCE_MS = 500
const PLACE = /^(?:\/api)?(\/[a-z/]+)\/([\w-]+)\/browser\/(page|dom|screen)$/
const NO_TASK = '任务不存在或已删除'
/** Close codes of the protocol. */
const codes = { done: 1000, refused: 1008, failed: 1011, restarting: 1012 }

type Parts = Pick<ServerParts, 'accounts' | 'browsers' | 'coach' | 'log'>

/** How one kind of view is served. */
interface View {
  /** The task, for as long as whoever opened the socket may see it. */
  findTask: () => BrowserOwner | undefined
  /** Why there is none. */
  sayWhy: () => string
  serve: (socket: WebSocket, viewer: Viewer) => { onTaskChanged?: () => void; beat?: () => void }
  /** Says why the socket closes next. */
  bidFarewell: (socket: WebSocket, message: string, final: boolean) => void
}

/** The sockets over which users see and operate the browsers of their tasks. */
export function serveTaskBrowsers(server: Server, { accounts, log, ...parts }: Parts) {
  const pools = [parts.browsers, parts.coach.browsers]
  const sockets = new WebSocketServer({
    noServer: true,
    maxPayload: 64 * 1024,
    // A mirrored page is text; pictures go as they are.
    perMessageDeflate: { threshold: 0 },
  })
  let isClosed = false

  /** Messages of our own, for those who are logged in. */
  const ownView =
    (serve: View['serve']) =>
    ({ owners }: TaskBrowsers, taskId: string, query: URLSearchParams): View => {
      const token = query.get('token') ?? ''
      const opened = accounts.findByTicket(taskId, token) ?? accounts.findSession(token)
      const findSession = () => (opened && accounts.isOpen(opened) ? opened : undefined)
      return {
        findTask() {
          const task = owners.find(taskId)
          return task && task.uid === findSession()?.uid ? task : undefined
        },
        sayWhy: () => (findSession() ? NO_TASK : '登录已过期，请重新登录'),
        serve,
        bidFarewell: (socket, message, final) =>
          socket.send(JSON.stringify({ t: 'closed', message, final })),
      }
    }

  const views = {
    /** The page as pictures. */
    page: ownView(servePageStream),
    /** The page itself, mirrored. */
    dom: ownView(serveLivePage),
    /** A remote desktop, for those who know the address that its task tells its owner. */
    screen: (browsers: TaskBrowsers, taskId: string, query: URLSearchParams): View => ({
      findTask() {
        const isKnown = browsers.isTicket(taskId, query.get('ticket') ?? '')
        return isKnown ? browsers.owners.find(taskId) : undefined
      },
      sayWhy: () => NO_TASK,
      serve: serveRemoteDesktop,
      bidFarewell: () => {},
    }),
  }

  async function show(
    socket: WebSocket,
    browsers: TaskBrowsers,
    taskId: string,
    view: View,
    isAutomatic: boolean,
  ) {
    const findTask = () => {
      const task = view.findTask()
      if (!task) throw new NoBrowser(view.sayWhy(), true)
      return task
    }
    const leave: Watcher['leave'] = (message, isFinal) => {
      view.bidFarewell(socket, message, isFinal)
      socket.close(isFinal ? codes.done : codes.failed)
    }
    // What the view says meanwhile is heard afterwards.
    socket.pause()
    const browser = await browsers.reach(findTask(), { isAutomatic })
    if (socket.readyState !== socket.OPEN) return
    const { onTaskChanged = () => {}, beat = () => {} } = view.serve(socket, {
      browser,
      // Closed data cannot be asked any more.
      mayAct: () => !isClosed && view.findTask()?.mayAct === true,
      onActed: () => browsers.touch(taskId),
    })
    const stopWatching = browsers.watch(taskId, { onTaskChanged, leave })
    const beating = setInterval(() => {
      if (isClosed) return
      try {
        findTask()
        beat()
      } catch (error) {
        refuse(socket, view, error)
      }
    }, HEARTBEAT_MS)
    socket.on('close', () => {
      clearInterval(beating)
      stopWatching()
    })
    socket.resume()
  }

  function refuse(socket: WebSocket, view: View, error: unknown) {
    const isKnown = error instanceof NoBrowser
    if (!isKnown) log(error instanceof Error ? (error.stack ?? error.message) : String(error))
    const message = isKnown ? error.message : '网页预览暂不可用，正在恢复连接。'
    view.bidFarewell(socket, message, isKnown && error.isFinal)
    socket.close(codes.refused)
    socket.resume()
  }

  server.on('upgrade', (request, connection, head) => {
    const { pathname, searchParams } = askedAddress(request)
    const [, path, taskId, kind] = PLACE.exec(pathname) ?? []
    const browsers = pools.find(({ owners }) => owners.path === path)
    if (!browsers || !taskId || !isOwnRequest(request.headers.host, request.headers.origin)) {
      connection.on('error', () => {})
      connection.end('HTTP/1.1 404 Not Found\r\nConnection: close\r\n\r\n')
      return
    }
    const view = views[kind as keyof typeof views](browsers, taskId, searchParams)
    sockets.handleUpgrade(request, connection, head, (socket) => {
      socket.on('error', () => {})
      const isAutomatic = searchParams.get('auto') === '1'
      show(socket, browsers, taskId, view, isAutomatic).catch((error) =>
        refuse(socket, view, error),
      )
    })
  })

  return {
    /** The views come back by themselves once there is a server again. */
    close() {
      isClosed = true
      for (const socket of sockets.clients) {
        socket.close(codes.restarting)
        setTimeout(() => socket.terminate(), PATIENCE_MS).unref()
      }
    },
  }
}
