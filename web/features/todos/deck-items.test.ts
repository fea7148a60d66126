import { expect, test } from 'vitest'
import {
  deckItemSubtitle,
  deckItemTitle,
  getShownItems,
  rememberShownItem,
  saveShownItems,
} from './deck-items'

function storage(stored: string | null = null) {
  let value = stored
  return { getItem: () => value, setItem: (_: string, next: string) => void (value = next) }
}

test('the list of offered to-dos survives, forgets the oldest and reads rubbish as empty', () => {
  const full = Array.from({ length: 200 }, (_, i) => `k${i}`)
  const tab = storage()
  saveShownItems(tab, rememberShownItem(full, 'new'))
  expect(getShownItems(tab)).toEqual([...full.slice(1), 'new'])
  expect(rememberShownItem(full, 'k7')).toEqual(full)
  expect(getShownItems(storage('["a",1,null,"b"]'))).toEqual(['a', 'b'])
  for (const rubbish of ['{"a":1}', '[', 'null'])
    expect(getShownItems(storage(rubbish))).toEqual([])
  expect(getShownItems(undefined)).toEqual([])
})

test('a report is named by its company, else its position', () => {
  const report = {
    kind: 'report',
    reportId: 'r',
    since: '',
    company: null,
    position: null,
  } as const
  expect([deckItemTitle(report), deckItemSubtitle(report)]).toEqual(['面经报告', null])
  const both = { ...report, company: '甲公司', position: '前端' }
  expect([deckItemTitle(both), deckItemSubtitle(both)]).toEqual(['甲公司', '前端'])
  expect(deckItemTitle({ ...report, position: '前端' })).toBe('前端')
})
