import type { HallJob } from '@/web/model/jobs/hall-job'
import { provinceOfCity } from './employers'

type Filters = Partial<Record<'city' | 'recruitType' | 'education', string>>

/** What people call the kinds of hiring and the degrees when they type them. */
const spoken: Readonly<Record<string, Filters>> = {
  校招: { recruitType: 'campus' },
  校园招聘: { recruitType: 'campus' },
  秋招: { recruitType: 'campus' },
  春招: { recruitType: 'campus' },
  应届生: { recruitType: 'campus' },
  实习: { recruitType: 'intern' },
  实习生: { recruitType: 'intern' },
  社招: { recruitType: 'social' },
  社会招聘: { recruitType: 'social' },
  高中: { education: 'high_school' },
  中专: { education: 'high_school' },
  大专: { education: 'college' },
  专科: { education: 'college' },
  本科: { education: 'bachelor' },
  硕士: { education: 'master' },
  研究生: { education: 'master' },
  博士: { education: 'phd' },
}
const LONGEST = Math.max(...Object.keys(spoken).map(({ length }) => length))

/** A word of a search: "杭州前端实习" filters by town and kind of hiring, and leaves "前端". */
export interface SoughtWord {
  text: string
  filters: Filters
  rest: string
}

const both = (a = '', b = '') => [a, b].filter(Boolean).join()
export const joinFilters = (all: readonly Filters[]): Filters =>
  all.reduce(
    (sum, { city, recruitType, education }) => ({
      city: both(sum.city, city),
      recruitType: both(sum.recruitType, recruitType),
      education: both(sum.education, education),
    }),
    {},
  )

/** Towns are those where there are jobs, and their provinces. */
export function readSearch(text: string, jobs: readonly HallJob[]): SoughtWord[] {
  const towns = new Set(jobs.flatMap(({ cities }) => cities))
  function filtersOf(name: string): Filters | undefined {
    const place = name.replace(/[市省]$/, '')
    const around = [...towns].filter((town) => town === place || provinceOfCity[town] === place)
    return around.length > 0 ? { city: around.join() } : spoken[name]
  }
  function read(word: SoughtWord): SoughtWord {
    const { rest } = word
    for (let length = Math.min(LONGEST, rest.length); length > 1; length--) {
      for (const name of [rest.slice(0, length), rest.slice(-length)]) {
        const found = filtersOf(name)
        if (!found) continue
        const filters = joinFilters([word.filters, found])
        return read({ ...word, filters, rest: rest.replace(name, '') })
      }
    }
    return word
  }
  const words = text.toLowerCase().split(/\s+/).filter(Boolean)
  return words.map((word) => read({ text: word, filters: {}, rest: word }))
}
