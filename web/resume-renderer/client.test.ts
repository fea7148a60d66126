import { afterEach, expect, test, vi } from 'vitest'
import { defaultResumeData } from '@/web/model/resume/blank'
import type { ResumeDocument } from '@/web/model/resume/document'
import { type RenderResult, type RenderWorker, createResumeRenderClient } from './client'
import type { RenderReply, RenderRequest } from './messages'

class FakeWorker extends EventTarget implements RenderWorker {
  readonly requests: RenderRequest[] = []
  readonly terminate = vi.fn<() => void>()

  postMessage(request: RenderRequest) {
    this.requests.push(request)
  }

  /** Answers the newest request. */
  answer(reply: { error: string } | { pdf: string } = { pdf: '' }) {
    const id = this.requests.at(-1)?.id ?? 0
    const whole =
      'error' in reply
        ? reply
        : {
            buffer: new TextEncoder().encode(reply.pdf).buffer,
            pageMap: { pages: [], nodes: [] },
            metrics: { workerMs: 5 },
          }
    this.dispatchEvent(new MessageEvent('message', { data: { id, ...whole } as RenderReply }))
  }
}

function start() {
  const worker = new FakeWorker()
  return { worker, ...createResumeRenderClient(() => worker) }
}

const textOf = async (printed: Promise<RenderResult>) => (await printed).blob.text()

const nameIn = (json = '') => (JSON.parse(json) as ResumeDocument).basics.name

const resume = (name: string) => {
  const document = structuredClone(defaultResumeData)
  document.basics.name = name
  return document
}

afterEach(() => {
  vi.useRealTimers()
})

test('of a burst only the render in progress and the newest one reach the worker', async () => {
  const { worker, render } = start()
  const [a, b, c] = [render(resume('A')), render(resume('B')), render(resume('C'))]
  await expect(b).rejects.toMatchObject({ name: 'AbortError', message: '已由更新的预览替代' })
  worker.answer({ pdf: 'A' })
  worker.answer({ pdf: 'C' })
  expect((await textOf(a)) + (await textOf(c))).toBe('AC')
  expect(worker.requests.map(({ id, json }) => [id, nameIn(json)])).toEqual([
    [1, 'A'],
    [3, 'C'],
  ])
})

test('a document rendered lately is answered at once, and drops what waited', async () => {
  const { worker, render } = start()
  for (const name of ['A', 'B', 'C', 'D']) {
    const done = render(resume(name))
    worker.answer({ pdf: name })
    await done
  }
  const inFlight = render(resume('E'))
  const waiting = render(resume('F'))
  expect(render(resume('E'))).toBe(inFlight)
  await expect(waiting).rejects.toThrow('已由更新的预览替代')
  const again = render(resume('B'))
  expect(await textOf(again)).toBe('B')
  expect((await again).metrics).toEqual({ cacheHit: 1, workerMs: 0 })
  worker.answer()
  void render(resume('A'))
  expect(nameIn(worker.requests.at(-1)?.json)).toBe('A')
  worker.answer()
})

test('an error, even without words, ends one render; the next one is sent', async () => {
  const { worker, render } = start()
  const first = render(resume('A'))
  const second = render(resume('B'))
  worker.answer({ error: '' })
  await expect(first).rejects.toThrow('')
  worker.answer({ pdf: 'B' })
  expect((await second).blob.type).toBe('application/pdf')
})

test('a worker that stays silent or breaks closes the client for good', async () => {
  vi.useFakeTimers()
  const silent = start()
  const stuck = silent.render(resume('A'))
  const waiting = silent.render(resume('B'))
  vi.advanceTimersByTime(60_000)
  await expect(stuck).rejects.toThrow('排版超时，请精简内容后重试')
  await expect(waiting).rejects.toThrow('排版超时，请精简内容后重试')
  expect(silent.worker.terminate).toHaveBeenCalledOnce()
  await expect(silent.render(resume('A'))).rejects.toThrow('排版已取消')

  vi.spyOn(console, 'error').mockReturnValue()
  const broken = start()
  const lost = broken.render(resume('A'))
  broken.worker.dispatchEvent(new Event('error'))
  await expect(lost).rejects.toThrow('PDF 排版启动失败，请重试')
})

test('what is too large never leaves the page', async () => {
  const { worker, render } = start()
  const document = resume('')
  document.picture.url = 'x'.repeat(4_194_304 - JSON.stringify(document).length)
  void render(document)
  await expect(render({ ...document, extra: 1 } as never)).rejects.toThrow(
    '简历内容或照片过大，请精简后重试',
  )
  expect(worker.requests).toHaveLength(1)
  worker.answer()
})
