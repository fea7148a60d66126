import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import SearchablePreferenceSelect from './SearchablePreferenceSelect.vue'

const cities = ['北京', '上海', '广州', '深圳', '杭州', '南京'].map((name) => ({
  value: name,
  label: name,
}))

async function open(props: Record<string, unknown> = {}) {
  const wrapper = mount(SearchablePreferenceSelect, {
    attachTo: document.body,
    props: {
      modelValue: [],
      options: cities,
      placeholder: '城市',
      'onUpdate:modelValue': (modelValue: string[]) => wrapper.setProps({ modelValue }),
      ...props,
    },
  })
  await wrapper.get('button').trigger('click')
  await vi.waitUntil(panel)
  return wrapper
}

const panel = () => document.querySelector<HTMLElement>('[role=dialog]')!
const button = (text: string) =>
  [...panel().querySelectorAll('button')].find((each) => each.textContent.includes(text))
const options = () => [...panel().querySelectorAll<HTMLButtonElement>('button[aria-pressed]')]

async function type(text: string, key?: KeyboardEventInit) {
  const input = panel().querySelector('input')!
  input.value = text
  input.dispatchEvent(new Event('input'))
  await flushPromises()
  if (key) input.dispatchEvent(new KeyboardEvent('keydown', { cancelable: true, ...key }))
  await flushPromises()
}

describe('SearchablePreferenceSelect', () => {
  let wrapper: Awaited<ReturnType<typeof open>>
  beforeEach(() => {
    document.body.innerHTML = ''
  })
  afterEach(() => {
    wrapper.unmount()
  })

  it('adds a typed value, lists it while chosen and drops it when removed', async () => {
    wrapper = await open({ custom: true })
    await type('  拉萨 ', { key: 'Enter' })
    expect(wrapper.props('modelValue')).toEqual(['拉萨'])
    expect(options().map((each) => each.textContent.trim())).toContain('拉萨')

    panel().querySelector<HTMLElement>('[aria-label=移除拉萨]')!.click()
    await flushPromises()
    expect(wrapper.props('modelValue')).toEqual([])
    expect(options()).toHaveLength(cities.length)
  })

  it('takes no more than the limit, by click or by key', async () => {
    const five = cities.slice(0, 5).map((city) => city.value)
    wrapper = await open({ custom: true, modelValue: five })
    expect(options().filter((each) => each.disabled)).toHaveLength(1)

    await type('南京', { key: 'Enter' })
    expect(wrapper.props('modelValue')).toEqual(five)
    await type('拉萨', { key: 'Enter' })
    expect(wrapper.props('modelValue')).toEqual(five)
    expect(button('添加“拉萨”')?.disabled).toBe(true)

    await type('北京', { key: 'Enter' })
    expect(wrapper.props('modelValue')).toEqual(five.slice(1))
  })

  it('leaves Enter to the input method while a word is being composed', async () => {
    wrapper = await open()
    await type('上', { key: 'Enter', isComposing: true })
    expect(wrapper.props('modelValue')).toEqual([])
  })

  it('offers to add only what no option already says', async () => {
    wrapper = await open({ custom: true })
    await type('上海')
    expect(button('添加')).toBeUndefined()
    await type('上')
    expect(button('添加“上”')).toBeDefined()
    await wrapper.setProps({ custom: false })
    await type('海口')
    expect(panel().textContent).toContain('没有匹配选项')
  })

  it('lists at most 60 options', async () => {
    const many = Array.from({ length: 70 }, (_, n) => ({ value: `${n}`, label: `职位 ${n}` }))
    wrapper = await open({ options: many })
    expect(options()).toHaveLength(60)
  })
})
