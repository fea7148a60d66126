import { expect, test } from 'vitest'
import type { PageRequest } from '@/platform/chromium/page-access'
import { Deeds } from './deeds'
import type { Cause } from './outgoing'

const kept = (path: string): PageRequest => ({
  url: `https://jobs.cn${path}`,
  method: 'POST',
  headers: '',
  body: '{"name":"林一舟"}',
  isDocument: false,
  isForm: false,
  isAside: false,
})

test('a step that has only lists is kept where the step before was, and sent nowhere else', () => {
  const deeds = new Deeds()
  const maySend = (kind: Cause, path: string) => {
    deeds.note({ kind, caption: '' })
    return deeds.maySend(kept(path), [])
  }
  expect(maySend('leading on', '/draft')).toBe(false)
  expect(maySend('going on', '/draft')).toBe(false)
  expect(maySend('going on', '/x')).toBe(true)
  expect(maySend('ending', '/draft')).toBe(true)
})
