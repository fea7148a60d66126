import { expect, it } from 'vitest'
import {
  hasJobFilterQuery,
  jobFilterQueryKey,
  jobLinkQueries,
  readJobFiltersFromQuery,
  writeJobFiltersToQuery,
} from './job-hall-query'
import { jobHallReturnPath, rememberJobHallPath } from './job-hall-return'
import { hallJob } from './testing'

const FROM = '2026-09-02'
const read = (query: Record<string, string | string[]>) => readJobFiltersFromQuery(query, FROM)

it.each([
  ['type', 'social,campus,social,x', 'recruitType', 'social,campus'],
  ['city', '北京, 上海,,上海', 'city', '北京,上海'],
  ['positions', `${'长'.repeat(31)},a,b,c,d,e,f`, 'positions', 'a,b,c,d,e'],
  ['graduationYears', '2026,1999,2101,2100', 'graduationYears', '2026,2100'],
  ['industries', '金融,没有的行业', 'industries', '金融'],
  ['apply', 'qr', 'applyType', ''],
  ['apply', 'email', 'applyType', 'email'],
  ['source', 'foo', 'sourceId', ''],
  ['postedTo', '2026-02-30', 'postedTo', ''],
  ['category', 'x'.repeat(40), 'category', 'x'.repeat(32)],
] as const)('reads %s=%s', (key, text, field, value) => {
  expect(read({ [key]: text })[field]).toBe(value)
})

it('takes a repeated key only for companies', () => {
  const names = Array.from({ length: 25 }, (_, n) => `公司${n}`)
  const filters = read({ type: ['campus', 'social'], company: [...names, ' 公司1 '] })
  expect(filters).toMatchObject({ recruitType: '', companies: names.slice(0, 20) })
})

it.each([
  [{}, FROM],
  [{ postedTo: '2026-02-30' }, FROM],
  [{ postedTo: '2026-02-28' }, ''],
  [{ postedWithin: '7d' }, ''],
  [{ postedFrom: '' }, ''],
])('begins the days of posting for %o with "%s"', (query, postedFrom) => {
  expect(read(query).postedFrom).toBe(postedFrom)
})

it('writes an address that reads back the same', () => {
  const filters = { ...read({ type: 'campus', company: '青禾', apply: 'email' }), postedFrom: '' }
  const written = writeJobFiltersToQuery(
    { from: 'seo', sort: 'recent', job: '3', q: 'old' },
    filters,
  )
  expect(written).toEqual({
    seoEntry: '1',
    sort: 'recent',
    profile: 'off',
    filters: 'custom',
    type: 'campus',
    apply: 'email',
    postedFrom: '',
    company: ['青禾'],
  })
  expect(readJobFiltersFromQuery(written as never, FROM)).toEqual(filters)
})

it('tells addresses apart by what they say', () => {
  expect(jobFilterQueryKey({ a: '1', b: ['2'] })).toBe(jobFilterQueryKey({ b: '2', a: ['1'] }))
  expect(jobFilterQueryKey({ a: '1' })).not.toBe(jobFilterQueryKey({ a: ['1', '1'] }))
  expect(hasJobFilterQuery({ type: '' })).toBe(true)
  expect(hasJobFilterQuery({ viewJob: '3' })).toBe(false)
})

it('links a job with others of its kind, else with a search for its title', () => {
  const job = hallJob({ brand: '青禾', subcategory: '前端开发', recruitType: 'campus' })
  expect(jobLinkQueries(job)).toEqual({
    company: { tab: 'all', company: '青禾' },
    direction: { tab: 'all', subcategory: '前端开发', type: 'campus' },
  })
  const vague = hallJob({ subcategory: null, title: '管培生' })
  expect(jobLinkQueries(vague).direction).toEqual({ tab: 'all', q: '管培生' })
})

it('leads back to the list of the same user only', () => {
  rememberJobHallPath(7, '/dashboard/jobs?type=campus')
  rememberJobHallPath(7, '/dashboard/jobs/3')
  rememberJobHallPath(7, '/dashboard/jobsearch')
  expect(jobHallReturnPath(7)).toBe('/dashboard/jobs?type=campus')
  expect(jobHallReturnPath(8)).toBe('/dashboard/jobs')
  expect(jobHallReturnPath(undefined)).toBe('/dashboard/jobs')
})
