import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it } from 'vitest'
import { answered, fakeNetwork, refused, type SentRequest } from '@/web/core/api/fake-network'
import { useUserStore } from '@/web/core/session/user-store'
import { emailDraftRecord } from '@/web/model/testing'
import { useEmailLinkQueueStore } from './email-link-queue'
import { useEmailTodosStore } from './email-todos-store'

const mailbox = { id: 'm', email: 'me@mail.example', host: 'smtp.mail.example', port: 465 }
const item = (name: string) => ({
  url: `https://${name}.example`,
  taskId: 'a'.repeat(32),
  title: name,
})

let isBound: boolean
let sent: SentRequest[]
/** Ends the oldest generation under way. */
let finish: (answer: Response) => void
let lists: ((answer: Response) => void)[]

beforeEach(() => {
  localStorage.clear()
  setActivePinia(createPinia())
  useUserStore().setToken('mine')
  isBound = true
  sent = []
  lists = []
  const writing: ((answer: Response) => void)[] = []
  finish = (answer) => writing.shift()?.(answer)
  fakeNetwork((request) => {
    sent.push(request)
    const { path, method } = request
    if (path.startsWith('/email-applications/mailbox')) return answered(isBound ? mailbox : null)
    if (path.startsWith('/email-applications/materials')) {
      return answered([
        { id: 5, name: '简历.pdf', active: true },
        { id: 6, name: '成绩单.pdf', active: false },
      ])
    }
    return new Promise((done) => (method === 'POST' ? writing : lists).push(done))
  })
})

const states = () => useEmailLinkQueueStore().jobs.map(({ title, status }) => `${title} ${status}`)

it('writes for two links at a time, with the résumé attached', async () => {
  const queue = useEmailLinkQueueStore()
  expect(await queue.add(1, ['a', 'b', 'c'].map(item))).toBe('generating')
  await queue.add(1, [item('b')])
  await flushPromises()
  expect(states()).toEqual(['a generating', 'b generating', 'c queued'])
  expect(sent.find(({ method }) => method === 'POST')?.body).toMatchObject({ materialIds: [5] })

  finish(answered(emailDraftRecord({ id: 'written' })))
  await flushPromises()
  expect(queue.freshDraftIds).toEqual(['written'])
  expect(states()).toEqual(['b generating', 'c generating'])

  finish(refused(422, { message: '没有找到投递邮箱' }))
  await flushPromises()
  expect(queue.jobs[0]).toMatchObject({ status: 'failed', error: '没有找到投递邮箱' })
  queue.remove(queue.jobs[1]!.id)
  expect(states()).toEqual(['b failed', 'c generating'])
  const failed = queue.jobs[0]!.id
  await queue.add(1, [item('b')])
  expect(queue.jobs.map(({ id }) => id)).not.toContain(failed)
})

it('lets links wait for a mailbox', async () => {
  isBound = false
  const queue = useEmailLinkQueueStore()
  expect(await queue.add(1, [item('a')])).toBe('waiting_mailbox')
  await queue.add(2, [item('a')])
  queue.resume(1)
  expect(states()).toEqual(['a generating', 'a waiting_mailbox'])
})

it('shows nothing of an earlier login', async () => {
  const queue = useEmailLinkQueueStore()
  await queue.add(1, ['a', 'b', 'c'].map(item))
  await flushPromises()
  useUserStore().setToken('another')
  finish(answered(emailDraftRecord()))
  await flushPromises()
  expect(queue.jobs).toEqual([])
  expect(queue.freshDraftIds).toEqual([])
  await queue.add(1, [item('d')])
  expect(states()).toEqual(['d generating'])
})

it('takes of a late list only the drafts of profiles of which nothing newer has come', async () => {
  const todos = useEmailTodosStore()
  const loading = todos.refresh()
  await flushPromises()
  todos.syncProfile(1, [emailDraftRecord({ id: 'new' })])
  const other = emailDraftRecord({ id: 'other', profileId: 2 })
  lists[0]!(answered([emailDraftRecord({ id: 'old' }), other]))
  await loading
  const keys = () => todos.rows.map(({ key }) => key).toSorted()
  expect(keys()).toEqual(['draft:new', 'draft:other'])
  todos.syncProfile(2, [])
  expect(keys()).toEqual(['draft:new'])
})
