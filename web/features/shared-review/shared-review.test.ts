import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { answered, fakeNetwork, refused, type SentRequest } from '@/web/core/api/fake-network'
import type { ReviewAnswers, ReviewRoundField } from '@/web/model/reviews/review-field'
import { ReviewRoundField as FieldSchema } from '@/web/model/reviews/review-field'
import ReviewField from './ReviewField.vue'
import { useSharedReview } from './use-shared-review'

const roundId = '7d1f2a52-3f0e-4c0a-9a51-0d7a3c1c7a11'
let stored: { revision: number; answers: ReviewAnswers }
const sent: SentRequest[] = []
/** Holds back an answer until its test lets it go. */
let hold: ((request: SentRequest) => Promise<void> | void) | undefined

const review = () => ({
  revision: stored.revision,
  materials: [],
  rounds: [
    {
      id: roundId,
      number: 1,
      title: '还缺的内容',
      fields: [],
      answers: stored.answers,
      state: 'open',
      createdAt: '',
      submittedAt: null,
      delivery: null,
      deliveredAt: null,
      materialVersion: 0,
      resultMaterialVersion: null,
    },
  ],
})
const write = (answers: ReviewAnswers) => {
  stored = { revision: stored.revision + 1, answers: { ...stored.answers, ...answers } }
}

const scopes: { stop: () => void }[] = []
async function openPage() {
  const scope = effectScope()
  scopes.push(scope)
  const page = scope.run(() => useSharedReview('link'))!
  await vi.advanceTimersByTimeAsync(0)
  return page
}

beforeEach(() => {
  vi.useFakeTimers()
  stored = { revision: 1, answers: { name: '林' } }
  sent.length = 0
  hold = undefined
  fakeNetwork(async (request) => {
    sent.push(request)
    const { path, body } = request
    if (path.endsWith('/unlock')) return answered({ accessToken: 'key', passwordRequired: false })
    if (path.endsWith('/draft')) write((body as { answers: ReviewAnswers }).answers)
    const state = review()
    await hold?.(request)
    if (path.endsWith('/draft')) return answered(state)
    const task = { company: null, jobPosition: null, status: 'IDLE' }
    return answered({ task, review: state, accessToken: 'key' })
  })
})
afterEach(() => {
  for (const scope of scopes.splice(0)) scope.stop()
  vi.useRealTimers()
})

const drafts = () => sent.filter(({ path }) => path.endsWith('/draft'))
const written = () => drafts().map(({ body }) => (body as { answers: ReviewAnswers }).answers)

it('asks for a password only once the server has', async () => {
  let status = 502
  fakeNetwork(() => refused(status))
  const { door, failures } = await openPage()
  expect([door.value, failures.text.value]).toEqual(['unknown', '暂时连不上，正在自动重试'])
  status = 429
  await vi.advanceTimersByTimeAsync(5_000)
  expect([door.value, failures.text.value]).toEqual(['unknown', '暂时连不上，正在自动重试'])
  status = 403
  await vi.advanceTimersByTimeAsync(5_000)
  expect([door.value, failures.text.value]).toEqual(['password', ''])
})

it('saves after a pause, keeps what is typed meanwhile, and takes in what others write', async () => {
  const { saving } = await openPage()
  let release = () => {}
  hold = ({ path }) =>
    path.endsWith('/draft') ? new Promise((done) => (release = done)) : undefined
  saving.change(roundId, 'name', '林一')
  await vi.advanceTimersByTimeAsync(599)
  expect(drafts()).toEqual([])
  await vi.advanceTimersByTimeAsync(1)
  saving.change(roundId, 'name', '林一舟')
  write({ city: '杭州' })
  hold = undefined
  release()
  await vi.advanceTimersByTimeAsync(600)
  expect(written()).toEqual([{ name: '林一' }, { name: '林一舟' }])
  expect(saving.answers[roundId]).toEqual({ name: '林一舟', city: '杭州' })
  expect(saving.status.value).toBe('已保存到服务器')
})

