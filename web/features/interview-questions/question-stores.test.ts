import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import type { ReportArticle } from '@/web/model/interviews/interview-question'
import { useQuestionDrawer } from './question-drawer'
import { useQuestionStatus } from './question-status'
import { collectedLink, writeUpLink } from './write-up-source'

const KEY = 'vandu-apply-question-status'
const openTab = () => useQuestionStatus(createPinia())

beforeEach(() => {
  localStorage.clear()
  setActivePinia(createPinia())
})

it('keeps what two tabs have marked', () => {
  const [one, other] = [openTab(), openTab()]
  one.toggleMastered('a')
  other.toggleFavorited('b')
  other.toggleMastered('c')
  one.toggleMastered('c')
  one.toggleMastered('')
  expect(JSON.parse(localStorage.getItem(KEY)!)).toEqual({ mastered: ['a'], favorited: ['b'] })
  expect([one.isFavorited('b'), one.isMastered('c'), one.isMastered(null)]).toEqual([
    true,
    false,
    false,
  ])
})

it('starts empty from damaged marks, and keeps in memory what could not be stored', () => {
  localStorage.setItem(KEY, '{"mastered":["a"],"favorited":7}')
  const tab = openTab()
  expect([tab.isMastered('a'), tab.isFavorited('a')]).toEqual([true, false])
  const refuse = () => {
    throw new Error('full')
  }
  vi.stubGlobal('localStorage', { getItem: () => null, setItem: refuse })
  expect(() => tab.toggleMastered('b')).toThrow('full')
  vi.unstubAllGlobals()
  tab.toggleMastered('c')
  expect(openTab().isMastered('b')).toBe(true)
})

it('opens the drawer for whole numbers, each once', () => {
  const drawer = useQuestionDrawer()
  drawer.openDrawer(' 闭包 ', [3, '4', 3.5, 3, 7], ' ')
  expect(drawer).toMatchObject({ articleIds: [3, 7], title: '围绕「闭包」继续刷题', isOpen: true })
})

it.each([
  [{ sourceId: 'niuke_12/../?a', url: null }, /\/12%2F\.\.%2F%3Fa$/, null],
  [{ sourceId: 'niuke_', url: ' https://a.example/1 ' }, /^https:\/\/a\.example\/1$/, /a\.example/],
  [{ sourceId: 'x', url: 'javascript:alert(1)' }, null, null],
])('links %j safely', (fields, link, inDialog) => {
  const writeUp = { sourcePlatform: 'niuke', ...fields } as ReportArticle
  const matches = (address: string | null, pattern: RegExp | null) =>
    pattern ? pattern.test(address ?? '') : address === null
  expect(matches(writeUpLink(writeUp), link)).toBe(true)
  expect(matches(collectedLink(writeUp), inDialog)).toBe(true)
})
