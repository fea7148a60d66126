import { expect, test } from 'vitest'
import { effectScope, nextTick, shallowRef } from 'vue'
import { type ShownPage, useAddress } from './use-address'

async function openField() {
  const first = { id: 'a', error: null, loading: false }
  const tab = shallowRef<ShownPage>({ ...first, url: 'https://a.cn/1' })
  const field = effectScope().run(() => useAddress(() => tab.value))!
  return {
    ...field,
    show: async (given: Partial<ShownPage>) => {
      tab.value = { ...tab.value, ...given }
      await nextTick()
      return field.address.value
    },
    type: (text: string) => {
      field.address.value = text
      field.onInput()
    },
  }
}

test('an address that did not open can be mended, until another page is there', async () => {
  const { show, type, onSent } = await openField()
  type('a.con')
  onSent()
  expect(await show({ loading: true })).toBe('a.con')
  expect(await show({ loading: false, error: 'ERR_NAME_NOT_RESOLVED' })).toBe('a.con')
  // Back.
  expect(await show({ loading: true, error: null })).toBe('https://a.cn/1')

  type('a.cn/2')
  onSent()
  expect(await show({ url: 'https://a.cn/2' })).toBe('a.cn/2')
  expect(await show({ loading: false })).toBe('https://a.cn/2')
})

test('a page that moves on takes nobody’s words away', async () => {
  const { show, type, onLeft } = await openField()
  type('b.c')
  expect(await show({ url: 'https://a.cn/2' })).toBe('b.c')
  onLeft()
  expect(await show({})).toBe('https://a.cn/2')
  type('b.c')
  expect(await show({ id: 'b', url: 'https://b.cn/' })).toBe('https://b.cn/')
})
