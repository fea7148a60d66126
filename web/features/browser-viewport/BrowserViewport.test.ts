import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { answered, fakeNetwork } from '@/web/core/api/fake-network'
import { FakeSocket } from '@/web/core/api/fake-socket'
import type { PageInputAction } from '@/web/model/browsers/page-input'
import { packPageFrame } from '@/web/model/browsers/page-stream'
import BrowserViewport from './BrowserViewport.vue'

const surface = { width: 640, height: 400 }
let pictures: { width: number; height: number; close: () => void }[] = []
let drawn: number[][] = []
/** How large the pictures arrive. */
let jpeg = { width: 640, height: 400 }

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] })
  vi.stubGlobal('WebSocket', FakeSocket)
  vi.stubGlobal('createImageBitmap', async () => {
    const picture = { ...jpeg, close: vi.fn<() => void>() }
    pictures.push(picture)
    return picture
  })
  vi.stubGlobal(
    'ResizeObserver',
    class {
      constructor(readonly tell: (entries: object[]) => void) {}
      observe() {
        const size = [{ inlineSize: surface.width, blockSize: surface.height }]
        this.tell([{ contentRect: surface, borderBoxSize: size }])
      }
      unobserve() {}
      disconnect() {}
    },
  )
  HTMLCanvasElement.prototype.getContext = (() => ({
    drawImage: (_: unknown, ...place: number[]) => drawn.push(place),
  })) as never
  HTMLCanvasElement.prototype.setPointerCapture = () => {}
  HTMLCanvasElement.prototype.hasPointerCapture = () => false
  vi.spyOn(HTMLCanvasElement.prototype, 'getBoundingClientRect').mockReturnValue({
    left: 0,
    top: 0,
    ...surface,
  } as DOMRect)
  FakeSocket.all = []
  pictures = []
  drawn = []
  jpeg = { width: 640, height: 400 }
  fakeNetwork(() => answered({ relay: true }))
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

const state = (more: object = {}) => ({
  t: 'state',
  pageToken: 'p1',
  url: 'https://a.example/',
  tabs: [],
  controlled: true,
  activeIndex: 0,
  view: null,
  ...more,
})

async function open(props: object = {}) {
  const view = mount(BrowserViewport, {
    props: { endpoint: '/api/apply/tasks/a/browser', allowInteraction: true, ...props },
    attachTo: document.body,
  })
  // The way there is asked for and answered.
  await vi.waitFor(() => FakeSocket.last())
  const settle = async () => {
    await flushPromises()
    await flushPromises()
  }
  const show = async (meta: object = {}) => {
    const frame = { pageToken: 'p1', width: 1280, height: 800, ...meta }
    FakeSocket.last().hear(packPageFrame(frame, Uint8Array.of(1)).buffer)
    await settle()
  }
  FakeSocket.last().accept()
  FakeSocket.last().hear(state())
  await show()
  return {
    view,
    show,
    settle,
    canvas: view.get('canvas'),
    field: view.get<HTMLTextAreaElement>('textarea'),
    socket: () => FakeSocket.last(),
    /** What reached the page, each action once it was answered. */
    actions: async (): Promise<PageInputAction[]> => {
      await settle()
      const sent = FakeSocket.last().sent as { t: string; action: PageInputAction }[]
      return sent.flatMap(({ t, action }) => (t === 'input' ? [action] : []))
    },
  }
}

test('a picture fills the canvas in its own size; each one is acknowledged, only the newest waits', async () => {
  const { view, canvas, socket, settle } = await open()
  expect([canvas.element.width, canvas.element.height]).toEqual([640, 400])
  expect(canvas.attributes('style')).toBe('width: 640px; height: 400px;')
  expect(socket().sent).toEqual([{ t: 'config', maxWidth: 640, frameAck: true }, { t: 'frameAck' }])
  const frame = packPageFrame({ pageToken: 'p1', width: 1280, height: 800 }, Uint8Array.of(1))
  for (let i = 0; i < 3; i++) socket().hear(frame.buffer)
  await settle()
  expect(socket().sent).toHaveLength(5)
  expect(pictures).toHaveLength(3)
  expect(pictures.map(({ close }) => vi.mocked(close).mock.calls.length)).toEqual([1, 1, 0])
  expect(view.emitted('health')?.at(-1)).toEqual(['ready'])
  view.unmount()
  expect(pictures[2]?.close).toHaveBeenCalledOnce()
})

test('wheel, keys, a composed word and a paste reach the page as they are meant', async () => {
  const { view, canvas, field, actions } = await open()
  // A picture that fits has nothing to scroll; the test's own document would.
  const around = canvas.element.parentElement!
  Object.defineProperties(around, { scrollTop: { get: () => 0, set: () => {} } })
  const turn = new WheelEvent('wheel', { deltaY: 3, deltaMode: 1, bubbles: true })
  canvas.element.dispatchEvent(Object.assign(turn, { clientX: 320, clientY: 100 }))
  await field.trigger('keydown', { key: 'a', ctrlKey: true })
  await field.trigger('keydown', { key: 'x' })
  await field.trigger('keydown', { key: 'F6' })

  field.element.value = 'ni'
  field.element.dispatchEvent(new InputEvent('input', { isComposing: true }))
  field.element.value = '你'
  await field.trigger('compositionend')
  field.element.value = 'a'.repeat(5000)
  await field.trigger('input')

  const sent = await actions()
  expect(sent.slice(0, 3)).toEqual([
    { type: 'wheel', x: 0.5, y: 0.25, deltaX: 0, deltaY: 96 },
    expect.objectContaining({ type: 'key', key: 'a', modifiers: 2 }),
    { type: 'text', text: '你' },
  ])
  expect(sent[3]).toEqual({ type: 'text', text: 'a'.repeat(4000) })
  expect(field.element.value).toBe('')
  expect(view.emitted('interaction')).toHaveLength(3)
})

