import { expect, test } from 'vitest'
import { jobHallFiltersSchema } from '@/web/model/jobs/job-hall-filters'
import { ApiClientUpdate, ApiKeyCreate } from './api-client'
import { OpenJobSearchQuery } from './open-job-api'
import { OpenRecommendationRequest } from './open-recommendation'

test('a search takes lists joined by commas, repeated or both', () => {
  expect(
    OpenJobSearchQuery.parse({
      experience: ' fresh , lt1,, ',
      graduation_years: ['2026,2027', '2028'],
      category_paths: '技术>后端,前端',
    }),
  ).toEqual({
    experience: ['fresh', 'lt1'],
    graduation_years: [2026, 2027, 2028],
    category_paths: ['技术>后端,前端'],
    page: 1,
    size: 20,
  })
})

test.each([
  { graduation_years: '1999' },
  { experience: Array.from({ length: 8 }, () => 'fresh') },
  { size: '101' },
  { page: '501' },
  { max_years: '' },
  { token: 'x' },
])('a search for %j fails', (query) => {
  expect(OpenJobSearchQuery.safeParse(query).success).toBe(false)
})

const range = { postedFrom: '2026-12-31', postedTo: '2026-12-30' }

test.each([
  [
    OpenJobSearchQuery,
    { posted_from: range.postedFrom, posted_to: range.postedTo },
    [['posted_to', '开始日期不能晚于结束日期']],
  ],
  [
    jobHallFiltersSchema,
    { filters: { ...range, postedWithin: '7d' } },
    [
      ['', '开始日期不能晚于结束日期'],
      ['', '快捷范围与日期不能同时使用'],
    ],
  ],
  [
    OpenRecommendationRequest,
    { preferences: { salary_min_k: 30, salary_max_k: 20 } },
    [['preferences.salary_max_k', '薪资下限不能高于上限']],
  ],
])('bounds keep their order (%#)', (schema, value, failures) => {
  const issues = schema.safeParse(value).error?.issues
  expect(issues?.map((issue) => [issue.path.join('.'), issue.message])).toEqual(failures)
})

test('what a request leaves out reads as its default', () => {
  expect(OpenRecommendationRequest.parse({})).toEqual({
    candidate: {},
    preferences: {
      positions: [],
      cities: [],
      recruit_types: [],
      company_tags: [],
      salary_min_k: null,
      salary_max_k: null,
      note: '',
    },
    exclude_job_ids: [],
    limit: 20,
    include_reasons: false,
  })
  expect(jobHallFiltersSchema.parse({ filters: { page: 2 } })).toEqual({
    filters: {},
    sort: 'auto',
  })
  expect(ApiKeyCreate.parse({ name: '合作方' }).scopes).toEqual([
    'jobs:read',
    'recommendations:write',
  ])
  expect(ApiClientUpdate.parse({ name: '合作方' })).toEqual({ name: '合作方' })
})
