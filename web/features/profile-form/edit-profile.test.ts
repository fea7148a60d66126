import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { answered, fakeNetwork, refused } from '@/web/core/api/fake-network'
import { useUserStore } from '@/web/core/session/user-store'
import type { UserInfo } from '@/web/model/accounts/user'
import { KeptProfile } from '@/web/model/profile-form'
import type { ProfileRecord } from '@/web/model/profiles/profile-record'
import { toast } from '@/web/ui/toast'
import { editProfile } from './edit-profile'

let stored: ProfileRecord
let saves: ProfileRecord[]
const record = (known: object) => KeptProfile.parse({ basic_info: {}, ...known })

beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  vi.spyOn(toast, 'error')
  vi.spyOn(toast, 'warning')
  stored = record({ basic_info: { name: '林一' }, education_background: [{ school: '江州大学' }] })
  saves = []
  fakeNetwork(({ method, body }) => {
    if (method === 'GET') return answered(stored)
    stored = record(body as object)
    saves.push(stored)
    return answered()
  })
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

it('saves once, a while after the last change, and lists as lists', async () => {
  const editing = editProfile(5, stored, () => {})
  editing.form.skills[0]!['hobbies'] = '篮球, 阅读、篮球'
  editing.change()
  await vi.advanceTimersByTimeAsync(1400)
  editing.change()
  await vi.advanceTimersByTimeAsync(1400)
  expect(saves).toEqual([])
  await vi.advanceTimersByTimeAsync(200)
  expect(saves.map(({ skills }) => skills)).toEqual([{ hobbies: ['篮球', '阅读'] }])
  expect(editing.progress.stage).toBe('saved')
})

it('sends nothing while an entry lacks its key field, and says which', async () => {
  const editing = editProfile(5, stored, () => {})
  editing.form.education_background.unshift({ major: '软件工程' })
  await editing.save(false)
  expect(saves).toEqual([])
  expect(editing.isUnsaved()).toBe(true)
  expect(toast.error).toHaveBeenCalledWith(
    '还有必填项没填：教育背景第 1 条缺少「学校」',
    expect.anything(),
  )
})

it('keeps what another window or a résumé has brought meanwhile, and what is being typed', async () => {
  const editing = editProfile(5, stored, () => {})
  const school = editing.form.education_background[0]!
  school['major'] = '软件工程'
  editing.form.education_background.push({ major: '还没写学校' })
  stored = record({
    basic_info: { name: '林一舟', email: 'lin@mail.example' },
    education_background: [{ school: '江州大学', city: '江州' }, { school: '江州一中' }],
  })
  await editing.refresh()
  expect(editing.form.basic_info[0]).toMatchObject({ name: '林一舟', email: 'lin@mail.example' })
  expect(editing.form.education_background[0]).toBe(school)
  expect(editing.form.education_background).toMatchObject([
    { school: '江州大学', major: '软件工程', city: '江州' },
    { school: '江州一中' },
    { major: '还没写学校' },
  ])
  expect(toast.warning).not.toHaveBeenCalled()

  editing.form.education_background.pop()
  await editing.save()
  expect(saves).toHaveLength(1)
  expect(saves[0]).toMatchObject({
    basic_info: { name: '林一舟' },
    education_background: [{ major: '软件工程', city: '江州' }, { school: '江州一中' }],
  })
})

it('makes one more save of what was changed during a save', async () => {
  const editing = editProfile(5, stored, () => {})
  editing.form.basic_info[0]!['name'] = '林二'
  const first = editing.save()
  editing.form.basic_info[0]!['email'] = 'lin@mail.example'
  await Promise.all([first, editing.save(), editing.save()])
  expect(saves.length).toBeLessThanOrEqual(2)
  expect(stored.basic_info).toMatchObject({ name: '林二', email: 'lin@mail.example' })
})

it('sends nothing when an entry loses its key field while the save begins', async () => {
  const editing = editProfile(5, stored, () => {})
  editing.form.basic_info[0]!['name'] = '林二'
  const saving = editing.save()
  editing.form.education_background[0]!['school'] = ''
  editing.form.education_background[0]!['major'] = '软件工程'
  editing.touch()
  await saving
  expect(saves).toEqual([])
  expect(editing.isUnsaved()).toBe(true)
  expect(editing.progress).toMatchObject({
    stage: 'error',
    error: '教育背景第 1 条缺少「学校」',
  })
})

it('tells why a save failed and saves with the next change', async () => {
  const editing = editProfile(5, stored, () => {})
  const answer = globalThis.fetch
  fakeNetwork(({ method }) =>
    method === 'GET' ? answered(stored) : refused(422, { message: '档案已锁定' }),
  )
  editing.form.basic_info[0]!['name'] = '林二'
  await editing.save()
  expect(editing.progress).toMatchObject({ stage: 'error', error: '档案已锁定' })
  expect(editing.isUnsaved()).toBe(true)
  globalThis.fetch = answer
  editing.change()
  await vi.advanceTimersByTimeAsync(1600)
  expect(stored.basic_info.name).toBe('林二')
})

it('goes on after a lost page with what was typed, on top of what was saved elsewhere since', async () => {
  useUserStore().userInfo = { uid: 7 } as UserInfo
  const lost = editProfile(5, stored, () => {})
  lost.form.basic_info[0]!['name'] = '林二'
  lost.touch()
  stored = record({ ...stored, basic_info: { name: '林一', email: 'lin@mail.example' } })

  const editing = editProfile(5, stored, () => {})
  expect(editing.form.basic_info[0]).toMatchObject({ name: '林二', email: 'lin@mail.example' })
  await vi.advanceTimersByTimeAsync(1600)
  expect(stored.basic_info).toMatchObject({ name: '林二', email: 'lin@mail.example' })

  stored = record({ basic_info: { name: '林三' } })
  expect(editProfile(5, stored, () => {}).form.basic_info[0]).toMatchObject({ name: '林三' })
})
