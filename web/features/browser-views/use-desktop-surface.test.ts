import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import type { SurfaceReport, WorkbenchBridge } from '@/web/model/client/desktop-bridges'
import type { SurfaceState } from '@/web/model/client/desktop-state'
import { useDesktopSurface } from './use-desktop-surface'

const place = { x: 10.4, y: 20, width: 300, height: 199.6 }
const seen = { x: 10, y: 20, width: 300, height: 200 }

beforeEach(() => {
  vi.useFakeTimers()
  document.getAnimations = () => []
  vi.spyOn(Element.prototype, 'getClientRects').mockReturnValue([{}] as never)
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockReturnValue(place as DOMRect)
})
afterEach(() => {
  document.body.replaceChildren()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const task = { id: 'a', title: '', kind: 'application', status: 'idle', browserMode: 'human' }

const tab = { id: 't', taskId: 'a', title: '', url: '', error: null }

async function open(taskId: string | null = 'a') {
  let state = {
    revision: 5,
    taskId: 'a',
    activeTabId: null,
    task,
    tabs: [],
    preview: '',
    conversations: [],
  } as SurfaceState
  let listener: (value: SurfaceState) => void = () => {}
  const reports: SurfaceReport[] = []
  let comeForward = () => {}
  const client = {
    openAssistant: async () => state.taskId,
    onOpenAssistant: (listen: () => void) => {
      comeForward = listen
      return () => {}
    },
    showApplication: async () => null,
    surfaceState: async () => state,
    surface: async (report: SurfaceReport) => void reports.push(report),
    onSurfaceState: (next: typeof listener) => {
      listener = next
      return () => {}
    },
  } as unknown as WorkbenchBridge
  const active = ref(true)
  const page = mount(
    defineComponent(() => {
      const [root, chat, browser] = [ref(null), ref(null), ref(null)]
      const parts = {
        taskId: () => taskId ?? undefined,
        active: () => active.value,
        root,
        chat,
        browser,
      }
      useDesktopSurface(client, parts)
      return () => h('div', { ref: root }, [h('p', { ref: chat }), h('p', { ref: browser })])
    }),
    { attachTo: document.body },
  )
  const settle = () => vi.advanceTimersByTimeAsync(50)
  await settle()
  return {
    page,
    active,
    reports,
    settle,
    /** Where the client is told to lay its views now. */
    places: async () => {
      await settle()
      const last = reports.at(-1)!
      return last.clear ? 'withdrawn' : [last.chat, last.browser]
    },
    begin: () => comeForward(),
    push: (change: Partial<SurfaceState>) => {
      state = { ...state, revision: state.revision + 1, ...change }
      listener(state)
    },
  }
}

test('the views lie over their places, and nothing is told twice', async () => {
  const { page, places, push, reports, settle } = await open()
  expect(await places()).toEqual([seen, seen])
  push({})
  await settle()
  expect(reports).toHaveLength(1)
  page.unmount()
  expect(await places()).toBe('withdrawn')
})

test.each([
  ['an open dialog', '<div role="dialog" data-state="open"></div>', [null, null]],
  ['an open menu', '<div data-reka-popper-content-wrapper></div>', [null, null]],
  ['a floating panel', '<div role="dialog"></div>', [seen, seen]],
  ['a tooltip', '<div data-reka-popper-content-wrapper><i role="tooltip"></i></div>', [seen, seen]],
])('make room for %s only if it needs it', async (_, above, expected) => {
  const { places } = await open()
  document.body.insertAdjacentHTML('beforeend', above)
  expect(await places()).toEqual(expected)
  document.body.lastElementChild?.remove()
  expect(await places()).toEqual([seen, seen])
})

test('follow the client: another task, an ended one, a state that came late', async () => {
  const { places, push, active } = await open()
  push({ taskId: 'b' })
  expect(await places()).toEqual([null, null])
  push({ taskId: 'a', revision: 3 })
  expect(await places()).toEqual([null, null])
  const ended = { ...task, status: 'completed' } as SurfaceState['task']
  push({ taskId: 'a', revision: 9, task: ended, tabs: [tab] })
  expect(await places()).toEqual([seen, seen])
  push({ taskId: 'a', revision: 10, task: ended, tabs: [] })
  expect(await places()).toEqual([seen, null])
  active.value = false
  expect(await places()).toEqual([null, null])
})

test('the assistant goes on with a conversation that the client has begun', async () => {
  const { places, push, begin } = await open(null)
  expect(await places()).toEqual([seen, seen])
  push({ taskId: 'new' })
  begin()
  expect(await places()).toEqual([seen, seen])
})
