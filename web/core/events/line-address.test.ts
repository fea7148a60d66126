import { afterEach, expect, it, vi } from 'vitest'
import { answered, fakeNetwork, refused } from '@/web/core/api/fake-network'
import { ticketAddress } from './line-address'

afterEach(() => vi.restoreAllMocks())

it('keeps the login out of the address, unless the server knows no tickets', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  fakeNetwork(() => answered({ ticket: 'once' }))
  expect(await ticketAddress('login')).toBe('/api/sse?token=once')
  fakeNetwork(() => refused(404))
  expect(await ticketAddress('login')).toBe('/api/sse?token=login')
  fakeNetwork(() => refused(502))
  await expect(ticketAddress('login')).rejects.toMatchObject({ status: 502 })
})

it('finds out that the login has ended elsewhere', async () => {
  const asked: string[] = []
  fakeNetwork(({ path }) => {
    asked.push(path)
    return refused(401)
  })
  await expect(ticketAddress('login')).rejects.toMatchObject({ status: 401 })
  await vi.waitFor(() => expect(asked).toContain('/user/info'))
})
