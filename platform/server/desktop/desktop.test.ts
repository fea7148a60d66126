import { expect, it } from 'vitest'
import { isOlder } from '@/platform/server/http/logins'
import { testServer } from '@/platform/server/test-client'
import { agentCalls } from '@/web/model/calls/agents'
import { desktopApplicationCalls } from '@/web/model/calls/desktop-applications'
import { positionCalls } from '@/web/model/calls/positions'
import { profileCalls } from '@/web/model/calls/profiles'
import { taskReplayCalls } from '@/web/model/calls/task-review'
import { uploadCalls } from '@/web/model/calls/uploads'

it.each([
  ['1.4.0', '1.4.0', false],
  ['1.9.9', '1.10.0', true],
  ['2.0.0', '1.99.0', false],
])('%s comes before %s: %s', (version, than, expected) => {
  expect(isOlder(version, than)).toBe(expected)
})

it('keeps the server copy of an application that the desktop client runs', async () => {
  const server = testServer()
  const { app, call, signIn, state, store } = server
  const token = await signIn()
  const [profile] = (await call('GET', '/profiles', undefined, token)).result
  const positions = (await call('GET', '/positions', undefined, token)).result
  const position = positions.find(({ status }: { status: string }) => status === 'SCREENED')
  const id = crypto.randomUUID()
  const body = { id, url: position.url, profileId: profile.id, positionId: position.id }
  await call('POST', '/desktop-agent/applications', body, token)
  expect((await call('POST', '/desktop-agent/applications', body, token)).status).toBe(409)

  const path = `/desktop-agent/applications/${id}`
  // Sent in the conversation of another application.
  const photo = new File(['1'], 'photo.jpg')
  await server.apiOf(uploadCalls, token).upload({ form: { file: photo, type: 'other' } })
  const { result: manifest } = await call('GET', `${path}/assets`, undefined, token)
  expect(manifest.attachments).toContainEqual(expect.objectContaining({ name: 'photo.jpg' }))
  const headers = { Authorization: `Bearer ${token}` }
  const file = await app.request(`/api${manifest.attachments[0].downloadPath}`, { headers })
  expect(await file.text()).toMatch(/^%PDF/)

  await call('PATCH', `${path}/state`, { status: 'IDLE', stopped: true }, token)
  await call('POST', `${path}/succeeded`, { submittedUrl: null, note: '已提交' }, token)
  expect(store.positions.find(position.id)?.status).toBe('APPLIED')
  expect((await call('PATCH', `${path}/state`, { status: 'RUNNING' }, token)).status).toBe(409)

  state.oldestClient = '1.5.0'
  const old = { headers: { ...headers, 'X-Vandu-Desktop-Version': '1.4.2' } }
  for (const asked of ['/desktop-agent/skills', '/positions', '/api/user/info']) {
    expect((await app.request(asked, old)).status).toBe(426)
  }
})

it('starts no second application for a position, wherever the first one runs', async () => {
  const server = testServer()
  const token = await server.signIn()
  const [profile] = await server.apiOf(profileCalls, token).list()
  const waiting = server.store.tasks
    .all()
    .find(({ status, positionId }) => status === 'IDLE' && positionId)!
  const { register } = server.apiOf(desktopApplicationCalls, token)
  const start = (body: object) =>
    register({ body: { profileId: profile!.id, url: 'https://jobs.example/new', ...body } })
  await expect(start({ positionId: waiting.positionId })).rejects.toMatchObject({ status: 409 })
  await expect(start({ url: waiting.url })).rejects.toMatchObject({ status: 409 })
  // Two that lead to no position of the user's are not the same for that.
  for (const url of ['https://jobs.example/new', 'https://jobs.example/other'])
    expect(await start({ url })).toMatchObject({ browserProvider: 'desktop' })
})

