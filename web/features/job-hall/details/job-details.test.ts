import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { answered, fakeNetwork, refused } from '@/web/core/api/fake-network'
import { hallJob } from '@/web/features/job-hall/testing'
import type { HallJobDetail } from '@/web/model/jobs/hall-job'
import { flightPath, flightPose } from './flight-path'
import { describeJob } from './job-description'
import { listJobFacts } from './job-facts'
import { useJobDetail } from './use-job-detail'

const detailOf = (fields: Partial<HallJobDetail> = {}): HallJobDetail => ({
  ...hallJob(),
  rawFields: {},
  description: '',
  emailSubjectRule: null,
  applyNote: null,
  ...fields,
})

it.each([
  ['<p>A&amp;B</p><P class="x">C</P>', 'A&B\nC'],
  ['一<br/>二<BR >三< /li >四', '一\n二\n三\n四'],
  ['<script>alert(1)</script>&lt;b&gt;', 'alert(1)<b>'],
  ['a&nbsp;b　　　c', 'a b\nc'],
  ['a</p></p></p></p>b', 'a\n\nb'],
])('turns %s into plain text', (description, text) => {
  expect(describeJob(detailOf({ description }))).toBe(text)
})

it('looks for a description in the fields of the source', () => {
  const rawFields = { jd: '写'.repeat(11), detail: '短'.repeat(10), duties: ['不是文字'] }
  expect(describeJob(detailOf({ rawFields }))).toBe('写'.repeat(11))
  expect(describeJob(detailOf())).toBe('这个来源没有抓到岗位正文，请到原链接查看。')
})

it('lists the facts that a job states', () => {
  const now = Date.parse('2026-12-31T00:00:00Z')
  const factsOf = (job = hallJob()) =>
    Object.fromEntries(listJobFacts(job, null, now).map(({ label, value }) => [label, value]))
  expect(factsOf()).toMatchObject({ 毕业届别: '届别未注明', 专业要求: '专业未注明' })
  expect(factsOf(hallJob({ recruitType: 'social' }))).not.toHaveProperty('毕业届别')
  const job = hallJob({
    overseasStudents: false,
    salaryMin: 12_400,
    salaryMax: 20_000,
    postedAt: '2027-01-02T00:00:00Z',
    graduationYears: [2027],
    graduationRequirement: '9 月后毕业',
  })
  expect(factsOf(job)).toMatchObject({
    海外毕业生: '明确不接受',
    薪资: '12k - 20k',
    发布时间: null,
    毕业届别: '2027 届',
    毕业时间要求: '9 月后毕业',
  })
})

const asked: string[] = []
beforeEach(() => {
  asked.length = 0
  setActivePinia(createPinia())
})
const settle = () => new Promise((done) => setTimeout(done))

it('loads each job once, as long as it is among the last dozen', async () => {
  fakeNetwork(({ path }) => {
    asked.push(path)
    return answered(detailOf({ id: Number(path.split('/').pop()) }))
  })
  const id = ref(1)
  const { detail } = effectScope().run(() => useJobDetail(() => id.value))!
  for (const next of [1, 2, 1, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 1]) {
    id.value = next
    await nextTick()
    await settle()
    expect(detail.value?.id).toBe(next)
  }
  const ids = asked.map((path) => Number(path.split('/').pop()))
  expect(ids).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 1])
})

it('drops what is overtaken, and says why a job cannot be shown', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  let answerFirst: (response: Response) => void = () => {}
  fakeNetwork(({ path }) =>
    path.endsWith('/1')
      ? new Promise((done) => (answerFirst = done))
      : refused(404, { message: '岗位不存在或已下架' }),
  )
  const id = ref(1)
  const shown = effectScope().run(() => useJobDetail(() => id.value))!
  expect(shown.loading.value).toBe(true)
  await settle()
  id.value = 2
  await nextTick()
  answerFirst(answered(detailOf()))
  await settle()
  await settle()
  expect(shown.detail.value).toBeNull()
  expect(shown.loading.value).toBe(false)
  expect(shown.error.value).toBe('岗位不存在或已下架')
})

it('flies up and comes down on its target', () => {
  const path = flightPath({ x: 500, y: 800 }, { x: 100, y: 100 })
  expect(path).toBe('M 500 800 C 500 620, 240 28, 100 100')
  expect(flightPose(0)).toEqual({ distance: 0, opacity: 0, scale: 1 })
  expect(flightPose(1)).toMatchObject({ distance: 1, opacity: 0 })
})
