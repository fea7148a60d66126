import { once } from 'node:events'
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterEach, expect, it } from 'vitest'
import type { MessageFromWorker } from '@/web/model/agents/agent-messages'
import { systemCheckPrefix } from '@/web/model/agents/message-texts'
import { attentionResumeText } from '@/web/model/applications/attention'
import { launchInProcess } from './in-process'
import { makeRun } from './testing'

type Answer = (response: ServerResponse) => void

const cleanUps: (() => unknown)[] = []
afterEach(() => {
  for (const cleanUp of cleanUps.splice(0)) cleanUp()
})

const line = (delta: object, finish: string | null = null) =>
  `data: ${JSON.stringify({ id: 'a', choices: [{ index: 0, delta, finish_reason: finish }] })}\n\n`
const say =
  (content: string): Answer =>
  (response) =>
    response.end(line({ content }) + line({}, 'stop'))
const calling =
  (name: string, input: object): Answer =>
  (response) => {
    const asked = { name, arguments: JSON.stringify(input) }
    const calls = [{ index: 0, id: 'a', type: 'function', function: asked }]
    response.end(line({ tool_calls: calls }) + line({}, 'tool_calls'))
  }
const call = calling('read_user_info', {})
const leave = calling('request_user_action', { kind: 'login', action: '登录招聘网站' })
const cut: Answer = (response) =>
  response.write(line({ content: '我先' }), () => response.destroy())

/** What the user and the main process learn of a turn whose model answers like that. */
async function run(kind: 'application' | 'conversation', answers: Answer[]) {
  const asked: string[] = []
  const model = createServer(async (request, response) => {
    const text = (await request.toArray()).join('')
    asked.push(JSON.parse(text).messages.at(-1).content)
    response.setHeader('Content-Type', 'text/event-stream')
    answers[asked.length - 1]!(response)
  }).listen(0, '127.0.0.1')
  cleanUps.push(() => model.close())
  await once(model, 'listening')
  const baseURL = `http://127.0.0.1:${(model.address() as AddressInfo).port}`

  const said: string[] = []
  const end = await new Promise<MessageFromWorker>((resolve) => {
    const worker = launchInProcess((message) => {
      if (message.type === 'browser-request') {
        worker.post({ type: 'browser-result', id: message.id, result: { result: null } })
      }
      const content = message.type === 'chat-message' && message.message.content
      if (content && content.type === 'text') said.push(content.text)
      if (message.type === 'result' || message.type === 'error') resolve(message)
    })
    cleanUps.push(() => worker.end())
    worker.post(makeRun({ kind, model: { provider: 'own', model: 'own', baseURL, token: 'a' } }))
  })
  const urged = asked.filter((text) => text.startsWith(systemCheckPrefix)).length
  return { end, said, urged }
}

const STOPPED = { type: 'result', attention: { action: attentionResumeText } }
const DONE = { type: 'result', endReason: 'completed' }

it.each<[string, 'application' | 'conversation', Answer[], string[], number, object]>([
  [
    'announces what it does',
    'application',
    [say('我现在开始填写'), call, say('已经填好'), say('完毕。')],
    ['我现在开始填写', '已经填好'],
    2,
    DONE,
  ],
  [
    'only talks',
    'application',
    [say('我现在开始填写'), say('好的，马上开始')],
    ['我现在开始填写', '好的，马上开始'],
    1,
    STOPPED,
  ],
  [
    'looks again and again',
    'application',
    [1, 2, 3, 4].flatMap(() => [call, say('不知道怎么填')]),
    [1, 2, 3, 4].map(() => '不知道怎么填'),
    3,
    STOPPED,
  ],
  [
    'goes on where it may only talk',
    'application',
    [leave, call],
    [],
    0,
    { type: 'result', attention: { action: '登录招聘网站' } },
  ],
  ['answers nothing, then something', 'conversation', [say(''), say('你好')], ['你好'], 1, DONE],
  [
    'answers nothing',
    'conversation',
    [say(''), say('')],
    ['助手没有给出回答，请再发一次，或换个说法。'],
    1,
    DONE,
  ],
  ['chats', 'conversation', [say('你好')], ['你好'], 0, DONE],
  ['is cut off', 'conversation', [cut, say('你好')], ['你好'], 0, DONE],
])('a model that %s in an %s', async (_, kind, answers, texts, urges, outcome) => {
  const { end, said, urged } = await run(kind, answers)
  expect(said).toEqual(texts)
  expect(urged).toBe(urges)
  expect(end).toMatchObject(outcome)
})
