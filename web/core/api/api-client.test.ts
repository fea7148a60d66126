import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { z } from 'zod'
import { failureText, wasShown } from '@/web/core/failure'
import { wireCore } from '@/web/core/wiring'
import { toast, toastOrders } from '@/web/ui/toast'
import { apiClient, type ApiOptions } from './api-client'
import { answered, fakeNetwork, refused, type SentRequest } from './fake-network'

const server = vi.fn<(request: SentRequest) => Response | Promise<Response>>()
const showError = vi.spyOn(toast, 'error')
const wired = {
  reportNetworkFailure: vi.fn<(failure: object) => void>(),
  endLogin: vi.fn<() => void>(() => localStorage.removeItem('token')),
  askToLogIn: vi.fn<() => void>(),
  isGuestPage: vi.fn<() => boolean>(() => false),
  heldToken: () => localStorage.getItem('token'),
}

/** A title for refusals: it would be a lie where nobody has answered. */
const NAMED: ApiOptions = { failure: '保存失败，原状态已保留' }

/** Runs retries and pauses on the fake clock; a failure is an outcome like any other. */
async function outcome(request: Promise<unknown>): Promise<unknown> {
  const settled = request.catch((error: unknown) => error)
  await vi.runAllTimersAsync()
  return settled
}

beforeEach(() => {
  toastOrders.value = []
  vi.useFakeTimers()
  vi.advanceTimersByTime(10_000)
  vi.spyOn(console, 'error').mockReturnValue()
  fakeNetwork(server)
  wireCore(wired)
  localStorage.setItem('token', 'mine')
})
afterEach(() => {
  vi.clearAllMocks()
  server.mockReset()
})

it('reads three times, 500 and 1,000 ms apart, then tells the user', async () => {
  const times: number[] = []
  server.mockImplementation(() => {
    times.push(Date.now())
    return refused(503)
  })
  const error = await outcome(apiClient.get('/jobs', { page: 2 }))

  expect(times.map((time) => time - times[0]!)).toEqual([0, 500, 1_500])
  expect(server.mock.calls[2]![0].path).toBe('/jobs?page=2')
  expect(showError).toHaveBeenCalledExactlyOnceWith('请求失败', {
    description: '服务器暂时无法处理，请稍后重试',
  })
  expect(error).toMatchObject({ status: 503 })
  expect(wasShown(error)).toBe(true)
})

it.each<[string, () => Promise<unknown>]>([
  ['a write', () => apiClient.post('/apply/tasks', { url: 'x' })],
  ['a silent read', () => apiClient.get('/jobs', {}, { silent: true })],
])('sends %s once', async (_, request) => {
  server.mockImplementation(() => refused(502))
  expect(await outcome(request())).toMatchObject({ status: 502 })
  expect(server).toHaveBeenCalledTimes(1)
})

it('tries anew what nobody waits for, and keeps quiet about its failure', async () => {
  server.mockImplementation(() => refused(503))
  const error = await outcome(apiClient.get('/jobs', {}, { aside: true }))
  expect(server).toHaveBeenCalledTimes(3)
  expect(showError).not.toHaveBeenCalled()
  expect(wasShown(error)).toBe(true)
})

it('gives a refusal inside a success to the caller, code and all, unshown', async () => {
  server.mockImplementation(() => answered(null, { code: 'JOB_NOT_OPEN', message: '岗位已关闭' }))
  const error = await outcome(apiClient.get('/jobs/1'))
  expect(error).toMatchObject({ message: '岗位已关闭', code: 'JOB_NOT_OPEN', status: 200 })
  expect(showError).not.toHaveBeenCalled()
  expect(wasShown(error)).toBe(false)

  server.mockImplementation(() => Response.json({ code: 1 }))
  expect(await outcome(apiClient.get('/jobs/1'))).toMatchObject({ message: '未知错误' })
})

it('leaves it to the caller to tell that a job is closed, whatever the status', async () => {
  server.mockImplementation(() => refused(409, { code: 'JOB_NOT_OPEN', message: '岗位已关闭' }))
  const error = await outcome(apiClient.post('/apply/tasks'))
  expect(error).toMatchObject({ message: '岗位已关闭', code: 'JOB_NOT_OPEN' })
  expect(showError).not.toHaveBeenCalled()
  expect(wasShown(error)).toBe(false)
})

it('takes an answer without success for a refusal, whatever its code', async () => {
  const send = () => outcome(apiClient.post('/code', {}, { result: z.object({ id: z.number() }) }))
  server.mockImplementation(() => answered(null, { success: false, message: '验证码错误' }))
  expect(failureText(await send(), '提交失败')).toBe('验证码错误')
  server.mockImplementation(() => answered(null, { success: false }))
  expect(failureText(await send(), '提交失败')).toBe('提交失败')
})

it('tells no user what a server has told its makers', async () => {
  const said = { message: 'NullPointerException at com.example', errors: { id: 'Required' } }
  server.mockImplementation(() => refused(500, said))
  expect(failureText(await outcome(apiClient.post('/code')), '提交失败')).toBe('提交失败')
  expect(showError).toHaveBeenCalledWith('请求失败', { description: '服务器错误' })
})

it('checks the result against its schema', async () => {
  const Job = z.object({ id: z.number() })
  server.mockImplementation(() => answered({ id: 5, more: true }))
  expect(await apiClient.get('/jobs/5', {}, { result: Job })).toMatchObject({ result: { id: 5 } })
  server.mockImplementation(() => answered({ id: 'five' }))
  expect(await outcome(apiClient.get('/jobs/5', {}, { result: Job }))).toMatchObject({
    message: '服务器返回的内容无法识别',
  })
})

