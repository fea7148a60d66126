import { expect, it } from 'vitest'
import {
  mergeRecommendationAttributions,
  readRecommendationAttribution,
  recommendationAttributionQuery,
} from './recommendation-attribution'

const page = (from: number, count: number) =>
  Array.from({ length: count }, (_, n) => ({ id: from + n }))

it('numbers the jobs of a growing list', () => {
  const first = { jobs: page(1, 20), runId: 'a', order: 'recommended', appending: false } as const
  const list = mergeRecommendationAttributions(new Map(), first)
  const further = { ...first, jobs: page(20, 3), runId: 'b', appending: true }
  const grown = mergeRecommendationAttributions(list, further)
  expect(grown.get(20)).toMatchObject({ position: 19, runId: 'a' })
  expect(grown.get(22)).toMatchObject({ position: 21, runId: 'b' })
  expect(mergeRecommendationAttributions(grown, first).size).toBe(20)
})

const attribution = { runId: 'run', jobId: 3, position: 4, order: 'match' } as const
const query = recommendationAttributionQuery(attribution, 7)

it('travels through an address', () => {
  expect(readRecommendationAttribution(query, 3, 7)).toEqual(attribution)
  expect(readRecommendationAttribution(query, 3)).toEqual(attribution)
  expect(recommendationAttributionQuery(undefined, 7)).toEqual({})
})

it.each([
  ['another job', {}, 4, 7],
  ['another profile', {}, 3, 8],
  ['a long run', { recommendationRun: 'x'.repeat(41) }, 3, 7],
  ['a far place', { recommendationPosition: '100001' }, 3, 7],
  ['an unknown order', { recommendationOrder: 'best' }, 3, 7],
  ['a repeated key', { recommendationJob: ['3', '3'] }, 3, 7],
])('does not take an attribution with %s', (_, more, jobId, profileId) => {
  expect(readRecommendationAttribution({ ...query, ...more }, jobId, profileId)).toBeUndefined()
})
