import { expect, test } from 'vitest'
import type { z } from 'zod'
import { PartnerDateRange, PartnerInput, PartnerPatch, PartnerPausePeriod } from './partner'
import { PayoutApproval } from './partner-payout'
import { PartnerLoginRequest, PartnerMemberInput } from './partner-view'

const phone = '13800000000'
const partner = { loginPhone: phone, name: '校园社' }
const approval = { id: 1, expectedAmountCents: 0, decisions: [] }
const pathRule = '落地页要以 / 开头的站内路径，如 / 或 /qiuzhao'

test('a change of a partner touches only what it names', () => {
  expect(PartnerPatch.parse({ note: ' 已签约 ' })).toEqual({ note: '已签约' })
  expect(PartnerInput.parse(partner)).toMatchObject({ unitPriceCents: 1000, landingPath: '/' })
})

test.each<[string, z.ZodType, unknown, string?]>([
  ['a site path', PartnerInput, { ...partner, landingPath: ' /qiuzhao ' }],
  ['another host', PartnerInput, { ...partner, landingPath: '//evil.example' }, pathRule],
  ['another host in disguise', PartnerInput, { ...partner, landingPath: '/\\evil' }, pathRule],
  ['a relative path', PartnerInput, { ...partner, landingPath: 'qiuzhao' }, pathRule],
  ['a path with a fragment', PartnerInput, { ...partner, landingPath: '/a#b' }, pathRule],
  ['no dates', PartnerDateRange, {}],
  ['one day', PartnerDateRange, { startDate: '2026-03-01', endDate: '2026-03-01' }],
  ['365 days apart', PartnerDateRange, { startDate: '2026-01-01', endDate: '2027-01-01' }],
  [
    '366 days apart',
    PartnerDateRange,
    { startDate: '2026-01-01', endDate: '2027-01-02' },
    '日期范围需为 1 至 366 天',
  ],
  [
    'an end before the start',
    PartnerDateRange,
    { startDate: '2026-03-02', endDate: '2026-03-01' },
    '日期范围需为 1 至 366 天',
  ],
  ['half a range', PartnerDateRange, { startDate: '2026-03-01' }, '开始和结束日期需同时提供'],
  [
    'a pause without length',
    PartnerPausePeriod,
    [{ start: '2026-03-01T00:00:00Z', end: '2026-03-01T00:00:00.000Z' }],
    '停用结束时间必须晚于开始时间',
  ],
  ['a typed code', PartnerLoginRequest, { phone, code: ' 12 34 ' }],
  ['a short code', PartnerLoginRequest, { phone, code: '123x' }, '请输入 4 位数字验证码'],
  ['a member without name', PartnerMemberInput, { name: ' ', loginPhone: phone }, '请填写下级名称'],
  ['no adjustment', PayoutApproval, approval],
  [
    'an explained deduction',
    PayoutApproval,
    { ...approval, adjustmentCents: -500, adjustmentNote: '线下已付' },
  ],
  [
    'an unexplained one',
    PayoutApproval,
    { ...approval, adjustmentCents: 500, adjustmentNote: ' ' },
    '调整金额要写明原因',
  ],
])('%s', (_case, schema, value, message) => {
  const { error } = schema.safeParse(value)
  expect(error?.issues.map((issue) => issue.message)).toEqual(message && [message])
})
