import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import BrowserBar from './BrowserBar.vue'

const job = { id: 'a', url: 'https://a.cn/job', error: null, canGoBack: true }
const list = { ...job, url: 'https://a.cn/list' }

test.each([
  ['后退', undefined, list.url],
  ['打开', ['b.cn'], 'b.cn'],
])('after half an address, %s leads to what the bar then says', async (name, sent, shown) => {
  const bar = mount(BrowserBar, {
    props: { page: job },
    slots: { default: '<button aria-label="打开">打开</button>' },
    attachTo: document.body,
  })
  const field = bar.get('input')
  field.element.focus()
  await field.setValue('b.cn')
  const button = bar.get<HTMLButtonElement>(`[aria-label=${name}]`)
  button.element.focus()
  await button.trigger('click')
  expect(bar.emitted('navigate')?.[0]).toEqual(sent)
  await bar.setProps({ page: list })
  expect(field.element.value).toBe(shown)
  bar.unmount()
})

test('the first press into the address takes all of it, the next one a place in it', async () => {
  const bar = mount(BrowserBar, { props: { page: job }, attachTo: document.body })
  const { element } = bar.get('input')
  const press = async () => {
    element.focus()
    element.setSelectionRange(3, 3)
    await bar.get('input').trigger('click')
    return [element.selectionStart, element.selectionEnd]
  }
  expect([await press(), await press()]).toEqual([
    [0, job.url.length],
    [3, 3],
  ])
  bar.unmount()
})
