import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { answered, fakeNetwork, refused, type SentRequest } from '@/web/core/api/fake-network'
import { useProfileStore } from '@/web/features/profiles'
import { toastOrders } from '@/web/ui/toast'
import { useResumeActivation } from './use-resume-activation'

// The icons behind it take their time to load.
beforeAll(
  () => Promise.all([import('./ResumeUpdateDialog.vue'), import('./take-over-resume')]),
  30_000,
)

const profile = (id: number) => ({
  id,
  uid: 7,
  name: `档案 ${id}`,
  hasData: true,
  activeResumeId: 31,
})
const resume = (id: number, hobbies: string[]) => ({
  id,
  uid: 7,
  type: 'resume',
  path: '',
  name: `简历 ${id}.pdf`,
  parseStatus: 'PARSED',
  parsedData: { skills: { hobbies } },
  profiles: [{ id: 1, name: '档案 1' }],
})
const current = { basic_info: { name: '周宁', phone_number: '' }, skills: { hobbies: ['篮球'] } }

let scope = effectScope()
let written: SentRequest[]
let refusal: Response | undefined
beforeEach(async () => {
  localStorage.clear()
  setActivePinia(createPinia())
  toastOrders.value = []
  written = []
  refusal = undefined
  scope = effectScope()
  fakeNetwork((request) => {
    const { method, path } = request
    if (method !== 'GET') written.push(request)
    if (method !== 'GET') return refusal ?? answered()
    if (path === '/profiles') return answered([profile(1), profile(2)])
    if (path.startsWith('/materials')) {
      return answered([resume(32, ['篮球', '阅读']), resume(31, ['篮球'])])
    }
    return answered(current)
  })
  await useProfileStore().fetchProfiles()
})
afterEach(() => scope.stop())

const onActivated = vi.fn<(mode: string) => void>()
const activation = () => scope.run(() => useResumeActivation({ onActivated }))!
const said = () => toastOrders.value.map((order) => ('title' in order ? order.title : ''))
const dialog = () => document.querySelector('[role=dialog]')
const press = (text: string) =>
  [...document.querySelectorAll('button')].find((one) => one.textContent?.includes(text))!.click()
const offered = () =>
  vi.waitFor(() => expect(dialog()?.textContent ?? '').toContain('兴趣爱好新增：阅读'))

it('takes over what was chosen, and nothing else', async () => {
  const run = activation().handleResumeImport(32)
  await offered()
  expect(dialog()?.textContent).toContain('已选 1 / 1 项')
  press('更新选中的 1 项')
  await run
  expect(written.map(({ path, body }) => ({ path, body }))).toEqual([
    {
      path: '/profiles/1/import-resume',
      body: { materialId: 32, changes: ['skills.hobbies'] },
    },
  ])
  expect(said()).toEqual(['已更新 1 项，其余档案内容保留'])
  expect(onActivated).toHaveBeenCalledWith('import')
})

it.each([
  ['another profile was chosen', () => (useProfileStore().currentProfileId = 2)],
  [
    'the profile was left and taken up again',
    () => {
      useProfileStore().currentProfileId = 2
      useProfileStore().currentProfileId = 1
    },
  ],
  ['the page is gone', () => scope.stop()],
])('sends and says nothing once %s', async (_, leave) => {
  const run = activation().handleResumeImport(32)
  await offered()
  leave()
  press('更新选中的 1 项')
  await run
  expect([written, said()]).toEqual([[], []])
})

it('offers a parsed résumé by itself only when it is the newest', async () => {
  const { handleResumeParsed, handleResumeImport } = activation()
  await handleResumeParsed(31)
  expect([dialog(), said()]).toEqual([null, []])
  await handleResumeImport(31)
  expect(said()).toEqual(['「简历 31.pdf」和档案内容一致，无需更新'])
  const run = handleResumeParsed(32)
  await offered()
  press('暂不更新')
  await run
  expect(written).toEqual([])
})

it('tells why the newest upload cannot be followed', async () => {
  refusal = Response.json({ code: 409, message: '档案正在使用', success: false })
  await activation().handleResumeAuto()
  expect(said()).toEqual(['档案正在使用'])
  refusal = refused(500, { message: '服务繁忙' })
  const { handleResumeAuto, importingResume } = activation()
  await handleResumeAuto()
  expect(said()).toHaveLength(2)
  expect(importingResume.value).toBe(false)
})
