import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { addMessage, newTask } from '@/src/main/tasks'
import { emptyState } from '@/src/main/tasks/testing'
import { createReviewRounds } from './review-rounds'

test('each round reaches its agent once and is confirmed after it was saved', async () => {
  const dataRoot = mkdtempSync(join(tmpdir(), 'rounds-'))
  const state = emptyState(7)
  const [failing, task] = ['1', '2'].map(() =>
    newTask(state, { kind: 'application', serverTask: true, profileId: 3 }),
  ) as [ReturnType<typeof newTask>, ReturnType<typeof newTask>]
  const data = Buffer.from('照片').toString('base64')
  const round = {
    id: 'round',
    text: '请更换照片',
    files: [{ id: '../photo', name: '照片.jpg', data }],
  }
  const done: string[] = []
  const poll = createReviewRounds({
    state,
    dataRoot,
    server: {
      async request(route) {
        if (route.includes(failing.id)) throw new Error('没有回应')
        if (route.endsWith('/pending')) return [round]
        if (route.endsWith('/ack')) done.push('ack')
        return { form: { name: '林一舟' } }
      },
    },
    saveTasks: () => void done.push('save'),
    drainQueue: () => void done.push('drain'),
    publish: () => {},
  })
  for (let pass = 0; pass < 3; pass++) await poll()
  expect(done).toEqual(['save', 'ack', 'drain', 'save', 'ack', 'drain'])
  expect(task.messages).toMatchObject([
    { text: '请更换照片', delivery: 'queued', reviewRound: true },
  ])
  expect(task.pending).toMatchObject([{ profile: '{\n  "name": "林一舟"\n}', userMessage: true }])
  const localPath = task.pending[0]?.newAttachments?.[0]?.localPath ?? ''
  expect(localPath.startsWith(join(dataRoot, 'attachments', task.id))).toBe(true)
  expect(localPath.endsWith('照片.jpg')).toBe(true)
  expect(readFileSync(localPath, 'utf8')).toBe('照片')
  rmSync(dataRoot, { recursive: true })
})

test('the server is asked about one application at a time, and always about those with a reviewer', async () => {
  const state = emptyState(7)
  for (let made = 0; made < 5; made++) newTask(state, { kind: 'application', serverTask: true })
  const asked: string[] = []
  const poll = createReviewRounds({
    state,
    dataRoot: '',
    server: { request: async (route) => void asked.push(route.split('/')[3]!) },
    saveTasks: () => {},
    drainQueue: () => {},
    publish: () => {},
  })
  for (let pass = 0; pass < 10; pass++) await poll()
  const ids = [...state.tasks.keys()]
  expect(asked).toEqual([...ids, ...ids])

  addMessage(state.tasks.get(ids[4]!)!, 'user', '请更换照片', { reviewRound: true })
  asked.length = 0
  for (let pass = 0; pass < 2; pass++) await poll()
  expect(asked).toEqual([ids[0], ids[4], ids[1], ids[4]])
})
