import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { answered, fakeNetwork, refused } from '@/web/core/api/fake-network'
import CompanyList from './CompanyList.vue'

let asked: URLSearchParams[]
let answer: (query: URLSearchParams) => Response | Promise<Response>
const company = (name: string) => ({ value: name, label: name, count: 3 })
const page = (names: string[], total = names.length) =>
  answered({ items: names.map(company), total })

beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  asked = []
  answer = () => page(['青禾', '云杉'])
  fakeNetwork(({ path }) => {
    const { searchParams } = new URL(path, 'http://x')
    asked.push(searchParams)
    return answer(searchParams)
  })
})
afterEach(() => void vi.useRealTimers())

async function open(modelValue: string[] = []) {
  const list = mount(CompanyList, { props: { modelValue, days: { postedFrom: '2026-09-02' } } })
  await vi.advanceTimersByTimeAsync(0)
  const find = (text: string) => list.findAll('button').find((one) => one.text().includes(text))!
  const type = (text: string) => list.get('input').setValue(text)
  return { list, find, type, chosen: () => list.emitted('update:modelValue')?.at(-1)?.[0] }
}

it('asks once for what was typed quickly, and forgets an answer that comes too late', async () => {
  const { list, type } = await open()
  let answerLate: (late: Response) => void = () => {}
  answer = () => new Promise((resolve) => (answerLate = resolve))
  await type('青')
  await vi.advanceTimersByTimeAsync(200)
  answer = () => page(['赤竹'])
  for (const text of ['赤', '赤竹', '赤竹半']) await type(text)
  answerLate(page(['青禾']))
  await vi.advanceTimersByTimeAsync(199)
  expect(asked).toHaveLength(2)
  expect(list.text()).toContain('加载中')
  await vi.advanceTimersByTimeAsync(1)
  await flushPromises()
  expect(asked.map((query) => query.get('q'))).toEqual([null, '青', '赤竹半'])
  expect(asked[0]!.get('postedFrom')).toBe('2026-09-02')
  expect(list.text()).toContain('赤竹')
  expect(list.text()).not.toContain('青禾')
})

it('hands over at most 20 companies, and only when asked to', async () => {
  const many = Array.from({ length: 19 }, (_, n) => `公司${n}`)
  const { find, chosen } = await open(many)
  await find('青禾').trigger('click')
  expect(find('云杉').attributes('disabled')).toBeDefined()
  expect(chosen()).toBeUndefined()
  await find('确定（20）').trigger('click')
  expect(chosen()).toEqual([...many, '青禾'])
})

it('goes on to the next page and offers another try after a failure', async () => {
  answer = () => page(['青禾'], 2)
  const { list, find } = await open()
  answer = () => page(['云杉'], 2)
  await find('加载更多').trigger('click')
  await vi.advanceTimersByTimeAsync(0)
  expect(asked.at(-1)!.get('page')).toBe('2')
  expect(list.text()).toMatch(/青禾.*云杉/s)
  answer = () => refused(400)
  await list.get('input').setValue('x')
  await vi.advanceTimersByTimeAsync(200)
  expect(list.get('[role=alert]').text()).toContain('公司列表暂时未能加载，请重试')
  answer = () => page(['赤竹'])
  await find('重试').trigger('click')
  await vi.advanceTimersByTimeAsync(0)
  expect(list.text()).toContain('赤竹')
})
