import { mount } from '@vue/test-utils'
import { describe, expect, it, vi } from 'vitest'
import { type Component, h, nextTick, ref } from 'vue'
import BusyDialog from './BusyDialog.vue'
import OutsideLink from './OutsideLink.vue'
import SmsCodeInput from './SmsCodeInput.vue'
import UiButton from './UiButton.vue'
import UiConfirm from './UiConfirm.vue'
import UiDialog from './UiDialog.vue'
import UiInput from './UiInput.vue'
import UiSheet from './UiSheet.vue'
import UiSwitch from './UiSwitch.vue'

describe('BusyDialog', () => {
  it('closes on Escape only when the work is over', async () => {
    const wrapper = mount(BusyDialog, {
      attachTo: document.body,
      props: { title: '正在导入', busy: true, open: true },
    })
    const escape = async () => {
      await nextTick()
      document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
      await nextTick()
    }
    await escape()
    expect(wrapper.emitted('update:open')).toBeUndefined()
    expect(document.querySelector('[aria-label=关闭]')).toBeNull()

    await wrapper.setProps({ busy: false })
    await escape()
    expect(wrapper.emitted('update:open')).toEqual([[false]])
    wrapper.unmount()
  })
})

it('puts what comes up last over what is open already, wherever its page has it', async () => {
  const covers: Record<string, Component> = { UiDialog, UiSheet, UiConfirm }
  const open = ref<string[]>([])
  const page = mount(
    () =>
      Object.entries(covers).map(([title, cover]) =>
        h(cover, { title, open: open.value.includes(title) }),
      ),
    { attachTo: document.body },
  )
  const order = ['UiConfirm', 'UiSheet', 'UiDialog']
  for (const title of order) {
    open.value = [...open.value, title]
    await nextTick()
  }
  const titles = document.querySelectorAll('[role$=dialog] h2')
  expect([...titles].map(({ textContent }) => textContent?.trim())).toEqual(order)
  page.unmount()
})

it.each([
  ['正在加载', 'dialog'],
  [h('button', '保存'), 'button'],
])('gives the keyboard no way out as the first thing to press', async (content, role) => {
  const page = mount(
    () => h(UiDialog, { title: '写邮件', open: true }, { default: () => content }),
    { attachTo: document.body },
  )
  await vi.waitFor(() => expect(document.activeElement).not.toBe(document.body))
  const { activeElement: place } = document
  expect(place?.getAttribute('role') ?? place?.localName).toBe(role)
  page.unmount()
})

it('takes a double click for one press where the next thing moves under the pointer', async () => {
  const press = vi.fn<() => void>()
  const button = mount(UiButton, { props: { once: true }, attrs: { onClick: press } })
  for (const detail of [1, 2]) await button.trigger('click', { detail })
  expect(press).toHaveBeenCalledOnce()
})

describe('UiInput', () => {
  function open(type: string) {
    const text = ref('')
    const page = mount(() =>
      h(UiInput, {
        type,
        modelValue: text.value,
        'onUpdate:modelValue': (typed: string) => (text.value = typed),
      }),
    )
    return { text, input: page.get('input') }
  }

  it('hands over a number as it is typed', async () => {
    const { text, input } = open('number')
    for (const typed of ['1', '1.0', '1.05', '1.0', '']) {
      await input.setValue(typed)
      expect([text.value, input.element.value]).toEqual([typed, typed])
    }
  })

  it.each([
    ['tel', '+86 138 0013 8000', '13800138000'],
    // The browser itself puts in what is no number of a mobile phone.
    ['tel', '138 0013', ''],
    ['text', '138 0013 8000', ''],
  ])('makes room in a field for %s for what is pasted: %s', async (type, copied, now) => {
    const { text, input } = open(type)
    await input.trigger('paste', { clipboardData: { getData: () => copied } })
    expect(text.value).toBe(now)
  })

  it('keeps half a Chinese word to itself', async () => {
    const { text, input } = open('text')
    input.element.value = 'ni hao'
    input.element.dispatchEvent(new InputEvent('input', { isComposing: true }))
    await nextTick()
    expect([text.value, input.element.value]).toEqual(['', 'ni hao'])
    input.element.value = '你好'
    await input.trigger('compositionend')
    expect(text.value).toBe('你好')
  })
})

describe('UiButton', () => {
  it.each([{ busy: true }, { disabled: true }])('ignores clicks while %o', async (state) => {
    const click = vi.fn<() => void>()
    const wrapper = mount(UiButton, { props: { as: 'a', ...state }, attrs: { onClick: click } })
    await wrapper.trigger('click')
    expect(click).not.toHaveBeenCalled()
  })
})

describe('OutsideLink', () => {
  it.each([
    ['https://example.com/a', true],
    ['http://example.com/', true],
    ['javascript:alert(1)', false],
    [' JaVaScript:alert(1)', false],
    ['//example.com', false],
    [null, false],
  ])('%s is a link: %s', (href, linked) => {
    const link = mount(OutsideLink, { props: { href } }).find('a')
    expect(link.exists() && link.attributes('rel')).toBe(linked && 'noopener noreferrer')
  })
})

describe('SmsCodeInput', () => {
  it.each([
    ['1a2-34', '1234'],
    ['1234567', '4567'],
    ['验证码 123456，五分钟内有效', '3456'],
    ['12', '12'],
  ])('%s becomes %s', async (typed, code) => {
    const wrapper = mount(SmsCodeInput, {
      props: {
        modelValue: '',
        'onUpdate:modelValue': (modelValue: string) => wrapper.setProps({ modelValue }),
      },
    })
    await wrapper.get('input').setValue(typed)
    expect([wrapper.element.value, wrapper.props('modelValue')]).toEqual([code, code])
  })
})

it('keeps the focus on a switch whose flip is being saved, and its value', async () => {
  const flips: boolean[] = []
  const page = mount(UiSwitch, {
    attachTo: document.body,
    props: { modelValue: false, 'onUpdate:modelValue': (on: boolean) => void flips.push(on) },
  })
  const control = page.get('input').element
  control.focus()
  control.click()
  await page.setProps({ modelValue: true, busy: true })
  control.click()
  expect(flips).toEqual([true])
  expect([control.checked, document.activeElement]).toEqual([true, control])
  // It was refused.
  await page.setProps({ busy: false })
  control.click()
  await page.setProps({ busy: true })
  await page.setProps({ busy: false })
  expect([flips, control.checked]).toEqual([[true, false], true])
  page.unmount()
})
