import type { CompanyTag } from '@/web/model/jobs/job-vocabulary'

const words: [CompanyTag, RegExp][] = [
  ['soe', /国企|央企|国有|国营|体制内|事业单位|稳定|铁饭碗|编制/],
  ['foreign', /外企|外资|合资/],
  ['internet', /大厂|互联网/],
  ['listed', /上市公司/],
  ['unicorn', /独角兽/],
  ['ai_startup', /创业公司|初创/],
]

/** The employers that somebody would rather work for, as far as their wishes say so. */
export function employersIn(wishes: string): CompanyTag[] {
  const wanted = wishes.replace(/(不想|不要|不去|不进|不考虑|除了|拒绝)[^，,。；;]*/g, '')
  return words.flatMap(([tag, said]) => (said.test(wanted) ? [tag] : []))
}
