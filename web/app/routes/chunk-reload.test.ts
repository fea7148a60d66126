import { beforeEach, expect, it, vi } from 'vitest'
import { createChunkReload } from './chunk-reload'

const GONE = new TypeError('Failed to fetch dynamically imported module: /assets/x.js')

function openPage(href = 'http://site.example/dashboard/jobs?tab=all') {
  const page = {
    href,
    hash: '',
    reload: vi.fn<() => void>(),
    assign: vi.fn<(to: string) => void>(),
  }
  return { page, ...createChunkReload(page as unknown as Location) }
}

beforeEach(() => {
  sessionStorage.clear()
  vi.useFakeTimers()
})

it('loads the wanted page afresh once, not in a loop', () => {
  const first = openPage()
  expect(first.reloadOnChunkError(new Error('x is undefined'))).toBe(false)
  expect(first.reloadOnChunkError(GONE, '/dashboard/status')).toBe(true)
  expect(first.reloadOnChunkError(GONE, '/dashboard/status')).toBe(true)
  expect(first.page.assign).toHaveBeenCalledExactlyOnceWith('http://site.example/dashboard/status')

  const second = openPage()
  vi.advanceTimersByTime(9_999)
  expect(second.reloadOnChunkError(GONE)).toBe(false)
  expect(second.isChunkReloading()).toBe(false)
  vi.advanceTimersByTime(1)
  expect(second.reloadOnChunkError(GONE)).toBe(true)
  expect(second.page.reload).toHaveBeenCalledTimes(1)
})

it('reloads even when only the hash differs', () => {
  const { page, reloadOnChunkError } = openPage('http://site.example/about')
  reloadOnChunkError(GONE, '/about#contact')
  expect(page.hash).toBe('#contact')
  expect(page.reload).toHaveBeenCalled()
})
