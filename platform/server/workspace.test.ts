import { expect, it, vi } from 'vitest'
import { testServer } from './test-client'

it.each([
  '/user/info',
  '/user/onboarding',
  '/user/invite',
  '/apply/tasks?status=RUNNING,IDLE',
  '/profiles',
  '/materials?type=resume',
  '/positions',
  '/positions/events',
  '/positions/timeline',
  '/job-hall/jobs?page=1&size=12&q=%E5%89%8D%E7%AB%AF',
  '/job-hall/recommendations',
  '/reports?page=1&pageSize=20',
  '/notices/unread',
  '/feedback/mine',
])('%s has something to show and keeps to its record', async (path) => {
  const { call, signIn } = testServer()
  const reply = await call('GET', path, undefined, await signIn())
  expect(reply).toMatchObject({ status: 200, code: 0, success: true })
  expect((await call('GET', path)).status).toBe(401)
})

it.each([
  [
    'the demonstration and a chosen way',
    ['PATCH', '/user/onboarding', { action: 'view_demo' }],
    ['PATCH', '/user/onboarding', { action: 'choose_route', route: 'jobs' }],
  ],
  ['a first application', ['POST', '/apply/tasks', { url: 'https://campus.a.example/1' }]],
] as [string, ...[method: string, path: string, body: object][]][])(
  'leads a newcomer from the first login through onboarding to %s',
  async (_, ...steps) => {
    const { call, signIn } = testServer()
    const token = await signIn('13712345678')
    const send = (method: string, path: string, body: unknown) => call(method, path, body, token)
    const before = await call('GET', '/user/onboarding', undefined, token)
    expect(before.result.progress).toMatchObject({ demoViewedAt: null, completedAt: null })
    const preferences = { positions: ['前端开发'], recruitTypes: ['campus'] }
    const quickProfile = { name: '李雷', phone: '13712345678', school: '江州大学', major: '软件' }
    const body = { materialId: null, quickProfile, preferences }
    const created = await send('POST', '/user/onboarding/profile', body)
    expect(created.result.profileName).toBe('前端开发 - 校招')
    for (const step of steps) await send(...step)
    const { result } = await call('GET', '/user/onboarding', undefined, token)
    expect(result.progress.completedAt).not.toBeNull()
  },
)

it('reads an uploaded résumé and never shows an upload as a page', async () => {
  const { app, clock, call, signIn } = testServer()
  const token = await signIn()
  const upload = async (name: string, type: string) => {
    const form = new FormData()
    const text = '<script>1</script>\n姓名：林一舟\n教育背景\n江州大学 本科 2023.09-2027.06'
    form.set('file', new File([text], name))
    form.set('type', type)
    const headers = { Authorization: `Bearer ${token}` }
    const reply = await app.request('/api/materials/file', { method: 'POST', body: form, headers })
    return ((await reply.json()) as { result: { id: number; url: string } }).result
  }
  const { id } = await upload('简历.txt', 'resume')
  const statusNow = async () => {
    const { result } = await call('GET', '/materials', undefined, token)
    return result.find((material: { id: number }) => material.id === id).parseStatus
  }
  expect(await statusNow()).toBe('PARSING')
  clock.advance(5000)
  await vi.waitFor(async () => expect(await statusNow()).toBe('PARSED'))
  const page = await app.request(new URL((await upload('x.html', 'other')).url).pathname)
  expect(page.headers.get('Content-Disposition')).toBe('attachment')
})

it('takes a repeated usage event once and none in another name', async () => {
  const { call, signIn, state } = testServer()
  const token = await signIn()
  const event = { eventId: 'one', deviceId: 'device', eventType: 'page_view', uid: 60001 }
  await call('POST', '/tracking', event, token)
  await call('POST', '/tracking', event, token)
  expect((await call('POST', '/tracking', { ...event, uid: 58021 }, token)).status).toBe(403)
  expect(state.received.usageEvents).toHaveLength(1)
})
