import { z } from 'zod'
import { factIn, valueAt } from '@/platform/server/profiles/facts'
import { captionOf, writtenFor } from '@/platform/server/profiles/form-captions'
import { OTHER_FACTS, placesFor } from '@/platform/server/profiles/form-places'
import { readJson } from '@/web/model/read-json'

// A profile of an older form is as good as far as it goes.
const LooseProfile = z.record(z.string(), z.unknown())

/** The profile that a run brings along in its instructions. */
export function profileIn(system: string): object {
  const [, section = ''] = /^## 本轮档案.*\n\n([^]*?)(?=\n\n## |$(?![^]))/m.exec(system) ?? []
  return LooseProfile.safeParse(readJson(section)).data ?? {}
}

const factAbout = (name: string, profile: object, row: number): string =>
  placesFor(name)
    .map((place) => valueAt(profile, place, row))
    .find(Boolean) ?? (row === 0 ? factIn(profile, { place: OTHER_FACTS, name }) : '')

/**
 * What the profile says to a form's question; nothing when it does not say it, or only a part.
 * `row`: which of several schools or jobs the form asks for there.
 */
export function answerFor(name: string, profile: object, row = 0): string {
  const parts = captionOf(name).split(/[和与及]/)
  const facts = parts.length > 1 ? parts.map((part) => factAbout(part, profile, row)) : []
  const both = facts.every(Boolean) ? facts.join(' ') : ''
  return writtenFor(name, factAbout(name, profile, row) || both)
}

/** The name under which a profile keeps what else will do where a page refuses an answer. */
export const instead = (name: string, refused: string) => `${name}（不接受${refused}时）`

/** What else will do where a page refuses what the profile says. */
export const spareAnswerFor = (name: string, profile: object): string => {
  const known = answerFor(name, profile)
  return (
    known && writtenFor(name, factIn(profile, { place: OTHER_FACTS, name: instead(name, known) }))
  )
}

/** Asks about this one employer or opening: the answer is of no use to others. */
const OF_THIS_JOB =
  /我们|我司|我公司|贵|本(公司|单位|司|岗)|岗位|职位|部门|志愿|内推|推荐|渠道|来源|得知|为什么|原因|理由|优势|面试|笔试|测评|备注|其他/
/** Never a matter for a profile. */
const SECRET = /密码|验证码|短信码/

/** Where the profile is to keep an answer that other forms will ask for, too. */
export function keptAs(name: string): string | undefined {
  const caption = captionOf(name)
  const place = placesFor(name).find((one) => one.includes('.'))
  if (place || SECRET.test(caption) || OF_THIS_JOB.test(caption)) return place
  return OTHER_FACTS
}
