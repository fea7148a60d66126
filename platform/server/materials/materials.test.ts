import { beforeEach, expect, it, vi } from 'vitest'
import { makePdf } from '@/platform/server/samples/pdf'
import { testServer } from '@/platform/server/test-client'
import { materialCalls } from '@/web/model/calls/materials'
import { onboardingCalls } from '@/web/model/calls/onboarding'
import { profileContentCalls } from '@/web/model/calls/profile-content'
import { profileFileCalls } from '@/web/model/calls/profile-files'
import { profileCalls } from '@/web/model/calls/profiles'
import { taskCalls } from '@/web/model/calls/tasks'
import { uploadCalls } from '@/web/model/calls/uploads'

const NEWCOMER = '13700137000'
/** A page that says less is taken for a picture, which takes seconds to read. */
const COURSES = '主修课程：数据结构、操作系统、计算机网络、数据库原理、编译原理、离散数学、软件测试'
const lines = (...more: string[]) =>
  makePdf(['姓名：周宁', '教育背景', '江州大学 软件工程 本科 2023.09-2027.06', COURSES, ...more])

let server: ReturnType<typeof testServer>
let token: string
let profileId: number
beforeEach(async () => {
  server = testServer()
  token = await server.signIn(NEWCOMER)
  profileId = (await profiles().create({ body: { name: '校招' } })).id!
})
const profiles = () => server.apiOf(profileCalls, token)
const contents = () => server.apiOf(profileContentCalls, token)
const materials = () => server.apiOf(materialCalls, token)
const uploads = () => server.apiOf(uploadCalls, token)
const uses = () => server.apiOf(profileFileCalls, token)

async function uploadResume(...more: string[]) {
  const file = new File([lines(...more)], 'cv.pdf')
  const { id } = await uploads().upload({ form: { file, type: 'resume', profileId } })
  server.clock.advance(0)
  const isParsed = async () => {
    const found = (await materials().list()).find((one) => one.id === id)
    expect(found?.parseStatus).toBe('PARSED')
  }
  await vi.waitFor(isParsed)
  return id
}
const content = async () => (await contents().content({ id: profileId }))!

it('fills an empty profile at once, and one with content only by choice', async () => {
  await uploadResume('兴趣爱好', '篮球')
  expect(await content()).toMatchObject({
    basic_info: { name: '周宁' },
    skills: { hobbies: ['篮球'] },
  })
  const newer = await uploadResume('兴趣爱好', '篮球、阅读', '自我评价', '踏实')
  expect((await content()).skills?.hobbies).toEqual(['篮球'])

  const choose = (...changes: string[]) =>
    uses().importResume({ id: profileId, body: { materialId: newer, changes } })
  await choose('skills.hobbies')
  expect(await content()).toMatchObject({ skills: { hobbies: ['篮球', '阅读'] } })
  expect((await content()).self_evaluation?.content).toBeUndefined()
  // By now nothing is left to change there.
  await expect(choose('skills.hobbies')).rejects.toThrow('档案内容刚刚有变化')
})

it('makes a newcomer’s profile of the résumé that was read before it', async () => {
  const materialId = await uploadResume()
  const body = {
    materialId,
    preferences: { positions: ['前端开发'], recruitTypes: ['campus' as const] },
  }
  await server.apiOf(onboardingCalls, token).createProfile({ body })
  const made = (await profiles().list()).find(({ name }) => name.startsWith('前端开发'))
  expect(made).toMatchObject({ hasData: true, activeResumeId: materialId })
})

it('keeps what its user has said about applying when it fills a profile', async () => {
  const preferences = { referral_status: '否' as const }
  const body = { basic_info: { name: '', phone_number: '' }, application_preferences: preferences }
  await contents().save({ id: profileId, body })
  await uploadResume()
  expect(await content()).toMatchObject({
    basic_info: { name: '周宁' },
    application_preferences: preferences,
  })
})

