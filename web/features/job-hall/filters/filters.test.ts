import { expect, it } from 'vitest'
import { noJobFilters, readJobFiltersFromQuery } from '@/web/features/job-hall/job-hall-query'
import { JobPreferences } from '@/web/model/jobs/job-preferences'
import { advancedChange, filterChips } from './filter-chips'
import {
  filtersFromPreferences,
  filtersFromSavedFilters,
  filtersMatchPreferences,
  savedFiltersRecord,
  withSoundDays,
} from './filter-records'
import { daysOfChoice, postingChoice, rangeError } from './posting-days'

const FROM = '2026-09-02'
const filtersWith = (known: Partial<ReturnType<typeof noJobFilters>>) => ({
  ...noJobFilters(),
  ...known,
})
const chipsOf = (known: Parameters<typeof filtersWith>[0]) =>
  filterChips(filtersWith(known), FROM).map(({ text }) => text)

it('names everything that an address filters by', () => {
  const query = { type: 'social,campus,social,x', graduationYears: '2026,1999,2101,2100' }
  const filters = readJobFiltersFromQuery({ ...query, apply: 'qr', source: 'foo' }, FROM)
  expect(filterChips(filters, FROM).map(({ text }) => text)).toEqual([
    '发布时间：近 120 天发布',
    '毕业届别：2026 届',
    '毕业届别：2100 届',
    '招聘类型：社招',
    '招聘类型：校招',
  ])
})

it.each([
  [{ postedWithin: 'today' }, '发布时间：今天发布'],
  [{ postedFrom: '2026-10-01' }, '发布时间：2026-10-01 至 不限'],
  [{ postedFrom: FROM, postedTo: '2026-10-01' }, `发布时间：${FROM} 至 2026-10-01`],
  [{ updatedWithin: 'today' }, '岗位更新：今日更新'],
  [{ updatedWithin: '3d' }, '岗位更新：近 3 天更新'],
  [{ overseasStudents: 'false' }, '海外毕业生：明确不接受'],
  [{ education: 'none' }, '学历要求：无学历限制'],
  [{ city: 'Hong Kong' }, '城市：中国香港'],
])('%j shows as %s', (known, text) => {
  expect(chipsOf(known)).toEqual([text])
})

it('takes back just what a removed chip stood for', () => {
  const filters = filtersWith({
    city: 'Hong Kong,杭州',
    category: '技术',
    subcategory: '后端开发',
    companies: ['青禾', '云杉'],
    postedFrom: FROM,
  })
  const without = (text: string) =>
    filterChips(filters, FROM)
      .find((chip) => chip.text === text)!
      .without(filters)
  expect(without('城市：中国香港').city).toBe('杭州')
  expect(without('职类：技术')).toMatchObject({ category: '', subcategory: '' })
  expect(without('公司：青禾').companies).toEqual(['云杉'])
  expect(without('发布时间：近 120 天发布').postedFrom).toBe('')
})

it('reports changes of the advanced filters only', () => {
  const before = filtersWith({ experience: 'fresh,lt1', city: '杭州' })
  expect(advancedChange(before, { ...before, city: '' })).toBeNull()
  expect(advancedChange(before, { ...before, experience: 'fresh' })).toMatchObject({
    changedFields: ['experience'],
    selectedCounts: { experience: 1, majors: 0 },
  })
})

it('keeps filters so that they come back the same', () => {
  const filters = filtersWith({ q: 'java', positions: '产品经理,运营', companies: ['青禾'] })
  const record = savedFiltersRecord(filters, 'recent')
  expect(record).toEqual({
    filters: { q: 'java', positions: ['产品经理', '运营'], companies: ['青禾'] },
    sort: 'recent',
  })
  expect(filtersFromSavedFilters(record!)).toEqual(filters)
})

it.each([
  [
    { postedWithin: '7d', postedFrom: FROM },
    { postedWithin: '7d', postedFrom: '' },
  ],
  [
    { postedFrom: '2026-10-02', postedTo: '2026-10-01' },
    { postedFrom: '', postedTo: '' },
  ],
  [
    { postedFrom: FROM, postedTo: '2026-10-01' },
    { postedFrom: FROM, postedTo: '2026-10-01' },
  ],
])('of the days %j stays %j', (days, sound) => {
  const filters = filtersWith(days)
  const isSound = savedFiltersRecord(filters, 'auto') !== null
  expect(withSoundDays(filters)).toMatchObject(sound)
  expect(withSoundDays(filters) === filters).toBe(isSound)
})

it('knows whether the hall shows what the preferences ask for', () => {
  const preferences = JobPreferences.parse({ positions: ['运营', '产品经理'], cities: ['杭州'] })
  const wished = filtersFromPreferences(preferences, FROM)
  expect(
    filtersMatchPreferences({ ...wished, positions: '产品经理,运营' }, preferences, FROM),
  ).toBe(true)
  expect(filtersMatchPreferences({ ...wished, q: 'java' }, preferences, FROM)).toBe(false)
  expect(filtersMatchPreferences({ ...wished, companies: ['青禾'] }, preferences, FROM)).toBe(false)
  const nothing = filtersFromPreferences(null, FROM)
  expect(filtersMatchPreferences(nothing, JobPreferences.parse({}), FROM)).toBe(false)
})

it('offers the days of posting as one choice', () => {
  const choices = ['usual', 'today', '30d', '']
  expect(choices.map((choice) => postingChoice(daysOfChoice(choice, FROM), FROM))).toEqual(choices)
  expect(rangeError('', '')).toBe('请选择开始或结束日期')
  expect(rangeError('2026-10-02', '2026-10-01')).toBe('开始日期不能晚于结束日期')
  expect(rangeError('2026-10-02', '')).toBe('')
})
