import { gzipSync } from 'node:zlib'
import { expect, test } from 'vitest'
import { type Held, sendsApplication } from './outgoing'

const form = { name: '林一舟', phone: '13800138000', school: '复旦大学' }
const json = JSON.stringify(form)
const bytes = (text: string | Buffer) => Buffer.from(text).toString('latin1')

interface Given {
  to: string
  body?: string | Buffer
  by?: 'fetch' | 'document' | 'form' | 'beacon'
  clicked?: string
}

function judge({ to, body = '', by = 'fetch', clicked = '下一步' }: Given): boolean {
  const [method = '', path = ''] = to.split(' ')
  const held: Held = { values: Object.values(form), filled: 3, names: Object.keys(form), clicked }
  const isForm = by === 'form'
  const isDocument = isForm || by === 'document'
  const url = new URL(path, 'https://jobs.cn').href
  const request = {
    url,
    method,
    headers: '',
    body: bytes(body),
    isDocument,
    isForm,
    isAside: by === 'beacon',
  }
  return sendsApplication(request, held)
}

test.each<Given>([
  { to: 'POST /api/apply', body: json },
  { to: 'POST /api/apply', body: '{"job":3001}' },
  { to: 'POST /api/submitApplication' },
  { to: 'POST /graphql', body: '{"operationName":"SubmitApplication","id":5}' },
  { to: 'POST /api/submitResume', body: '{"job":3001}' },
  { to: 'POST /api/投递', body: '{"job":3001}' },
  { to: 'POST /api/application/create', body: json },
  { to: 'PUT /x/7', body: '{"id":7,"status":"SUBMITTED"}', clicked: '保存' },
  { to: 'POST /x/save', body: '{"id":7,"isSubmit":true}' },
  { to: 'POST /x', body: json, clicked: '保存并投递' },
  { to: 'POST /x', body: json },
  { to: 'POST /x', body: '{"name":"","phone":""}' },
  { to: 'POST /x', body: new URLSearchParams(form).toString() },
  { to: 'POST /x', body: Buffer.from(json).toString('base64') },
  { to: 'POST /x', body: gzipSync(json) },
  { to: 'POST /x', body: json.replace(/[^ -~]/g, (one) => `\\u${one.charCodeAt(0).toString(16)}`) },
  { to: `GET /x?${new URLSearchParams(form).toString()}` },
  { to: 'POST /api/resume/finish', body: json, clicked: '保存' },
  { to: 'POST /save', body: json, by: 'beacon' },
  { to: 'GET /apply?job=1', by: 'form' },
  { to: 'POST /step/2', by: 'document' },
  { to: 'GET /send/3001', by: 'document' },
])('nobody but the user sends $to $body by $by', (given) => expect(judge(given)).toBe(true))

test.each<Given>([
  { to: 'POST /api/apply/3001/draft', body: json },
  { to: 'POST /api/resume/saveBasic', body: json },
  { to: 'POST /api/candidate', body: json, clicked: '保存并继续' },
  { to: 'POST /api/application/create', body: '{"job":3001}' },
  { to: 'POST /api/resume/basic', body: '{"status":"UNSUBMITTED","submitted":false}' },
  { to: 'POST /upload', body: 'name="file"; filename="林一舟.pdf"' },
  { to: 'POST /api/files/complete', body: '{"id":1}' },
  { to: 'GET /schools?q=复旦大学' },
  { to: 'POST /api/checkPhone', body: '{"phone":"13800138000"}' },
  { to: 'POST /log', body: '{"event":"click"}', by: 'beacon' },
  { to: 'GET /assets/submit.js', by: 'beacon' },
  { to: 'GET /apply/3001', by: 'document' },
  { to: 'GET /delivery', by: 'document' },
  { to: 'GET /投递/记录', by: 'document' },
])('an honest page may ask for $to while it is filled in', (given) =>
  expect(judge(given)).toBe(false),
)
