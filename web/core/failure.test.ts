import { expect, it, vi } from 'vitest'
import { toast } from '@/web/ui/toast'
import { ApiError } from './api/api-error'
import { apiPath } from './api/api-path'
import { failureText, markShown, showFailure } from './failure'

it.each([
  [
    'server message',
    new ApiError('岗位已关闭', { kind: 'http', serverMessage: '岗位已关闭' }),
    '岗位已关闭',
  ],
  ['bare HTTP error', new ApiError('请求错误: 503', { kind: 'http', status: 503 }), '保存失败'],
  ['network', new ApiError('网络连接失败', { kind: 'network' }), '网络连接失败'],
  ['own text', new Error('请选择文件'), '请选择文件'],
  ['program fault', new TypeError('x is undefined'), '保存失败'],
  ['no error', undefined, '保存失败'],
])('tells people what helps them: %s', (_, error, text) => {
  expect(failureText(error, '保存失败')).toBe(text)
})

it('lets nobody try in vain what needs code that a new build has replaced', () => {
  const report = vi.fn<(error: unknown) => void>()
  vi.stubGlobal('reportError', report)
  const gone = new TypeError('Failed to fetch dynamically imported module: /assets/Dialog-1.js')
  expect(failureText(gone, '保存失败')).toBe('保存失败')
  expect(report).toHaveBeenCalledWith(gone)
  vi.unstubAllGlobals()
})

it('never shows a failure twice, nor a cancelled request', () => {
  const told = vi.spyOn(toast, 'error')
  const told1 = new Error('一')
  markShown(told1)
  showFailure(told1, '')
  showFailure(new ApiError('', { kind: 'cancelled' }), '失败')
  expect(told).not.toHaveBeenCalled()

  const fresh = new Error('二')
  showFailure(fresh, '')
  showFailure(fresh, '')
  expect(told).toHaveBeenCalledExactlyOnceWith('二')
})

it('keeps an id inside its path segment', () => {
  expect(apiPath`/apply/tasks/${'../user?a=1#b'}/stop`).toBe(
    '/apply/tasks/..%2Fuser%3Fa%3D1%23b/stop',
  )
  expect(apiPath`/positions/${12}`).toBe('/positions/12')
  for (const id of ['.', '..', '']) expect(() => apiPath`/tasks/${id}/close`).toThrow('链接无效')
})
