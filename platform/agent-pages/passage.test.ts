import { expect, it } from 'vitest'
import type { PageRequest } from '@/platform/chromium/page-access'
import type { GuardedPage } from './page-types'
import { Passage } from './passage'
import { RequestJudge } from './request-judge'

const asked = (path: string, body: object): PageRequest => ({
  method: 'POST',
  url: `https://jobs.example${path}`,
  headers: '',
  body: Buffer.from(JSON.stringify(body)).toString('latin1'),
  isDocument: false,
  isForm: false,
  isAside: false,
})

it('lets a code out and its user in, but not what the site sends for them as soon as they are there', () => {
  const judge = new RequestJudge({} as GuardedPage, async () => [])
  judge.filledIn.noteTyped('张三')
  const to = '13800138000'
  const passage = new Passage({ kind: 'code', to })
  const leaves = (path: string, body: object) => passage.lets(asked(path, body), judge)
  expect(leaves('/sms/send', { packed: 'q83vASNFZ4mrze8' })).toBe(true)
  expect(leaves('/login/submit', { mobile: to, code: '482913' })).toBe(true)
  expect(leaves('/messages', { page: 1 })).toBe(true)
  expect(leaves('/position/apply', { position: 7 })).toBe(false)
  expect(leaves('/candidates', { mobile: to, name: '张三' })).toBe(false)
})