it('never takes a refusal for the file asked for', async () => {
  const download = () => apiClient.get('/file', {}, { responseType: 'blob' })
  server.mockImplementation(
    () => new Response('%PDF', { headers: { 'Content-Type': 'application/pdf' } }),
  )
  expect(await (await download()).text()).toBe('%PDF')

  server.mockImplementation(() => answered(null, { code: 1, message: '文件已过期' }))
  expect(await outcome(download())).toMatchObject({ message: '文件已过期' })
  server.mockImplementation(() => refused(422, { message: '参数有误', errors: { id: '无效' } }))
  await outcome(download())
  expect(showError).toHaveBeenCalledWith('参数有误', { description: undefined })
})

it('cancels a request whose login has changed since it was decided', async () => {
  const error = await outcome(apiClient.post('/x', {}, { expectedToken: 'before' }))
  expect(error).toMatchObject({ kind: 'cancelled', message: '请求所属登录会话已变更' })
  expect(server).not.toHaveBeenCalled()
  expect(showError).not.toHaveBeenCalled()
})

it('tells nobody of a refusal that comes after signing out', async () => {
  server.mockImplementation(() => {
    localStorage.removeItem('token')
    return refused(503)
  })
  const error = await outcome(apiClient.get('/jobs'))
  expect(server).toHaveBeenCalledTimes(1)
  expect(showError).not.toHaveBeenCalled()
  expect(wasShown(error)).toBe(true)
})

it('tells once of what a lost network has stopped, until all of it has worked', async () => {
  server.mockRejectedValue(new Error('down'))
  await outcome(Promise.allSettled([apiClient.post('/a'), apiClient.post('/b', {}, NAMED)]))
  expect(wired.reportNetworkFailure).toHaveBeenCalledTimes(2)
  const [first] = toastOrders.value
  expect(toastOrders.value).toHaveLength(1)
  expect(first).toMatchObject({
    title: '网络连接失败',
    more: { description: '没有收到答复，操作可能已经完成，请核对后再重试' },
  })
  server.mockResolvedValueOnce(answered())
  await outcome(apiClient.post('/a'))
  expect(toastOrders.value).toEqual([first])
  server.mockResolvedValueOnce(answered())
  await outcome(apiClient.post('/b'))
  expect(toastOrders.value).toEqual([{ id: first!.id, kind: 'dismiss' }])

  await outcome(apiClient.get('/a'))
  expect(wired.reportNetworkFailure).toHaveBeenLastCalledWith(
    expect.objectContaining({ method: 'GET', url: '/a', retries: 2, elapsedMs: 1_500 }),
  )
})

it('gives up on a slow answer after 10 s, without another try', async () => {
  server.mockReturnValue(new Promise(() => {}))
  expect(await outcome(apiClient.get('/slow'))).toMatchObject({ kind: 'timeout' })
  expect(server).toHaveBeenCalledTimes(1)
  expect(showError).toHaveBeenCalledWith('请求超时', { description: '服务器响应较慢，请稍后重试' })
})

it('leaves a failure to the place that tells of it', async () => {
  server.mockImplementation(() => refused(409, { message: '名称重复' }))
  const error = await outcome(apiClient.put('/name'))
  expect(toastOrders.value.at(-1)).toMatchObject({ kind: 'error', title: '名称重复' })
  expect(failureText(error, '保存失败')).toBe('名称重复')
  expect(toastOrders.value.at(-1)).toMatchObject({ kind: 'dismiss' })
})

const PROBE: ApiOptions = { sessionProbe: true }
it.each([
  { when: 'the login expired', ends: 1, asks: 1, toasts: 1 },
  { when: 'a probe finds it expired', options: PROBE, ends: 1, asks: 0, toasts: 0 },
  { when: 'a guest page is open', guest: true, ends: 1, asks: 0, toasts: 0 },
  { when: 'the request was silent', options: { silent: true }, ends: 0, asks: 0, toasts: 0 },
  { when: 'a code was wrong', path: '/auth/verifyCode', ends: 0, asks: 0, toasts: 1 },
  { when: 'another login came since', newToken: 'new', ends: 0, asks: 0, toasts: 1 },
])('answers a 401 when $when', async (row) => {
  server.mockImplementation(({ headers }) => {
    expect(headers.get('Authorization')).toBe('Bearer mine')
    if (row.newToken) localStorage.setItem('token', row.newToken)
    return refused(401)
  })
  wired.isGuestPage.mockReturnValue(row.guest ?? false)
  await outcome(apiClient.get(row.path ?? '/user/info', {}, row.options))
  expect(wired.endLogin).toHaveBeenCalledTimes(row.ends)
  expect(wired.askToLogIn).toHaveBeenCalledTimes(row.asks)
  expect(showError).toHaveBeenCalledTimes(row.toasts)
})

it('says nothing on a guest page, however many requests find the login expired', async () => {
  server.mockImplementation(() => refused(401))
  wired.isGuestPage.mockReturnValue(true)
  await outcome(Promise.allSettled([apiClient.get('/user/info'), apiClient.get('/apply/tasks')]))
  expect(wired.endLogin).toHaveBeenCalledTimes(1)
  expect(showError).not.toHaveBeenCalled()
})
