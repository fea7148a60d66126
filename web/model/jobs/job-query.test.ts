import { expect, test } from 'vitest'
import { companyListQuerySchema, jobListQuerySchema } from './job-query'

const eightLevels = Array.from({ length: 8 }, () => 'fresh').join(',')

test.each([
  [{ experience: 'fresh, lt1', graduationYears: '2026,2027' }, undefined],
  [{ experience: eightLevels }, '筛选值无效'],
  [{ experience: '' }, '筛选值无效'],
  [{ graduationYears: '1999' }, '筛选值无效'],
  [{ graduationYears: '2101' }, '筛选值无效'],
  [{ industries: '通信, 金融' }, undefined],
  [{ industries: '占星' }, '筛选值无效'],
  [{ recruitType: 'campus,intern' }, undefined],
  [{ recruitType: 'campus, intern' }, '招聘类型无效'],
  [{ companyTags: 'soe,bank' }, '企业标签无效'],
  [{ education: '' }, '学历无效'],
  [{ applyType: 'website,email' }, undefined],
  [{ applyType: 'fax' }, '投递方式无效'],
  [{ city: '北京, 上海' }, undefined],
  [{ city: '北京,,上海' }, '最多选择 5 个城市'],
  [{ city: '1,2,3,4,5,6' }, '最多选择 5 个城市'],
  [{ postedFrom: '2026-12-31', postedTo: '2026-12-31' }, undefined],
  [{ postedFrom: '2026-12-31', postedTo: '2026-12-30' }, '开始日期不能晚于结束日期'],
  [{ postedFrom: '2026-12-31', postedWithin: '7d' }, '快捷范围和自定义日期不能同时使用'],
])('a search for %j fails with %s', (query, message) => {
  expect(jobListQuerySchema.safeParse(query).error?.issues[0]?.message).toBe(message)
})

test('a search reads numbers and lists from query text', () => {
  expect(
    jobListQuerySchema.parse({
      page: '2',
      maxYears: '0',
      positions: '前端, 后端',
      companies: '岚舟',
      categoryPaths: ['技术>测试', '产品'],
    }),
  ).toEqual({
    page: 2,
    size: 20,
    maxYears: 0,
    positions: ['前端', '后端'],
    companies: ['岚舟'],
    categoryPaths: ['技术>测试', '产品'],
  })
  expect(companyListQuerySchema.parse({})).toEqual({ page: 1, size: 30 })
})

test.each([
  [jobListQuerySchema, { size: '101' }],
  [jobListQuerySchema, { positions: '1,2,3,4,5,6' }],
  [jobListQuerySchema, { sourceId: 'any' }],
  [companyListQuerySchema, { size: '51' }],
])('limits hold (%#)', (schema, query) => {
  expect(schema.safeParse(query).success).toBe(false)
})
