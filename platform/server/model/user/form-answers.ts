import { z } from 'zod'
import { englishIn, scoreIn } from '@/platform/server/profiles/exam-scores'
import { factIn, likelyFact, valueAt } from '@/platform/server/profiles/facts'
import { captionOf } from '@/platform/server/profiles/form-captions'
import { OTHER_FACTS, placesFor } from '@/platform/server/profiles/form-places'
import { licenceIn } from '@/platform/server/profiles/held-certificates'
import { relativeSays } from '@/platform/server/profiles/relatives'
import { writtenFor } from '@/platform/server/profiles/written-answers'
import { taskTexts } from '@/web/model/agents/model-texts'
import { readJson } from '@/web/model/read-json'

// A profile of an older form is as good as far as it goes.
const LooseProfile = z.record(z.string(), z.unknown())

const PROFILE = new RegExp(`^## ${taskTexts.profile}.*\\n\\n([^]*?)(?=\\n\\n## |$(?![^]))`, 'm')

/** The profile that a run brings along in its instructions. */
export function profileIn(system: string): object {
  const [, section = ''] = PROFILE.exec(system) ?? []
  return LooseProfile.safeParse(readJson(section)).data ?? {}
}

/** A profile has one place for both, and no 绩点 is over 5. */
const isOtherScale = (name: string, said: string): boolean =>
  /绩点|gpa/i.test(name)
    ? Number.parseFloat(said) > 5
    : /平均|加权/.test(name) && Number.parseFloat(said) <= 5

const factAbout = (name: string, profile: object, row: number): string =>
  placesFor(name)
    // What is said of its user as a whole says nothing of a second school.
    .filter((place) => row === 0 || !place.startsWith('basic_info.'))
    .map((place) => valueAt(profile, place, row))
    .find((said) => said !== '' && !isOtherScale(captionOf(name), said)) ??
  (row === 0
    ? relativeSays(profile, name) ||
      scoreIn(profile, name) ||
      englishIn(profile, name) ||
      licenceIn(profile, name) ||
      factIn(profile, { place: OTHER_FACTS, name })
    : '')

/**
 * What the profile says to a form's question; nothing when it does not say it, or only a part.
 * `row`: which of several schools or jobs the form asks for there.
 */
export function answerFor(name: string, profile: object, row = 0): string {
  const [first = '', ...others] = captionOf(name).split(/[和与及]/)
  // The 电话 of "紧急联系人及电话" is theirs.
  const rest = others.map((part) => (placesFor(first + part).length > 0 ? first + part : part))
  const facts = rest.length > 0 ? [first, ...rest].map((part) => factAbout(part, profile, row)) : []
  const both = facts.every(Boolean) ? facts.join(' ') : ''
  return writtenFor(name, factAbout(name, profile, row) || both)
}

/** What the profile says of something that is mostly the same. */
export function likelyAnswerFor(name: string, profile: object): string {
  const [place = ''] = placesFor(name)
  return writtenFor(name, likelyFact(profile, { place, name }))
}

/** Of a text its first words are enough to tell it from others. */
const LONGEST_NAMED = 12
const shortOf = (text: string) =>
  text.length > LONGEST_NAMED * 2
    ? `${text.replaceAll(/\s+/g, ' ').slice(0, LONGEST_NAMED)}…`
    : text

/** The name under which a profile keeps what else will do where a page refuses an answer. */
export const instead = (name: string, refused: string) => `${name}（不接受${shortOf(refused)}时）`

/** There is one of each: where a page refuses it, it was a slip or not exact. */
const SINGLE = new Set<string>(['basic_info.ID_number', 'basic_info.date_of_birth'])

/** Where a profile says them for any form: what no form could read gives way there. */
const FOR_ANY =
  /^(basic_info\.(?!expected|position)|job_intentions\.expected_(?!city)|application_preferences\.|self_evaluation\.)/

/**
 * Where a profile keeps what is answered in place of something refused: beside it, for another list may offer
 * the first. What was written freely takes its place.
 */
export const keptInstead = (name: string, isFree = false): string =>
  placesFor(name).find((place) => SINGLE.has(place) || (isFree && FOR_ANY.test(place))) ??
  OTHER_FACTS

/** What else will do where a page refuses what the profile says. */
export const spareAnswerFor = (name: string, profile: object): string => {
  const refusedAnswer = answerFor(name, profile)
  return (
    refusedAnswer &&
    writtenFor(name, factIn(profile, { place: OTHER_FACTS, name: instead(name, refusedAnswer) }))
  )
}

/** Asks about this one opening: the answer is of no use to others. */
const OF_THIS_JOB = /岗位|职位|部门|内推/
/** Asks about this one employer, whose other openings ask for it, too. */
const OF_THIS_EMPLOYER =
  /我们|我司|我公司|贵|本(公司|单位|司)|志愿|推荐|渠道|来源|得知|为什么|原因|理由|优势|面试|笔试|测评|备注|其他/
/** Never a matter for a profile. */
const SECRET = /密码|验证码|短信码/

/** What an application is called after that has only its link. */
const HOST = /^[\w-]+(\.[\w-]+)+$/
const TITLE = new RegExp(`^${taskTexts.title}(.+?)(?: · |$)`, 'm')

export function employerIn(system: string): string {
  const [, name = ''] = TITLE.exec(system) ?? []
  return HOST.test(name) ? '' : name
}

const isForEmployer = (name: string) =>
  OF_THIS_EMPLOYER.test(captionOf(name)) && placesFor(name).length === 0

/** What a question calls its field, and a profile the answer: nobody else is to be told what is meant for one. */
export function subjectFor(name: string, system: string): string {
  const employer = employerIn(system)
  const isNamed = employer === '' || name.includes(employer)
  return isForEmployer(name) && !isNamed ? `${name}（${employer}专用）` : name
}

/** What the user has told this employer before. */
export const answerToEmployer = (name: string, system: string, profile: object): string =>
  isForEmployer(name)
    ? writtenFor(name, factIn(profile, { place: OTHER_FACTS, name: subjectFor(name, system) }))
    : ''

/** Where the profile is to keep an answer that other forms will ask for, too. */
export function keptAs(name: string, system = ''): string | undefined {
  const caption = captionOf(name)
  const place = placesFor(name).find((one) => one.includes('.'))
  if (place || SECRET.test(caption) || OF_THIS_JOB.test(caption)) return place
  return isForEmployer(name) && employerIn(system) === '' ? undefined : OTHER_FACTS
}