it('files an attachment differently in each profile', async () => {
  const other = (await profiles().create({ body: { name: '实习' } })).id!
  const file = new File(['x'], '作品.zip')
  const { id } = await uploads().upload({ form: { file, type: 'other', profileId } })
  const category = { category: '作品集' }
  const file1 = { id: profileId, materialId: id, body: category }
  expect(await uses().addCategory({ id: profileId, body: { name: ' 作品集 ' } })).toContain(
    '作品集',
  )
  await uses().setCategory(file1)
  await expect(uses().setCategory({ ...file1, id: other })).rejects.toThrow('未关联')

  await materials().link({ id, body: { profileIds: [profileId, other] } })
  const categoryIn = async (one: number) =>
    (await materials().list({ query: { profileId: one } }))[0]?.category
  expect([await categoryIn(profileId), await categoryIn(other)]).toEqual(['作品集', null])
  expect(await uses().categories({ id: other })).not.toContain('作品集')
})

it('keeps a good résumé as the one that applications attach when a damaged one follows', async () => {
  const good = await uploadResume()
  const file = new File(['%PDF-1.4 nothing'], 'broken.pdf')
  const { id } = await uploads().upload({ form: { file, type: 'resume', profileId } })
  const active = async () => (await profiles().list())[0]?.activeResumeId
  expect(await active()).toBe(good)
  server.clock.advance(0)
  await vi.waitFor(async () => expect((await materials().list())[0]?.parseStatus).toBe('FAILED'))
  expect([await active(), (await materials().list())[0]?.id]).toEqual([good, id])
})

it.each([
  ['empty', 'resume', 0, '文件是空的'],
  ['too large', 'resume', 10 * 1_048_576 + 1, '不能超过 10MB'],
  ['too large', 'other', 20 * 1_048_576 + 1, '不能超过 20MB'],
] as const)('refuses an %s upload (%s)', async (_, type, size, reason) => {
  const file = new File([new Uint8Array(size)], 'cv.pdf')
  await expect(uploads().upload({ form: { file, type, profileId } })).rejects.toThrow(reason)
  expect(await materials().list()).toEqual([])
})

it('takes a deleted profile’s files and applications along, and leaves those of others', async () => {
  const own = await uploadResume()
  const shared = await uploadResume()
  const other = (await profiles().create({ body: { name: '实习' } })).id!
  await materials().link({ id: shared, body: { profileIds: [profileId, other] } })
  const address = (await materials().list()).find(({ id }) => id === own)!.path
  const tasks = server.apiOf(taskCalls, token)
  const url = 'https://campus.chizhu-semi.example/jobs/1'
  const { id: task } = await tasks.create({ body: { url, profileId } })
  await tasks.create({
    body: { url: 'https://campus.weilan-med.example/jobs/1', profileId: other },
  })

  await profiles().remove({ id: profileId })
  expect((await materials().list()).map(({ id, profiles: [one] }) => [id, one?.id])).toEqual([
    [shared, other],
  ])
  expect((await server.app.request(new URL(address).pathname)).status).toBe(404)
  expect((await tasks.list({ query: {} })).items.map(({ profileId: id }) => id)).toEqual([other])
  await expect(tasks.messages({ id: task })).rejects.toThrow()
})

it('attaches the old résumé until its user chooses, or it is gone', async () => {
  const first = await uploadResume()
  const second = await uploadResume()
  const active = async () => (await profiles().list()).find(({ id }) => id === profileId)
  expect(await active()).toMatchObject({ activeResumeId: first, activeResumePinned: true })
  await profiles().chooseResume({ id: profileId, body: { materialId: null } })
  expect(await active()).toMatchObject({ activeResumeId: second, activeResumePinned: false })
  const third = await uploadResume()
  expect(await active()).toMatchObject({ activeResumeId: third, activeResumePinned: false })
  await materials().remove({ id: third })
  await profiles().chooseResume({ id: profileId, body: { materialId: first } })
  await materials().remove({ id: first })
  expect(await active()).toMatchObject({ activeResumeId: second, activeResumePinned: false })
  await materials().link({ id: second, body: { profileIds: [] } })
  const choice = profiles().chooseResume({ id: profileId, body: { materialId: second } })
  await expect(choice).rejects.toThrow('未关联当前档案')
})
