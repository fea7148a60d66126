import type { ResumeDocument } from '@/web/model/resume/document'
import { compileEngine } from './layout/engine-module'
import type { PageMap } from './layout/page-map'
import type { RenderMetrics, RenderReply, RenderRequest, WorkerStart } from './messages'

export interface RenderResult {
  blob: Blob
  pageMap: PageMap
  /** What no font has, and the pages therefore lack. */
  leftOut: string[]
  /** An answer from the cache has only these two: 1 and 0. */
  metrics: RenderMetrics | { cacheHit: 1; workerMs: 0 }
}

interface PendingRender {
  id: number
  /** The document as text: it tells requests apart. */
  json: string
  promise: Promise<RenderResult>
  resolve: (result: RenderResult) => void
  reject: (error: Error) => void
  timer?: ReturnType<typeof setTimeout>
}

/** What the client needs of a `Worker`. */
export interface RenderWorker extends EventTarget {
  postMessage(request: RenderRequest, transfer: Transferable[]): void
  terminate(): void
}

const LONGEST_DOCUMENT = 4_194_304
const TIME_LIMIT = 60_000
const CACHED_RESULTS = 3

export type ResumeRenderClient = ReturnType<typeof createResumeRenderClient>

/**
 * The only road from a page to a rendering worker. One render is in the worker at a time, and of
 * those that wait only the newest survives, so typing never piles up work.
 */
export function createResumeRenderClient(startWorker: () => RenderWorker = startRenderWorker) {
  const worker = startWorker()
  const cache = new Map<string, RenderResult>()
  let lastId = 0
  let closed = false
  let inFlight: PendingRender | undefined
  let waiting: PendingRender | undefined

  worker.addEventListener('message', (event) => receive((event as MessageEvent<RenderReply>).data))
  worker.addEventListener('error', (event) => {
    console.error('Resume PDF worker could not start', (event as ErrorEvent).message)
    close(new Error('PDF 排版启动失败，请重试'))
  })

  function render(document: ResumeDocument): Promise<RenderResult> {
    if (closed) return Promise.reject(cancelled())
    const json = JSON.stringify(document)
    if (json.length > LONGEST_DOCUMENT) {
      return Promise.reject(new Error('简历内容或照片过大，请精简后重试'))
    }
    if (json === waiting?.json) return waiting.promise
    supersede()
    if (json === inFlight?.json) return inFlight.promise
    const known = cache.get(json)
    if (known) return Promise.resolve({ ...known, metrics: { cacheHit: 1, workerMs: 0 } })
    lastId += 1
    const pending = pendingRender(lastId, json)
    if (inFlight) waiting = pending
    else send(pending)
    return pending.promise
  }

  function supersede() {
    waiting?.reject(new DOMException('已由更新的预览替代', 'AbortError'))
    waiting = undefined
  }

  function send(pending: PendingRender) {
    inFlight = pending
    pending.timer = setTimeout(() => close(new Error('排版超时，请精简内容后重试')), TIME_LIMIT)
    worker.postMessage({ id: pending.id, json: pending.json }, [])
  }

  function receive(reply: RenderReply) {
    if (reply.id !== inFlight?.id) return
    const answered = inFlight
    inFlight = undefined
    clearTimeout(answered.timer)
    // An error's text may be empty.
    if ('error' in reply) answered.reject(new Error(reply.error))
    else {
      const { buffer, pageMap, leftOut, metrics } = reply
      const blob = new Blob([buffer], { type: 'application/pdf' })
      const result = { blob, pageMap, leftOut, metrics }
      remember(answered.json, result)
      answered.resolve(result)
    }
    const next = waiting
    waiting = undefined
    if (next) send(next)
  }

  function remember(json: string, result: RenderResult) {
    cache.delete(json)
    cache.set(json, result)
    for (const oldest of cache.keys()) {
      if (cache.size <= CACHED_RESULTS) break
      cache.delete(oldest)
    }
  }

  /** For good: who wants to render again creates another client. */
  function close(error: Error = cancelled()) {
    if (closed) return
    closed = true
    worker.terminate()
    clearTimeout(inFlight?.timer)
    inFlight?.reject(error)
    waiting?.reject(error)
    inFlight = undefined
    waiting = undefined
    cache.clear()
  }

  return { render, close }
}

const cancelled = () => new Error('排版已取消')

function pendingRender(id: number, json: string): PendingRender {
  let resolve: PendingRender['resolve'] = () => {}
  let reject: PendingRender['reject'] = () => {}
  const promise = new Promise<RenderResult>((...settle) => {
    ;[resolve, reject] = settle
  })
  return { id, json, promise, resolve, reject }
}

let engine: Promise<WebAssembly.Module | undefined> | undefined

function startRenderWorker(): RenderWorker {
  const worker = new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' })
  engine ??= compileEngine().catch(() => {
    engine = undefined
    return undefined
  })
  void engine.then((compiled) => worker.postMessage({ engine: compiled } satisfies WorkerStart, []))
  return worker
}