test('a press is always let go: released, or cancelled with the window', async () => {
  const { canvas, field, actions } = await open()
  const mouse = { isPrimary: true, pointerId: 1, pointerType: 'mouse', button: 0 }
  await canvas.trigger('pointerdown', { ...mouse, clientX: 64, clientY: 40 })
  expect(document.activeElement).toBe(field.element)
  await canvas.trigger('pointermove', { ...mouse, clientX: 128, clientY: 40 })
  await canvas.trigger('pointerup', { ...mouse, clientX: 999, clientY: 40 })
  await canvas.trigger('pointerdown', { ...mouse, button: 2 })
  const sent = await actions()
  expect(sent).toEqual([
    expect.objectContaining({ phase: 'down', button: 'left', x: 0.1, y: 0.1 }),
    expect.objectContaining({ phase: 'move', x: 0.2 }),
    expect.objectContaining({ phase: 'up', x: 1 }),
    expect.objectContaining({ phase: 'down', button: 'right' }),
  ])
  // Four are on their way: the rest follows when they are answered.
  FakeSocket.last().hear({ t: 'result', seq: 1, ok: true, applied: true })
  window.dispatchEvent(new Event('blur'))
  expect((await actions()).at(-1)).toMatchObject({ phase: 'cancel' })
})

test('what was typed reaches the page before it is passed on', async () => {
  const { view, field, socket, settle, actions } = await open()
  for (const letter of 'abcde') {
    field.element.value = letter
    await field.trigger('input')
  }
  await view.setProps({ allowInteraction: false })
  const delivered = vi.fn<() => void>()
  void view.vm.delivered().then(delivered)
  for (let seq = 1; seq <= 5; seq++) {
    expect(delivered).not.toHaveBeenCalled()
    socket().hear({ t: 'result', seq, ok: true, applied: true })
    await settle()
  }
  expect(delivered).toHaveBeenCalledOnce()
  expect((await actions()).at(-1)).toEqual({ type: 'text', text: 'e' })
})

test('nothing reaches a page that the picture does not show yet', async () => {
  const { view, field, socket, show, actions } = await open()
  socket().hear(state({ pageToken: 'p2' }))
  field.element.value = 'a'
  await field.trigger('input')
  expect(view.text()).toContain('画面更新中')
  expect(view.text()).toContain('画面正在更新，请稍候再操作…')
  expect(await actions()).toEqual([])
  await show({ pageToken: 'p2' })
  expect(view.text()).not.toContain('画面正在更新')
  expect(view.text()).toContain('可操作')

  // A page whose picture never comes is asked for twice.
  for (let attempt = 1; attempt <= 3; attempt++) {
    socket().hear(state({ pageToken: 'p3' }))
    await show({ pageToken: 'p2' })
    await vi.advanceTimersByTimeAsync(2500)
    await vi.waitFor(() => expect(FakeSocket.all).toHaveLength(Math.min(3, attempt + 1)))
  }
  expect(view.text()).toContain('画面未能同步，请点击重新连接。')
})

test('a refused input is told of until one succeeds, or until its page has gone', async () => {
  const { view, field, socket, show, actions } = await open()
  const type = async (seq: number, answer: object) => {
    field.element.value = 'a'
    await field.trigger('input')
    await actions()
    socket().hear({ t: 'result', seq, ...answer })
    await actions()
  }
  await type(1, { ok: false, message: '网页没有响应' })
  expect(view.get('[role=alert]').text()).toBe('网页没有响应')
  expect(view.emitted('health')?.at(-1)).toEqual(['error'])
  await type(2, { ok: true, applied: true })
  expect(view.find('[role=alert]').exists()).toBe(false)
  await type(3, { ok: false, message: '页面已变化，请等待新画面后操作' })
  expect(view.find('[role=alert]').exists()).toBe(true)
  await show({ pageToken: 'p2' })
  expect(view.find('[role=alert]').exists()).toBe(false)
  expect(view.emitted('input-error')).toHaveLength(2)
})

test('a captcha is shown alone on its own page in its own size only', async () => {
  jpeg = { width: 1280, height: 800 }
  const region = {
    x: 0.25,
    y: 0.5,
    width: 0.5,
    height: 0.25,
    viewportWidth: 1280,
    viewportHeight: 800,
  }
  const { view, show, canvas, settle } = await open({ region, compact: true })
  const lost = '网页位置已变化，当前显示完整网页。'
  expect(drawn.at(-1)).toEqual([320, 400, 640, 200, 0, 0, 640, 200])
  expect(view.text()).not.toContain(lost)

  await view.get('button').trigger('click')
  await settle()
  expect(drawn.at(-1)).toEqual([0, 0, 1280, 800, 0, 0, 1280, 800])
  expect(pictures).toHaveLength(1)
  expect(view.emitted('focus-change')).toEqual([[false]])
  await view.get('button').trigger('click')

  jpeg = { width: 1440, height: 900 }
  await show({ width: 1440, height: 900 })
  expect(canvas.element.width).toBe(1440)
  expect(view.text()).toContain(lost)
  jpeg = { width: 1280, height: 800 }
  await show({ pageToken: 'p2' })
  expect(canvas.element.width).toBe(1280)
  expect(view.text()).toContain(lost)
})
