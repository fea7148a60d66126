import { expect, it, test } from 'vitest'
import type { TaskEntry } from '@/web/model/client/desktop-state'
import { checkLinks } from './batch-links'
import { findCommands } from './commands'
import { placeOf } from './shell-rules'
import { makeFrame, makeTask } from './testing'

test('each line of a batch is judged by itself', () => {
  const tasks = [
    makeTask({ url: 'https://login.example/', applicationUrl: 'https://a.example/open' }),
    makeTask({ url: 'https://a.example/done', status: 'completed' }),
    makeTask({ url: 'https://a.example/gone', archived: true }),
    makeTask({ url: 'https://a.example/talk', kind: 'conversation' }),
  ]
  const text = `
    https://a.example
    https://a.example/
    a.example/1
    https://me:secret@a.example/
    https://a.example/open
    https://a.example/done\r\nhttps://a.example/gone
    https://a.example/talk`
  expect(checkLinks(text, tasks).map(({ url, error }) => [url, error])).toEqual([
    ['https://a.example/', null],
    ['https://a.example/', '重复链接'],
    ['a.example/1', '需要完整 HTTP(S) 招聘链接'],
    ['https://me:secret@a.example/', '需要完整 HTTP(S) 招聘链接'],
    ['https://a.example/open', '已有投递任务'],
    ['https://a.example/done', '已有投递任务'],
    ['https://a.example/gone', null],
    ['https://a.example/talk', null],
  ])
})

it.each([
  [{}, 'browser', 'task'],
  [{ assistantTab: 'applications' }, 'browser', 'overview'],
  [{ assistantTab: 'applications', applicationDetail: true }, 'browser', 'task'],
  [{ section: 'settings' }, 'browser', 'settings'],
  [{ section: 'settings' }, 'workbench', 'workspace'],
] as const)('with %o in mode %s the frame shows: %s', (preferences, mode, place) => {
  expect(placeOf(makeFrame({ mode }, preferences))).toBe(place)
})

test('the palette finds pages and tasks, with the keys that the menu gives them', () => {
  const tasks: TaskEntry[] = [makeTask({ title: 'Frontend' }), makeTask({ archived: true })]
  const all = findCommands({ tasks }, '')
  expect(all.map(({ label }) => label).join()).toBe(
    '新对话,批量投递,求职助手,岗位大厅,求职进度,面经报告,档案中心,设置,Frontend',
  )
  expect(
    all
      .slice(2, 8)
      .map(({ hint }) => hint.at(-1))
      .join(''),
  ).toBe('124567')
  expect(findCommands({ tasks }, ' front ')).toHaveLength(1)
})
