import { parseUrl } from '@/web/core/parse-url'
import { settings } from '@/web/core/settings'
import type { HallJobDetail } from '@/web/model/jobs/hall-job'

/** What the page of the source says, beside the fields that the server has made of it. */
export interface JobSourceFields {
  employer: string | null
  education: string | null
  cities: string[]
  /** The recruiting organisation, from the top down. */
  orgPath: string[]
}

type RawFields = HallJobDetail['rawFields']
type Marks = Pick<
  typeof settings,
  'campusSourceHost' | 'campusSourceNumber' | 'campusSourcePage' | 'stateJobsHost'
>

const nothing: JobSourceFields = { employer: null, education: null, cities: [], orgPath: [] }

function clean(value: unknown): string | null {
  const text = typeof value === 'string' ? value.trim() : ''
  return text.length > 0 && text.length <= 200 ? text : null
}

const cleanList = (values: unknown): string[] =>
  Array.isArray(values) ? values.map(clean).filter((text) => text !== null) : []

const areaOf = (district: unknown): unknown =>
  typeof district === 'object' && district !== null && 'area_cn' in district && district.area_cn

/** Two sources pass their own fields through unchanged. Their marks are settings: unset, none is known. */
export function extractJobSourceFields(
  { url, rawFields }: { url: string; rawFields?: RawFields | null },
  marks: Marks = settings,
): JobSourceFields {
  const address = parseUrl(url)
  if (!address || !rawFields) return nothing
  const isCampusSource =
    marks.campusSourceHost !== '' &&
    address.hostname === marks.campusSourceHost &&
    address.searchParams.get('ctmid') === marks.campusSourceNumber &&
    rawFields['source_page'] === marks.campusSourcePage
  if (isCampusSource) {
    return {
      employer: clean(rawFields['company_name']),
      education: clean(rawFields['degree']),
      cities: cleanList([rawFields['city']]),
      orgPath: cleanList(rawFields['recruiting_org_path']).slice(0, 10),
    }
  }
  const host = address.hostname.replace(/^www\./, '')
  if (marks.stateJobsHost === '' || host !== marks.stateJobsHost.replace(/^www\./, '')) {
    return nothing
  }
  const districts = rawFields['district_list']
  const cities = cleanList(Array.isArray(districts) ? districts.map(areaOf) : [])
  return {
    employer: clean(rawFields['company_name']),
    education: clean(rawFields['education_cn']),
    cities: [...new Set(cities)].slice(0, 5),
    orgPath: [],
  }
}
