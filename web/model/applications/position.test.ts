import { expect, test } from 'vitest'
import { PositionForm, positionDraftFromJob, salaryRangeText } from './position'

const job = {
  id: 7,
  title: '前端开发',
  company: '岚舟',
  url: '',
  snippet: '',
  cities: ['北京', '上海', '深圳', '杭州'],
}

test.each([
  [8000, 15_000, '8k-15k'],
  [1500, undefined, '2k'],
  [null, 20_000, '20k'],
  [0, 15_000, '15k'],
  [0, 0, null],
])('a salary from %s to %s reads %s', (salaryMin, salaryMax, text) => {
  expect(salaryRangeText({ salaryMin, salaryMax })).toBe(text)
})

test('a draft keeps three cities and leaves out what the job does not say', () => {
  expect(positionDraftFromJob(job, 'job_hall')).toStrictEqual({
    title: '前端开发',
    companyName: '岚舟',
    city: '北京 / 上海 / 深圳',
    salary: null,
    source: 'job_hall',
    jobId: 7,
  })
  expect(positionDraftFromJob({ ...job, cities: [] }, 'manual').city).toBeNull()
})

test('the form wants a title and takes an empty link, but no text that is no link', () => {
  const form = { title: ' 前端 ', companyName: '岚舟', url: '' }
  expect(PositionForm.parse(form)).toEqual({ ...form, title: '前端' })
  expect(PositionForm.safeParse({ ...form, url: 'lanzhou' }).success).toBe(false)
  expect(PositionForm.safeParse({ ...form, title: '  ' }).error?.issues[0]).toMatchObject({
    path: ['title'],
    message: '职位名称不能为空',
  })
})
