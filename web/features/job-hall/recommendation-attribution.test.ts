import { expect, it } from 'vitest'
import { extractJobSourceFields } from './job-source-fields'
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

const marks = {
  campusSourceHost: 'campus.example',
  campusSourceNumber: '42',
  campusSourcePage: 'https://employer.example/campus',
  stateJobsHost: 'state.example',
}
const nothing = { employer: null, education: null, cities: [], orgPath: [] }

it('reads what two known sources say', () => {
  const rawFields = {
    source_page: marks.campusSourcePage,
    company_name: ' 青禾集团 ',
    degree: '本科',
    city: '杭州',
    recruiting_org_path: ['集团', '', 'x'.repeat(201), '研究院'],
  }
  const job = { url: 'https://campus.example/job?ctmid=42', rawFields }
  expect(extractJobSourceFields(job, marks)).toEqual({
    employer: '青禾集团',
    education: '本科',
    cities: ['杭州'],
    orgPath: ['集团', '研究院'],
  })
  const elsewhere = { ...rawFields, source_page: 'https://other.example' }
  expect(extractJobSourceFields({ ...job, rawFields: elsewhere }, marks)).toEqual(nothing)

  const district_list = [{ area_cn: '上海' }, { area_cn: '上海' }, {}, null]
  const state = { url: 'https://www.state.example/1', rawFields: { district_list } }
  expect(extractJobSourceFields(state, marks)).toEqual({ ...nothing, cities: ['上海'] })
})

it('knows no source until its marks are set', () => {
  const job = { url: 'about:blank?ctmid=', rawFields: { source_page: '', company_name: 'x' } }
  expect(extractJobSourceFields(job)).toEqual(nothing)
})
