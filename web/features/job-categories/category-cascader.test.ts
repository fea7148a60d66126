import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeAll, beforeEach, describe, expect, it, test, vi } from 'vitest'
import type { JobCategoryOption } from '@/web/model/jobs/job-facets'
import {
  extraChoices,
  locateJobCategory,
  openingPath,
  searchJobCategories,
  shownSelection,
} from './category-tree'
import CategoryCascader from './CategoryCascader.vue'

const node = (value: string, children?: JobCategoryOption[]): JobCategoryOption => ({
  value,
  label: value,
  count: 1,
  ...(children && { children }),
})
const tree = [
  node('技术', [node('后端开发', [node('Java'), node('Go')]), node('前端开发', [node('Web')])]),
  node('产品', [node('产品经理')]),
  { ...node('ops'), label: '运营' },
]
const none = { category: '', subcategory: '', categoryL3: '' }

test('a search finds all levels by label or value, whatever the letter case', () => {
  const texts = (query: string) =>
    searchJobCategories(tree, query).hits.map(({ level, trail }) => `${level} ${trail}`)
  expect(texts('开发')).toEqual(['细分 技术 / 后端开发', '细分 技术 / 前端开发'])
  expect(texts(' java ')).toEqual(['职位 技术 / 后端开发 / Java'])
  expect(texts('OPS')).toEqual(['职类 运营'])
  expect(texts('  ')).toEqual([])
})

test('a long search keeps the first 30 hits and says that there are more', () => {
  const many = Array.from({ length: 31 }, (_, n) => node(`职类${n}`))
  expect(searchJobCategories(many, '职类')).toMatchObject({ truncated: true, hits: { length: 30 } })
  expect(searchJobCategories(many.slice(1), '职类').truncated).toBe(false)
})

test('what was chosen on a single way down counts among the positions', () => {
  const earlier = { ...none, category: '技术,产品' }
  expect(shownSelection(['Java', '产品'], earlier)).toEqual(['Java', '产品', '技术'])
  expect(shownSelection([], { ...earlier, subcategory: '前端开发' })).toEqual(['前端开发'])
  expect(openingPath(tree, [], earlier).category).toBe('技术')
})

test('the tree opens where the first position stands', () => {
  expect(locateJobCategory(tree, 'Web')).toEqual({
    category: '技术',
    subcategory: '前端开发',
    categoryL3: 'Web',
  })
  expect(openingPath(tree, ['产品经理'], none)).toMatchObject({ category: '产品' })
  expect(openingPath(tree, ['游戏主播'], none)).toEqual({ ...none, category: '技术' })
  expect(openingPath(tree, [], { ...none, subcategory: '产品经理' }).category).toBe('产品')
})

test('what the tree lacks is offered beside it', () => {
  expect(extraChoices(tree, ['Java', '游戏主播', '策展', '策展'], '')).toEqual(['游戏主播', '策展'])
  expect(extraChoices(tree, ['游戏主播', '策展'], '主播')).toEqual(['游戏主播'])
})

describe('CategoryCascader', () => {
  // Fetched when it is first opened; here it is there at once.
  beforeAll(() => import('./CategoryPanel.vue'))

  let width = 1000
  beforeEach(() => {
    document.body.innerHTML = ''
    vi.stubGlobal('matchMedia', (query: string) => ({
      matches: width >= Number(/\d+/.exec(query)?.[0]),
      addEventListener: () => {},
      removeEventListener: () => {},
    }))
  })
  afterEach(() => vi.unstubAllGlobals())

  async function open(props: Record<string, unknown> = {}) {
    const wrapper = mount(CategoryCascader, {
      attachTo: document.body,
      props: {
        options: tree,
        positions: [],
        'onUpdate:positions': (positions: string[]) => wrapper.setProps({ positions }),
        ...props,
      },
    })
    await wrapper.get('button').trigger('click')
    const panel = () => document.querySelector<HTMLElement>('[role=dialog]')!
    await vi.waitUntil(() => panel()?.querySelector('input'))
    const press = async (text: string) => {
      const all = [...panel().querySelectorAll('button')]
      all
        .find((one) => one.textContent.includes(text) || one.getAttribute('aria-label') === text)!
        .click()
      await flushPromises()
    }
    const type = async (text: string, key?: string) => {
      const input = panel().querySelector('input')!
      input.value = text
      input.dispatchEvent(new Event('input'))
      await flushPromises()
      if (key) input.dispatchEvent(new KeyboardEvent('keydown', { key, cancelable: true }))
      await flushPromises()
    }
    return { wrapper, panel, press, type, chosen: () => wrapper.props('positions') }
  }

  it('takes five values of any level and no sixth', async () => {
    const { press, chosen } = await open({ positions: ['a', 'b', 'c', 'd'] })
    await press('技术')
    await press('产品')
    expect(chosen()).toEqual(['a', 'b', 'c', 'd', '技术'])
    await press('取消选择a')
    await press('产品')
    expect(chosen()).toEqual(['b', 'c', 'd', '技术', '产品'])
    await press('全部职类')
    expect(chosen()).toEqual([])
  })

  it("takes a position in one's own words only where wishes are stated", async () => {
    const wishes = await open({ preference: true })
    await wishes.type(' 策展 ', 'Enter')
    expect(wishes.chosen()).toEqual(['策展'])
    await wishes.type('Java')
    expect(wishes.panel().textContent).not.toContain('添加')
    await wishes.type('Java', 'Enter')
    expect(wishes.chosen()).toEqual(['策展', 'Java'])
    await wishes.type('前端', 'Enter')
    expect(wishes.chosen()).toEqual(['策展', 'Java', '前端开发'])
    wishes.wrapper.unmount()

    const filter = await open()
    await filter.type('策展', 'Enter')
    expect(filter.chosen()).toEqual([])
    expect(filter.panel().textContent).toContain('没有匹配的职类')
  })

  it('keeps no group beside what was chosen in it', async () => {
    const { press, chosen } = await open({ positions: ['技术', '产品'] })
    await press('后端开发')
    expect(chosen()).toEqual(['产品', '后端开发'])
    await press('技术')
    expect(chosen()).toEqual(['产品', '技术'])
  })

  it('goes through the levels one by one on a narrow window', async () => {
    width = 390
    const { panel, press, chosen } = await open()
    await press('运营')
    expect(panel().textContent).toContain('全部职类')
    await press('查看技术的下一级')
    expect(panel().textContent).not.toContain('全部职类')
    await press('前端开发')
    await press('Web')
    expect(chosen()).toEqual(['ops', 'Web'])
  })
})
