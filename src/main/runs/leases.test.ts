import { expect, test } from 'vitest'
import { TaskControls } from './leases'

test('a stopped run never gets its page back', () => {
  const controls = new TaskControls()
  const first = controls.acquire('a')
  controls.acquire('b')
  expect(() => controls.acquire('a')).toThrow('本任务上一轮正在处理')
  controls.assert('a', first)
  expect([controls.owner, controls.owners]).toEqual(['a', ['a', 'b']])

  controls.stop('a')
  expect([controls.has('a'), controls.owner]).toEqual([false, 'b'])
  const second = controls.acquire('a')
  controls.assert('a', second)
  expect(() => controls.assert('a', first)).toThrow('操作已暂停，请重新观察页面后继续')
  expect(() => controls.assert('b', second)).toThrow('操作已暂停，请重新观察页面后继续')

  controls.stop()
  expect(controls.owners).toEqual([])
  expect(() => controls.assert('a', second)).toThrow('操作已暂停，请重新观察页面后继续')
})