it('leaves the applications of a client to it, also when another one gets their answers', async () => {
  const server = testServer()
  const token = await server.signIn()
  const [profile] = await server.apiOf(profileCalls, token).list()
  const client = server.apiOf(desktopApplicationCalls, token)
  const body = { profileId: profile!.id, url: 'https://jobs.example/new' }
  const { id } = await client.register({ body })
  await client.report({ id, body: { status: 'IDLE' } })
  const fact = { place: 'basic_info.hobby', name: '特长' }
  const question = { id: '1', question: '「特长」应该怎么填？', keepAs: fact.place }
  server.tasks.say(server.store.tasks.find(id)!, 'assistant', {
    type: 'tool_call',
    callId: 'a',
    name: 'ask_user_question',
    arguments: { questions: [question] },
  })
  const messages = server.store.taskMessages.under(id)
  const { keepFacts, keepTold } = server.apiOf(agentCalls, token)
  await keepFacts({ id: profile!.id, body: { taskId: '', facts: [{ ...fact, value: '围棋' }] } })
  const told = await keepTold({ id: profile!.id, body: { taskId: id, text: '期望月薪改成2万' } })
  expect(told).toMatchObject({
    told: expect.stringContaining('「期望月薪」') as string,
    profile: { job_intentions: [{ expected_monthly_salary: '2万' }] },
  })
  // Only the form tells what is meant.
  const fields = [{ name: '政治面貌', options: ['群众', '中共党员'] }]
  const change = { taskId: id, text: '改成党员', fields }
  expect(await keepTold({ id: profile!.id, body: change })).toMatchObject({
    profile: { basic_info: { political_affiliation: '党员' } },
  })
  server.clock.advance(60_000)
  expect(server.store.tasks.find(id)).toMatchObject({ status: 'IDLE', turn: 1 })
  expect(server.store.taskMessages.under(id)).toEqual(messages)
})

it('tells nothing of another account’s position', async () => {
  const server = testServer()
  const others = server.apiOf(positionCalls, await server.signIn())
  const [{ id: positionId } = {}] = await others.list()
  const token = await server.signIn('13900139000')
  const [profile] = await server.apiOf(profileCalls, token).list()
  const body = { url: 'https://jobs.example/1', profileId: profile!.id, positionId }
  const registering = server.apiOf(desktopApplicationCalls, token).register({ body })
  await expect(registering).rejects.toMatchObject({ status: 404 })
})

it('what a client records can be played again, each chunk once', async () => {
  const server = testServer()
  const token = await server.signIn()
  const [profile] = await server.apiOf(profileCalls, token).list()
  const client = server.apiOf(desktopApplicationCalls, token)
  const { id } = await client.register({
    body: { profileId: profile!.id, url: 'https://jobs.example/new' },
  })
  const session = { sessionId: crypto.randomUUID(), segment: 'desktop-1' }
  const startedAt = new Date(0).toISOString()
  const endedAt = new Date(9000).toISOString()
  const record = (seq: number) => {
    const event = { type: 3, timestamp: seq, data: {} }
    const entry = { event, isCheckout: false, pageUrl: '', pageTitle: '', emittedAt: 0 }
    const events = [{ ...entry, receivedAt: 0 }]
    return client.record({ id, body: { ...session, seq, startedAt, endedAt, events } })
  }
  for (const seq of [0, 0, 1]) await record(seq)
  await client.close({ id })

  const { events } = server.apiOf(taskReplayCalls, token)
  const page = () => events({ id, query: { cursor: 0 } })
  // The last words of a client come after the end of its task.
  expect((await page()).status).toBe('recording')
  await record(2)
  await client.finishRecording({ id, body: { ...session, status: 'completed' } })
  const { status, events: played } = await page()
  const changes = played.filter(({ type }) => type === 3).map(({ timestamp }) => timestamp)
  expect([status, changes]).toEqual(['completed', [0, 1, 2]])
  // The player leaves out what comes last.
  expect(played.at(-1)).toMatchObject({ type: 5, timestamp: 9000 })

  const stranger = server.apiOf(desktopApplicationCalls, await server.signIn('13900139000'))
  const body = { ...session, status: 'completed' }
  await expect(stranger.finishRecording({ id, body })).rejects.toMatchObject({ status: 404 })
})
