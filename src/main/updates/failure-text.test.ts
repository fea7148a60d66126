import { expect, test } from 'vitest'
import { failureText } from './failure-text'

test('tells in words why an update failed', async () => {
  const unreachable: unknown = await fetch('http://127.0.0.1:1').catch((error: unknown) => error)
  const late: unknown = await new Promise((resolve) => {
    const signal = AbortSignal.timeout(1)
    signal.addEventListener('abort', () => resolve(signal.reason))
  })
  const page: unknown = await new Response('<html>').json().catch((error: unknown) => error)
  expect([unreachable, late, page].map(failureText)).toEqual([
    '无法连接更新服务器，请检查网络',
    '更新服务器没有及时回应',
    '更新服务器的回答无法识别',
  ])
  expect(failureText(new Error('Agent download HTTP 503'))).toBe('更新服务器 HTTP 503')
  expect(failureText(new Error('Agent update signature invalid'))).toBe('执行器更新校验不符')
  expect(failureText(new Error('磁盘空间不足'))).toBe('磁盘空间不足')
})