it('saves what the server has missed once it answers again', async () => {
  const { saving, failures } = await openPage()
  hold = ({ path }) => {
    if (path.endsWith('/draft')) throw new TypeError('lost')
  }
  saving.change(roundId, 'name', '林一舟')
  await vi.advanceTimersByTimeAsync(600)
  expect(saving.status.value).toBe('保存失败，请重试')
  hold = undefined
  await vi.advanceTimersByTimeAsync(5_000)
  expect([saving.status.value, failures.text.value]).toEqual(['已保存到服务器', ''])
})

it('never brings back an older answer that was long under way', async () => {
  const { saving, refresh } = await openPage()
  let release = () => {}
  hold = ({ method }) => (method === 'GET' ? new Promise((done) => (release = done)) : undefined)
  const late = refresh()
  await vi.advanceTimersByTimeAsync(0)
  saving.change(roundId, 'name', '林一舟')
  await vi.advanceTimersByTimeAsync(600)
  release()
  await late
  expect(saving.answers[roundId]).toEqual({ name: '林一舟' })
})

it('sends what was typed last when the page is left', async () => {
  const { saving } = await openPage()
  saving.change(roundId, 'name', '林一舟')
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.advanceTimersByTimeAsync(0)
  expect(drafts()).toMatchObject([{ keepalive: true, body: { answers: { name: '林一舟' } } }])
})

it('never sends an older text after the one that was saved when the page was hidden', async () => {
  const { saving } = await openPage()
  let release = () => {}
  hold = ({ path }) =>
    path.endsWith('/draft') ? new Promise((done) => (release = done)) : undefined
  saving.change(roundId, 'name', '林一')
  await vi.advanceTimersByTimeAsync(600)
  saving.change(roundId, 'name', '林一舟')
  await vi.advanceTimersByTimeAsync(600)
  hold = undefined
  saving.change(roundId, 'name', '林一舟 ')
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.advanceTimersByTimeAsync(0)
  release()
  await vi.advanceTimersByTimeAsync(0)
  expect(written()).toEqual([{ name: '林一' }, { name: '林一舟 ' }])
  expect(saving.answers[roundId]).toEqual({ name: '林一舟 ' })
})

it('submits nothing while a file is still on its way', async () => {
  const { upload, submit, failures } = await openPage()
  hold = ({ path }) => (path.endsWith('/upload') ? new Promise(() => {}) : undefined)
  void upload(new File(['x'], 'a.pdf'), 'proof')
  await vi.waitFor(() => expect(sent.at(-1)?.path).toMatch(/upload$/))
  await submit({ id: roundId } as never)
  expect(failures.text.value).toBe('文件正在上传，请稍候再提交')
})

it('keeps a file in its own row, under the name of the whole group', async () => {
  vi.useRealTimers()
  const field: ReviewRoundField = FieldSchema.parse({
    id: 'awards',
    label: '获奖',
    kind: 'repeat',
    children: [{ id: 'proof', label: '证明', kind: 'file' }],
  })
  let finish: (answer: object) => void = () => {}
  const upload = vi.fn<() => Promise<never>>(() => new Promise((done) => (finish = done as never)))
  const page = mount(ReviewField, {
    props: {
      field,
      answers: {},
      modelValue: [{ note: 1 }, { note: 2 }],
      upload,
      'onUpdate:modelValue': (modelValue) => page.setProps({ modelValue }),
    },
  })
  const chooser = page.findAll('input[type=file]')[1]!
  Object.defineProperty(chooser.element, 'files', { value: [new File(['x'], 'a.pdf')] })
  await chooser.trigger('change')
  expect(upload).toHaveBeenCalledWith(expect.any(File), 'awards')
  await page
    .findAll('button')
    .find((button) => button.text() === '删除')!
    .trigger('click')
  finish({ assetId: 'a', name: 'a.pdf' })
  await flushPromises()
  expect(page.props('modelValue')).toEqual([{ note: 2, proof: { assetId: 'a', name: 'a.pdf' } }])
})
