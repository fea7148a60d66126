import { expect, it, vi } from 'vitest'
import type { PageRequest } from '@/platform/chromium/page-access'
import { OwnSending } from './own-sending'

const asked = (method: string, path: string): PageRequest => ({
  method,
  url: `https://jobs.example${path}`,
  headers: '',
  body: '{}',
  isDocument: false,
  isForm: false,
  isAside: false,
})

it('takes no draft that a page keeps by itself for the application', () => {
  vi.useFakeTimers()
  const sending = new OwnSending()
  const looks = vi.fn<() => void>()
  sending.whenDone(looks)
  sending.noteKept(asked('PUT', '/applications/7'))
  sending.notePress(true)
  sending.noteRequest(asked('PUT', '/applications/7'))
  vi.advanceTimersByTime(9000)
  expect(looks).not.toHaveBeenCalled()
  sending.noteRequest(asked('POST', '/applications/7'))
  vi.advanceTimersByTime(9000)
  expect(looks).toHaveBeenCalledOnce()
  vi.useRealTimers()
})

it('leaves the page to its user while they answer what it has asked before it takes an application', () => {
  vi.useFakeTimers()
  const sending = new OwnSending()
  const looks = vi.fn<() => void>()
  sending.whenDone(looks)
  sending.notePress(true)
  sending.noteRequest(asked('POST', '/check'))
  vi.advanceTimersByTime(2900)
  sending.noteTyping()
  vi.advanceTimersByTime(9000)
  sending.notePress(true)
  sending.noteRequest(asked('POST', '/applications'))
  vi.advanceTimersByTime(2900)
  expect(looks).not.toHaveBeenCalled()
  vi.advanceTimersByTime(9000)
  expect(looks).toHaveBeenCalledOnce()
  vi.useRealTimers()
})
