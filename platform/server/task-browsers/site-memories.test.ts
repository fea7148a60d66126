import { expect, it } from 'vitest'
import { openStore } from '@/platform/server/store'
import { createSiteMemories } from './site-memories'

it('keeps no login to a site in the clear', () => {
  const store = openStore()
  const memory = { cookies: [{ name: 'session', value: 'opens-it' }], storages: [] }
  createSiteMemories(store).put({ id: 'task', uid: 7 }, memory)
  expect(JSON.stringify(store.browserMemories.all())).not.toMatch(/session|opens-it/)
  expect(createSiteMemories(store).find('task')).toMatchObject(memory)
})
