import { expect, test } from 'vitest'
import { findSubStatus, PositionStage, stageDefaultSubStatus } from './position-stage'

test('a sub-status leads to its stage and the reason it ended', () => {
  expect(findSubStatus('FIRST_REJECTED')).toEqual({
    value: 'FIRST_REJECTED',
    label: '一面未通过',
    stage: 'CLOSED',
    closedReason: 'INTERVIEW',
  })
})

test.each(['CLOSED', ''])('%j is no sub-status', (value) => {
  expect(() => findSubStatus(value)).toThrow('无效的详细求职状态')
})

test.each(PositionStage.options)('%s is the stage of its own default', (stage) => {
  expect(findSubStatus(stageDefaultSubStatus[stage]).stage).toBe(stage)
})
