import { WebSocket } from 'ws'
import type { PageInputAction, PageState } from '@/web/model/browsers/page-input'
import {
  PageStreamMessage,
  unpackPageFrame,
  type PageFrameMeta,
  type PageStreamRequest,
} from '@/web/model/browsers/page-stream'

type Result = Extract<PageStreamMessage, { t: 'result' }>
type Farewell = Extract<PageStreamMessage, { t: 'closed' }> & { code: number }

/** A page's view of a task's browser, for tests. */
export async function openView(server: string, taskId: string, query: Record<string, string>) {
  const address = `${server.replace('http', 'ws')}/api/apply/tasks/${taskId}/browser/page`
  const socket = new WebSocket(`${address}?${new URLSearchParams(query).toString()}`)
  socket.binaryType = 'arraybuffer'
  const seen = {
    frames: 0,
    state: null as PageState | null,
    frame: null as PageFrameMeta | null,
    said: '',
  }
  const results = new Map<number, (result: Result) => void>()
  let farewell = { t: 'closed', message: '', final: false } as Farewell
  let seq = 0
  const say = (request: PageStreamRequest) => socket.send(JSON.stringify(request))

  socket.on('message', (data: ArrayBuffer | Buffer, isBinary) => {
    if (isBinary) {
      seen.frame = unpackPageFrame(data as ArrayBuffer).meta
      seen.frames += 1
      say({ t: 'frameAck' })
      return
    }
    const message = PageStreamMessage.parse(JSON.parse(Buffer.from(data as ArrayBuffer).toString()))
    if (message.t === 'state') seen.state = message
    if (message.t === 'said') seen.said = message.text
    if (message.t === 'result') results.get(message.seq)?.(message)
    if (message.t === 'closed') farewell = { ...message, code: 0 }
  })
  const closed = new Promise<Farewell>((resolve) => {
    socket.once('close', (code) => resolve({ ...farewell, code }))
  })
  await new Promise((resolve) => socket.once('open', resolve))
  say({ t: 'config', maxWidth: 640, frameAck: true })

  return {
    seen,
    closed,
    act: (action: PageInputAction, pageToken = seen.state?.pageToken ?? '') =>
      new Promise<Result>((resolve) => {
        seq += 1
        results.set(seq, resolve)
        say({ t: 'input', seq, pageToken, action })
      }),
    close: () => socket.close(),
  }
}
