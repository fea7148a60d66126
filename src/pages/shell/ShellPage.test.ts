import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import type { ShellBridge } from '@/web/model/client/desktop-bridges'
import type { ShellFrame } from '@/web/model/client/desktop-state'
import ShellPage from './ShellPage.vue'
import { makeFrame, makeTask } from './testing'

const user = (uid: number) => ({
  account: { uid },
  profiles: [],
  selectedProfileId: null,
  connected: true,
})

/** The frame before a client that answers each change with this state. */
async function open(first: ShellFrame) {
  let tell: (frame: unknown) => void = () => {}
  const calls: unknown[][] = []
  const refusals = new Map<string, string>()
  const bridge = new Proxy({} as ShellBridge, {
    get: (_, name: string) =>
      name.startsWith('on')
        ? (listener: typeof tell) => {
            if (name === 'onState') tell = listener
            return () => {}
          }
        : async (...args: unknown[]) => {
            calls.push([name, ...args])
            if (refusals.has(name))
              throw new Error(
                `Error invoking remote method '${name}': Error: ${refusals.get(name)}`,
              )
            return name === 'state' ? first : null
          },
  })
  const page = mount(ShellPage, { props: { bridge }, attachTo: document.body })
  await vi.waitFor(() => expect(page.find('nav').exists()).toBe(true))
  const show = async (frame: ShellFrame) => {
    tell(frame)
    await nextTick()
  }
  const press = async (name: string) => {
    const found = [...document.querySelectorAll('button')].find((button) =>
      (button.getAttribute('aria-label') ?? button.textContent).includes(name),
    )
    found?.click()
    await nextTick()
  }
  return { page, calls, refusals, show, press }
}

test('an older state changes nothing, and titles are only text', async () => {
  const title = '<img src=x onerror=alert(1)>'
  const overview = { assistantTab: 'applications', bucket: 'queue' } as const
  const { page, show } = await open(
    makeFrame({ revision: 5, tasks: [makeTask({ title })] }, overview),
  )
  expect(page.text()).toContain(title)
  await show(makeFrame({ revision: 4 }, overview))
  expect(page.text()).toContain(title)
  await show(makeFrame({ revision: 6 }, overview))
  expect(page.text()).toContain('这里还没有任务')
})

test('what the client refuses is said, and another account ends what was begun', async () => {
  const { page, calls, refusals, show, press } = await open(makeFrame({ metadata: user(1) }))
  refusals.set('newConversation', '任务不存在')
  await press('新对话')
  await vi.waitFor(() => expect(page.get('[role=alert]').text()).toBe('任务不存在'))

  await press('命令面板')
  const dialog = () => document.querySelector('[role=dialog]')
  await vi.waitFor(() => expect(dialog()).not.toBeNull())
  expect(calls).toContainEqual(['overlay', true])
  await show(makeFrame({ revision: 2, metadata: user(2) }))
  await vi.waitFor(() => expect(calls.at(-1)).toEqual(['overlay', false]))
})

test('what is typed into the address field stays while the page moves on', async () => {
  const tab = { id: 'tab', taskId: 'a', title: '职位', error: null }
  const at = (revision: number, url: string) =>
    makeFrame({
      revision,
      taskId: 'a',
      activeTabId: 'tab',
      browserVisible: true,
      tabs: [{ ...tab, url }],
    })
  const { page, calls, show } = await open(at(1, 'https://a.example/1'))
  const field = page.get<HTMLInputElement>('[aria-label=网站地址]')
  expect(field.element.value).toBe('https://a.example/1')
  field.element.focus()
  await field.setValue('b.exam')
  await show(at(2, 'https://a.example/2'))
  expect(field.element.value).toBe('b.exam')
  // On the way to the button that opens it.
  page.get<HTMLElement>('[aria-label=打开]').element.focus()
  await nextTick()
  expect(field.element.value).toBe('b.exam')
  await page.get('[aria-label=打开]').trigger('submit')
  expect(calls).toContainEqual(['navigate', 'b.exam'])
  await field.setValue('c.exam')
  document.querySelector<HTMLElement>('nav a, nav button')!.focus()
  await nextTick()
  expect(field.element.value).toBe('https://a.example/2')
})

test('who starts a batch writes its links at once', async () => {
  const { press } = await open(makeFrame({}, { assistantTab: 'applications' }))
  await press('批量投递')
  const place = () => document.activeElement?.getAttribute('placeholder')
  await vi.waitFor(() => expect(place()).toMatch(/^https:/))
})
