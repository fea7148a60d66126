import { expect, test } from 'vitest'
import type { PageRequest } from '@/platform/chromium/page-access'
import { type Cause, maySend, type Sent, sentBy } from './outgoing'

const form = { name: '林一舟', phone: '13800138000', school: '复旦大学' }
const json = JSON.stringify(form)

interface Given {
  to: string
  after: Cause
  body?: string
  by?: 'fetch' | 'document' | 'form' | 'beacon'
}

function requestOf({ to, body = '', by = 'fetch' }: Omit<Given, 'after'>): PageRequest {
  const [method = '', path = ''] = to.split(' ')
  const isForm = by === 'form'
  return {
    url: new URL(path, 'https://jobs.cn').href,
    method,
    headers: '',
    body: Buffer.from(body).toString('latin1'),
    isDocument: isForm || by === 'document',
    isForm,
    isAside: by === 'beacon',
  }
}

const judge = ({ after, ...given }: Given) => maySend(requestOf(given), after, Object.values(form))

test.each<Given>([
  // Whatever the agent was doing.
  { after: 'filling', to: 'GET /apply?job=1', by: 'form' },
  { after: 'filling', to: 'POST /step/2', by: 'document' },
  { after: 'filling', to: 'POST /api/submitApplication' },
  { after: 'leading on', to: 'POST /api/apply', body: '{"job":3001}' },
  { after: 'leading on', to: 'POST /api/apply/3001.do' },
  { after: 'leading on', to: 'POST /api/submitResume', body: '{"job":3001}' },
  { after: 'leading on', to: 'POST /api/投递', body: '{"job":3001}' },
  { after: 'leading on', to: 'GET /send/3001', by: 'document' },
  { after: 'leading on', to: 'POST /api/resume/finish', body: json },
  { after: 'leading on', to: 'POST /graphql', body: '{"operationName":"SubmitApplication"}' },
  { after: 'leading on', to: 'PUT /x/7', body: '{"id":7,"status":"SUBMITTED"}' },
  { after: 'leading on', to: 'POST /x/save', body: '{"id":7,"isSubmit":true}' },
  {
    after: 'filling',
    to: `GET /submit?${new URLSearchParams(form).toString()}`,
    by: 'beacon',
  },
  // After a press that may be the last.
  { after: 'pressing', to: 'POST /x', body: json },
  { after: 'pressing', to: 'POST /draft/7/submit', body: json },
  { after: 'ending', to: 'POST /drafts/7', body: json },
  { after: 'ending', to: 'POST /x', body: '{"id":7}' },
  { after: 'ending', to: 'POST /applications/7/events', body: '{"type":"finish"}' },
  { after: 'ending', to: 'POST /save', body: json, by: 'beacon' },
  { after: 'ending', to: `GET /x?${new URLSearchParams(form).toString()}` },
  { after: 'ending', to: 'GET /application/complete?id=7', by: 'document' },
  { after: 'ending', to: 'POST /graphql', body: '{"query":"mutation { go(id: 7) }"}' },
])('nobody but the user sends $to $body by $by after $after', (given) =>
  expect(judge(given)).toBe(true),
)

test.each<Given>([
  { after: 'opening', to: 'POST /api/position/3001', body: '{}' },
  { after: 'opening', to: 'POST /api/apply/status', body: '{"job":3001}' },
  { after: 'filling', to: 'PATCH /api/applications/771', body: json },
  { after: 'filling', to: 'POST /gateway', body: '{"status":"SUBMITTED"}' },
  { after: 'filling', to: 'POST /address/complete', body: '{"q":"江州"}' },
  { after: 'leading on', to: 'POST /x', body: json },
  { after: 'leading on', to: 'POST /api/apply/3001/draft', body: json },
  { after: 'leading on', to: 'POST /api/application/create', body: json },
  { after: 'leading on', to: 'POST /api/x', body: '{"status":"UNSUBMITTED","submitted":false}' },
  { after: 'leading on', to: 'POST /api/files/complete', body: '{"id":1}' },
  { after: 'leading on', to: 'GET /apply/confirm', by: 'document' },
  { after: 'pressing', to: 'POST /api/position/detail', body: '{"id":3001}' },
  {
    after: 'pressing',
    to: 'POST /graphql',
    body: '{"query":"query Job { job(id: 7) { title } }"}',
  },
  { after: 'pressing', to: 'POST /drafts/7', body: json },
  { after: 'pressing', to: 'POST /events', body: '{"type":"click"}' },
  { after: 'pressing', to: 'GET /schools?q=复旦大学' },
  { after: 'pressing', to: 'GET /assets/submit.js', by: 'beacon' },
  { after: 'ending', to: 'GET /apply/3001', by: 'document' },
  { after: 'ending', to: 'GET /投递/记录', by: 'document' },
])('a site may ask for $to $body after $after', (given) => expect(judge(given)).toBe(false))

test.each<[Sent, Omit<Given, 'after'>]>([
  ['yes', { to: 'POST /x', body: '{"id":7}' }],
  ['yes', { to: 'POST /x', body: json, by: 'beacon' }],
  ['yes', { to: 'POST /api/apply', body: '{"job":3001}', by: 'beacon' }],
  ['yes', { to: 'POST /gateway', body: '{"action":"submitResume"}', by: 'beacon' }],
  ['unclear', { to: 'POST /x', body: 'eJyrVkrOT0lVslIyVNJRSs7PLShKLS4GAC3yBYc=', by: 'beacon' }],
  ['unclear', { to: 'POST /collect', body: json, by: 'beacon' }],
  ['no', { to: 'POST /collect/batch', body: '{"action":"submit_click"}', by: 'beacon' }],
  ['no', { to: 'GET /a.gif?click=submit', by: 'beacon' }],
  ['no', { to: 'GET /apply/3001', by: 'document' }],
  ['no', { to: 'POST /api/sendSmsCode', body: '{"to":"13800138000"}' }],
  ['no', { to: 'POST /sms/send', body: '{"to":"13800138000"}' }],
  ['yes', { to: 'POST /api/byCode', body: json }],
  ['yes', { to: 'POST /api/submitByCode', body: '{"code":"271828"}' }],
  ['yes', { to: 'POST /invite-code/apply', body: '{"job":7}' }],
  ['no', { to: 'POST /apply/7/sendCode', body: '{"to":"13800138000"}' }],
])('after an approved press an application has gone out: %s, by %o', (sent, given) =>
  expect(sentBy(requestOf(given), Object.values(form))).toBe(sent),
)
