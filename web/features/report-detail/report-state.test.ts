import { expect, it } from 'vitest'
import { InterviewReportDetail } from '@/web/model/interviews/report-requests'
import { describeShared, isReadable, refreshAdvice, shareLabel, stateBadge } from './report-state'

const NOW = Date.parse('2026-12-31T12:00:00Z')
const report = (fields: object) => InterviewReportDetail.parse({ reportId: 'a', uid: 7, ...fields })

it.each([
  [{}, '生成分享链接', '生成中...'],
  [{ publicUrl: 'x' }, '复制分享链接', '复制中...'],
  [{ publicUrl: 'x', shareExpiresAt: NOW + 1 }, '复制分享链接', '复制中...'],
  [{ publicUrl: 'x', shareExpiresAt: NOW }, '重新生成分享链接', '生成中...'],
])('offers to share %j as %s', (fields, label, busy) => {
  const shown = report(fields)
  expect([shareLabel(shown, false, NOW), shareLabel(shown, true, NOW)]).toEqual([label, busy])
})

it('advises a new report once its time is over, and only to who can read the old one', () => {
  const at = (refreshSuggestedAt: number, processingStatus = 'COMPLETED') =>
    refreshAdvice(report({ refreshSuggestedAt, processingStatus }), NOW)?.isDue
  expect([at(NOW), at(NOW - 1), at(NOW - 1, 'FAILED')]).toEqual([false, true, undefined])
})

it('shows what there is of a report that nobody says to be made', () => {
  const summary = {
    positionOverview: '做前端',
    matchAnalysis: '合适',
    careerProspects: '好',
    strengths: [],
    weaknesses: [],
    answerStrategy: '直说',
  }
  expect([isReadable(report({})), isReadable(report({ summary }))]).toEqual([false, true])
  expect(isReadable(report({ summary, processingStatus: 'PROCESSING' }))).toBe(false)
})

it('names the state of a report', () => {
  const waiting = { processingStage: 'waiting_personalization' }
  const label = (fields: object) => stateBadge(report(fields))?.label
  expect(label({ processingStatus: 'PROCESSING', ...waiting })).toBe('待补全个性化')
  expect(label({ processingStatus: 'COMPLETED', ...waiting })).toBe('已完成')
  expect(label({})).toBeUndefined()
})

it.each([
  [{ shareTier: 'basic' }, /以后补全的也不会出现/],
  [{}, /链接有效期间补全的也会被看到.*姓名/],
])('says of a link to a report without a personal part what it will show: %j', (fields, told) => {
  const waiting = { processingStatus: 'COMPLETED', processingStage: 'waiting_personalization' }
  expect(describeShared(report({ ...waiting, ...fields }))).toMatch(told)
})
