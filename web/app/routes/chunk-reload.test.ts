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
  const reach = vi.fn<() => Promise<unknown>>(async () => {})
  const tellUnreachable = vi.fn<() => void>()
  const chunkReload = createChunkReload(page as unknown as Location, { reach, tellUnreachable })
  return { page, reach, tellUnreachable, ...chunkReload }
}
const answer = () => vi.advanceTimersByTimeAsync(0)

beforeEach(() => {
  sessionStorage.clear()
  vi.useFakeTimers()
})

it('loads the wanted page afresh once, not in a loop', async () => {
  const first = openPage()
  expect(first.reloadOnChunkError(new Error('x is undefined'))).toBe(false)
  expect(first.reloadOnChunkError(GONE, '/dashboard/status')).toBe(true)
  expect(first.reloadOnChunkError(GONE, '/dashboard/status')).toBe(true)
  await answer()
  expect(first.page.assign).toHaveBeenCalledExactlyOnceWith('http://site.example/dashboard/status')

  const second = openPage()
  vi.advanceTimersByTime(9_999)
  expect(second.reloadOnChunkError(GONE)).toBe(false)
  expect(second.isChunkReloading()).toBe(false)
  vi.advanceTimersByTime(1)
  expect(second.reloadOnChunkError(GONE)).toBe(true)
  await answer()
  expect(second.page.reload).toHaveBeenCalledTimes(1)
})

it('reloads even when only the hash differs', async () => {
  const { page, reloadOnChunkError } = openPage('http://site.example/about')
  reloadOnChunkError(GONE, '/about#contact')
  await answer()
  expect(page.hash).toBe('#contact')
  expect(page.reload).toHaveBeenCalled()
})

it('keeps the page while nobody answers, and reloads at the next try', async () => {
  const { page, reach, tellUnreachable, reloadOnChunkError, isChunkReloading } = openPage()
  reach.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  reloadOnChunkError(GONE, '/dashboard/status')
  await answer()
  expect(tellUnreachable).toHaveBeenCalledTimes(1)
  expect(page.assign).not.toHaveBeenCalled()
  expect(isChunkReloading()).toBe(false)

  reloadOnChunkError(GONE, '/dashboard/status')
  await answer()
  expect(page.assign).toHaveBeenCalledTimes(1)
})
