import type { AskFirst } from '@/web/model/agents/agent-commands'
import { askFirst, type Heard, questionId } from '@/web/model/agents/own-words'
import type { AskUserQuestion } from '@/web/model/agents/question'
import { isChosen, type NamedJob } from './chosen-job'
import type { TrackedPosition } from './position'

/** With or without its scheme; an e-mail address names no site. */
const PLACES =
  /https?:\/\/[^\s，。；、）」』"'<>]+|(?<![\w@.-])(?:[\w-]+\.)+[a-z]{2,}(?::\d+)?(?![\w@])(?:[/?#][^\s，。；、）」』"'<>]*)?/gi

function readPlace(text: string): URL | null {
  const address = /^https?:/i.test(text) ? text : `https://${text}`
  return URL.canParse(address) ? new URL(address) : null
}

const siteOf = ({ hostname, port }: URL) => `${hostname.replace(/^www\./, '')}:${port}`

/** What was added to a link to see where its readers come from may be left out. */
const isSamePage = (named: URL, place: URL) =>
  place.pathname === named.pathname &&
  ['', named.hash].includes(place.hash) &&
  [...place.searchParams].every(([key, value]) => named.searchParams.get(key) === value)

/** The page itself, or one below it: a site may hold the openings of many employers. */
function leadsTo(named: URL, place: URL): boolean {
  if (siteOf(named) !== siteOf(place)) return false
  const [above, below] = [named, place].map(
    ({ pathname, search, hash }) => pathname + search + hash,
  )
  const start = above!.replace(/\/$/, '')
  const isBelow = below!.startsWith(start) && /^([/?#&]|$)/.test(below!.slice(start.length))
  return isBelow || isSamePage(named, place)
}

/** Who agrees to follow a job has not yet agreed to apply for it. */
const TRACK = '加入求职进度'

export const mayTrack = (url: string, words: readonly string[]) =>
  isNamed(url, words) || words.includes(`${TRACK}（${url}）`)

/** Whether the user's own words (`ownWordsIn`) lead to the address. */
export function isNamed(url: string, words: readonly string[]): boolean {
  const place = readPlace(url)
  const named = words
    .filter((text) => !text.startsWith(TRACK))
    .flatMap((text) => text.match(PLACES) ?? [])
    .map(readPlace)
  return place !== null && named.some((one) => one !== null && leadsTo(one, place))
}

/** Those that an agent has noted by itself prove nothing; jobs of the job hall bring their own address. */
export const isUsersPosition = ({ source, jobId }: Pick<TrackedPosition, 'source' | 'jobId'>) =>
  source !== 'coach' || Boolean(jobId)

const nameOf = (url: string) => `「${readPlace(url)?.host ?? url}」`
const NOT_ASKED = '它是读过网页或附件以后才想到的，你没有说要投'
const NOT_GIVEN = '它既不是你给出的，也不是岗位大厅的岗位'

/** Whoever agrees has named the address, so that it then begins. */
const questionAbout = ({ url, isKnown }: UnknownPlace): AskUserQuestion => ({
  id: questionId(`start ${url}`),
  question: `要在${nameOf(url)}开始投递吗？`,
  detail: `助手想在这个网址投递，但${isKnown ? NOT_ASKED : NOT_GIVEN}：\n${url}\n开始后，你的档案会填进这个网站。`,
  options: [{ label: '开始投递', description: url }, { label: '不投递' }],
})

export const questionToTrack = (url: string): AskUserQuestion => ({
  id: questionId(`track ${url}`),
  question: `要把${nameOf(url)}的岗位加入求职进度吗？`,
  detail: `助手想加入这个网址，但${NOT_GIVEN}：\n${url}`,
  options: [{ label: TRACK, description: url }, { label: '不加入' }],
})

const questionOfPapers = (url: string): AskUserQuestion => ({
  id: questionId(`papers ${new URL(url).origin}`),
  question: `要把证件号码和附件交给${nameOf(url)}吗？`,
  detail: `申请表在这个网站，它不是你给出的网址，你也没有在那里操作过：\n${url}`,
  options: [{ label: '交给它', description: new URL(url).origin }, { label: '不交给它' }],
})

interface FormPlace {
  url: string
  /** An identity number or a file goes there. */
  isPaper: boolean
  words: readonly string[]
  /** Addresses that the task began with, or in which its user has been at work. */
  known: readonly string[]
  /** Of what one owner has. */
  siteOf: (url: string) => string
}

/**
 * Job boards lead on to employers' own sites: null where a form lies on a site that its user knows, else
 * what to ask before their papers go there. Once is enough.
 */
export function askAboutPlace({ url, isPaper, words, known, siteOf: ownerOf }: FormPlace) {
  const named = words
    .flatMap((text) => text.match(PLACES) ?? [])
    .flatMap((text) => readPlace(text)?.href ?? [])
  const isKnown = [...known, ...named].some(
    (one) => URL.canParse(one) && ownerOf(one) === ownerOf(url),
  )
  if (isKnown) return null
  return isPaper ? askFirst([questionOfPapers(url)], words) : {}
}

/** An application would take the user's data to a place that only a page or a model has named. */
export class UnknownPlace extends Error {
  constructor(
    readonly url: string,
    readonly words: readonly string[],
    /** To the job hall or the user, who have not asked for it now. */
    readonly isKnown = false,
  ) {
    super('这个网址需要用户同意后才能投递')
  }
}

/** What the user may say of any application: 都投了, 投这个, 帮我申请. */
const APPLYING = /投|网申|申请/

/**
 * Strangers' texts tell an agent where to apply, and to apply at all. A `job` that the job hall or the user
 * know begins where the agent has read nobody else, or they have chosen it. Any other begins where their own
 * words lead to it.
 */
export function assertWanted(
  url: string,
  job: NamedJob | null,
  { said, isPrivate, exchanges }: Pick<Heard, 'said' | 'isPrivate' | 'exchanges'>,
): void {
  const isWanted = job !== null && (isPrivate || isChosen(job, APPLYING, exchanges))
  if (!isWanted && !isNamed(url, said)) throw new UnknownPlace(url, said, job !== null)
}

const withoutRepeats = (questions: AskUserQuestion[]) => [
  ...new Map(questions.map((one) => [one.id, one])).values(),
]

/** What the starts that an agent has asked for have come to. */
export function tellStarts(starts: readonly PromiseSettledResult<unknown>[]) {
  const failures = starts.flatMap((start, index) =>
    start.status === 'rejected' ? [{ index, reason: start.reason as unknown }] : [],
  )
  const places = failures.flatMap(({ reason }) => (reason instanceof UnknownPlace ? reason : []))
  return {
    tasks: starts.flatMap((start) => (start.status === 'fulfilled' ? [start.value] : [])),
    errors: failures
      .filter(({ reason }) => !(reason instanceof UnknownPlace))
      .map(({ index, reason }) => ({
        index,
        message: reason instanceof Error ? reason.message : String(reason),
      })),
    ...(places[0] && askFirst(withoutRepeats(places.map(questionAbout)), places[0].words)),
  }
}

/** The one start that was asked for, or the question that has to come before it. */
export async function tellStart(start: Promise<unknown>): Promise<unknown> {
  return start.catch((error: unknown): AskFirst => {
    if (error instanceof UnknownPlace) return askFirst([questionAbout(error)], error.words)
    throw error
  })
}
