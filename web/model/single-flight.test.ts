import { expect, it, vi } from 'vitest'
import { safeHttpUrl } from './safe-http-url'
import { singleFlight } from './single-flight'

it('shares one flight per key and starts anew after it ended, also in failure', async () => {
  const run = vi.fn<() => Promise<never>>(() => Promise.reject(new Error('busy')))
  const both = [singleFlight('a', run), singleFlight('a', run)]
  expect(await Promise.allSettled(both)).toHaveLength(2)
  expect(run).toHaveBeenCalledTimes(1)
  expect(await singleFlight('a', async () => 5)).toBe(5)
})

it.each([
  ['https://a.example/x?y', 'https://a.example/x?y'],
  ['HTTP://A.example', 'http://a.example/'],
  ['javascript:alert(1)', null],
  [' data:text/html,x', null],
  ['/dashboard', null],
  [undefined, null],
])('links only to the web: %s', (value, url) => {
  expect(safeHttpUrl(value)).toBe(url)
})
