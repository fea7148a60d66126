import { expect, it } from 'vitest'
import { TaskReviewReport } from './review-report'

const finding = {
  kind: 'negative',
  title: '停在登录',
  explanation: '官网要求扫码登录',
  suggestion: '',
  confidence: 'high',
  evidenceIds: ['e1'],
}
const report = {
  summary: '没有填写',
  findings: [finding],
  evidence: [{ id: 'e1', timestamp: 1000, kind: 'page', text: '扫码登录' }],
  limitations: [],
  generatedAt: '2026-12-31T08:00:00Z',
}
const light = {
  stage: 'login',
  blocker: 'qr_login',
  confidence: 'high',
  needsReview: false,
  fill: { progress: 'none', basis: 'execution', explanation: '没有填写操作', evidenceIds: ['e1'] },
  sourceFingerprint: 'f',
  activity: { since: null, state: 'unknown', actions: 0, errors: 0, replies: 0 },
  coverage: {
    totalMessages: 1,
    selectedMessages: 1,
    totalChunks: 0,
    readChunks: 0,
    failedChunks: 0,
    firstTimestamp: null,
    lastTimestamp: null,
  },
  usage: null,
  inputCharacters: 10,
  elapsedMs: 1.5,
}
const withEvidence = (count: number) => ({
  ...report,
  findings: [{ ...finding, evidenceIds: Array.from({ length: count }, () => 'e1') }],
})

it.each([
  ['a report', report, true],
  ['one with a short verdict', { ...report, light }, true],
  ['eight pieces of evidence', withEvidence(8), true],
  ['a field that nobody knows', { ...report, score: 5 }, false],
  ['a verdict that breaks its rules', { ...report, light: { ...light, elapsedMs: -1 } }, false],
  ['a finding without evidence', withEvidence(0), false],
  ['nine pieces of evidence', withEvidence(9), false],
])('takes or refuses %s', (_, given, isFine) => {
  expect(TaskReviewReport.safeParse(given).success).toBe(isFine)
})
