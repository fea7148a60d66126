import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { json } from 'node:stream/consumers'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { startPracticeSite } from '@/e2e/practice-forms/site.mjs'
import { plain, tasks as forms } from '@/e2e/practice-forms/tasks.mjs'
import { wholeAnswer } from '@/platform/server/model/answer-stream'
import { call, ChatRequest, readTurn, say } from '@/platform/server/model/chat-request'
import { type Control, readForm } from '@/platform/server/model/page/form-page'
import { launchInProcess } from '@/src/agent-worker/in-process'
import { stepFor } from '@/src/agent-worker/page/testing-hands'
import { profileCalls } from '@/web/model/calls/profiles'
import { uploadCalls } from '@/web/model/calls/uploads'
import { openCloud, soon } from './testing'

vi.setConfig({ testTimeout: 300_000, hookTimeout: 60_000 })

type Fill = [caption: string, value: string, place?: number]

/** As a person reads them: by the words beside a control, and its place among its namesakes. */
const find = (controls: Control[], [caption, , place = 0]: Fill) =>
  controls.filter(({ name }) => name.replaceAll(/[*\s]/g, '').startsWith(caption))[place]

/** A model that has nothing to learn about a form: it knows every answer. */
function answer(body: unknown) {
  const { steps, mayCall } = readTurn(ChatRequest.parse(body))
  const last = steps.at(-1)
  if (!mayCall || last?.name === 'request_user_action') return say('填好了。')
  const page = last?.name === 'observe' && readForm(last.result)
  if (!page) return call('observe')
  const done = steps.flatMap(({ name, input }) =>
    name === 'act' ? (input.actions as object[]) : [],
  )
  const form = forms[new URL(page.url).pathname.slice(1)]
  // The sample account's own applications lie elsewhere.
  if (!form) return say('这里没有我认识的申请表。')
  const rest = form.fill.slice(done.length)
  const actions = []
  for (const one of rest) {
    const ref = find(page.controls, one)?.ref
    if (!ref) break
    actions.push(stepFor(ref, one[1]))
    // What a click brings has to be seen first.
    if (!one[1]) break
  }
  return actions.length > 0
    ? call('act', { actions })
    : call('request_user_action', { kind: 'missing_info', action: '核对网页' })
}

const model = createServer(async (request, response) => {
  const reply = wholeAnswer('knowing', answer(await json(request)))
  const [choice] = reply.choices
  const { message, finish_reason } = choice!
  const chunk = { ...reply, object: 'chat.completion.chunk' }
  response.setHeader('content-type', 'text/event-stream')
  for (const one of [
    { delta: message, finish_reason: null },
    { delta: {}, finish_reason },
  ]) {
    response.write(`data: ${JSON.stringify({ ...chunk, choices: [{ index: 0, ...one }] })}\n\n`)
  }
  response.end('data: [DONE]\n\n')
})
let cloud: Awaited<ReturnType<typeof open>>
async function open() {
  await new Promise<void>((resolve) => void model.listen(0, '127.0.0.1', resolve))
  const url = `http://127.0.0.1:${(model.address() as AddressInfo).port}/v1`
  const site = await startPracticeSite()
  const realModel = { url, name: 'knowing' }
  const opened = await openCloud({ site, launchAgent: launchInProcess, realModel })
  const { server, token } = opened
  const [profile] = await server.apiOf(profileCalls, token).list()
  const files = server.apiOf(uploadCalls, token)
  for (const name of ['简历.pdf', '成绩单.pdf', '照片.png']) {
    await files.upload({ form: { file: new File(['-'], name), profileId: profile!.id } })
  }
  return opened
}
beforeAll(async () => {
  cloud = await open()
})
afterAll(async () => {
  await cloud.end()
  model.close()
})

test.each(process.env.PRACTISE ? plain : plain.slice(0, 1))(
  'a cloud task fills in the form %s',
  async (name) => {
    const { site, tasks, reached, inPage } = cloud
    const { id } = await tasks.create({ body: { url: `${site.address}/${name}` } })
    await reached(id, { status: 'IDLE', attention: { action: '核对网页' } })
    await vi.waitFor(async () => {
      const sent = JSON.parse(String(await inPage(id, 'JSON.stringify(window.answers())')))
      expect(sent).toMatchObject(forms[name]!.sends)
    }, soon)
    expect(await inPage(id, 'window.wasSent')).toBeUndefined()
    await tasks.close({ id })
  },
)
