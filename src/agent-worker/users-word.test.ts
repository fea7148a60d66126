import { expect, it, vi } from 'vitest'
import { makeRun } from './testing'
import type { AgentTool } from './tools'
import { withUsersWord } from './users-word'

const PROMISE = '本人承诺以上内容属实'
const model = { provider: 'own', model: 'own', baseURL: 'http://127.0.0.1', token: 'a' }
const url = 'https://forms.example.org/apply'
const node = { value: '', states: [], name: '' }
const seen = {
  url,
  title: '',
  openedAt: 0,
  isReady: true,
  isDrawn: true,
  nodes: [
    { ...node, ref: '1', role: 'textbox', name: '证件号码' },
    { ...node, ref: '2', role: 'checkbox', name: PROMISE },
  ],
}

function open(known: object, answer: object = {}) {
  const ask = vi.fn<(command: object) => Promise<object>>(async () => answer)
  const run = makeRun({ model, kind: 'application', inCloud: true, url, ...known })
  const done = vi.fn<AgentTool['run']>(async () => ({ text: '完成' }))
  const act = { description: '', input: {} as never, trace: '', run: done }
  const tool = withUsersWord(act, { ask, run }, { seen } as never)
  return { ask, done, take: (action: object) => tool.run({ actions: [action] }, 'call') }
}

const asked = `「${PROMISE}」是否同意？`
const summary = `确认后替你勾选：${PROMISE}`
const card = { id: 'card', status: 'approved' as const }
const confirmation = { id: 'card', approved: true }

it.each([
  ['nobody has agreed', {}, 0],
  ['its user has declined', { history: [{ role: 'user', text: `${asked}\n不同意` }] }, 0],
  ['its user has agreed', { history: [{ role: 'user', text: `${asked}\n同意` }] }, 1],
  ['the card names it', { confirmation, confirmationState: { ...card, summary } }, 1],
  ['the card says nothing of it', { confirmation, confirmationState: { ...card, summary: '' } }, 0],
])('a promise where %s', async (_, known, times) => {
  const { done, take } = open(known)
  await take({ type: 'click', ref: '2' })
  expect(done).toHaveBeenCalledTimes(times)
})

it('asks before an identity number goes to another site than the job’s', async () => {
  const question = { id: 'ask-1', question: '要把证件号码和附件交给它吗？' }
  const elsewhere = { url: 'https://jobs.example.com/1' }
  const { ask, done, take } = open(elsewhere, { askFirst: [question] })
  const outcome = await take({ type: 'fill', ref: '1', value: '320102200309120017' })
  expect(outcome).toMatchObject({ asks: [question], handsOver: true })
  expect(ask).toHaveBeenCalledWith(expect.objectContaining({ hook: 'form_place', isPaper: true }))
  expect(done).not.toHaveBeenCalled()
})
