import { expect, it, vi } from 'vitest'
import { safeHttpUrl } from './safe-http-url'
import { createFlights } from './single-flight'

it('shares one flight per key and starts anew after it ended, also in failure', async () => {
  const run = vi.fn<() => Promise<never>>(() => Promise.reject(new Error('busy')))
  const flights = createFlights()
  const both = [flights('a', run), flights('a', run)]
  expect(await Promise.allSettled(both)).toHaveLength(2)
  expect(run).toHaveBeenCalledTimes(1)
  expect(await flights('a', async () => 5)).toBe(5)
})

it('shares nothing that was begun for another owner', async () => {
  let login = 'one'
  const flights = createFlights(() => login)
  const first = flights('a', async () => login)
  login = 'two'
  const second = flights('a', async () => login)
  expect(flights('a', async () => 'third')).toBe(second)
  expect(await Promise.all([first, second])).toEqual(['one', 'two'])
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
