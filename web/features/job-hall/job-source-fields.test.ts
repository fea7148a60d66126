import { expect, it } from 'vitest'
import { extractJobSourceFields } from './job-source-fields'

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
