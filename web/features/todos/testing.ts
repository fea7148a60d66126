/** Builders for tests: a case names only what it is about. */
const sentAt = '2026-12-31T08:00:00.000Z'

export const attention = (fields: object = {}) => ({
  id: 'a2f8a1e0-0000-4000-8000-000000000000',
  kind: 'action' as const,
  action: '补充信息',
  createdAt: sentAt,
  ...fields,
})

export const confirmation = (fields: object = {}) => ({
  id: 'c2f8a1e0-0000-4000-8000-000000000000',
  summary: '姓名：张三',
  status: 'pending' as const,
  ...fields,
})
