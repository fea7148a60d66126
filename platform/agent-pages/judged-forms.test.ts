import { expect, test } from 'vitest'
import type { PageRequest } from '@/platform/chromium/page-access'
import { asScripts, leadsOut } from './judged-forms'
import { type Cause, maySend } from './outgoing'

const formOf = (to: string, from = '/apply/step.do?step=2'): PageRequest => {
  const [method = '', path = ''] = to.split(' ')
  return {
    url: new URL(path, 'https://jobs.cn').href,
    from: new URL(from, 'https://jobs.cn').href,
    method,
    headers: '',
    body: 'name=林一舟&phone=13800138000',
    isDocument: true,
    isForm: true,
    isAside: false,
  }
}

const isUsers = (form: PageRequest, after: Cause) => {
  const asked = asScripts(form)
  return asked === null || maySend(asked, after, [])
}

test.each<[after: Cause, to: string, from?: string]>([
  ['leading on', 'POST /apply/save.do'],
  ['leading on', 'POST /x'],
  ['leading on', 'GET /zp/step?name=林一舟&step=3'],
  ['leading on', 'POST /apply/3001', '/apply/3001?step=2'],
  ['filling', 'POST /x'],
])('a site takes a form after %s: %s', (after, to, from) =>
  expect(isUsers(formOf(to, from), after)).toBe(false),
)

test.each([
  [true, 'GET https://elsewhere.cn/x?d=林一舟13800138000'],
  [false, 'GET https://elsewhere.cn/x?from=jobs.cn'],
  [false, 'GET https://m.jobs.cn/x?d=林一舟13800138000'],
])('a page takes what was filled in out to another site: %s, by %s', (isOut, to) => {
  const values = ['林一舟', '13800138000']
  expect(leadsOut(formOf(to), 'https://www.jobs.cn/apply', values)).toBe(isOut)
})

test.each<[after: Cause, to: string, from?: string]>([
  ['leading on', 'POST /apply/submit.do'],
  ['leading on', 'POST /apply/3001', '/jobs/3001'],
  ['leading on', 'POST https://elsewhere.cn/x'],
  ['filling', 'GET https://elsewhere.cn/x?all=1'],
  ['pressing', 'POST /x'],
  ['going on', 'POST /x'],
  ['ending', 'GET /x?id=7'],
  ['approving', 'POST /apply/3001', '/apply/3001'],
])('only the user sends a form after %s: %s', (after, to, from) =>
  expect(isUsers(formOf(to, from), after)).toBe(true),
)
