import { readingsOf } from './packed-text'
import type { GuardedPage } from './page-types'
import { seemsMadeOf, standsIn } from './seen-addresses'
import { siteOf } from './site-of'
import { SubmissionGuard } from './submission-guard'

const UNKNOWN =
  '它不是网页上的链接，也不是岗位资料或用户给出的完整网址，也不在本任务正在使用的网站上。请在网页上点击过去；没有链接时，请先询问用户'
const TAKES_ALONG = '这个网址带有用户填写的资料，不能打开'
const CONTACTS = /\d{11,18}[Xx]?|[\w.+-]+@[\w.-]+\.\w+/g

const SHOWN_LENGTH = 200
const refused = (url: string, reason: string) => `没有打开 ${url.slice(0, SHOWN_LENGTH)}：${reason}`

/** Somebody may have led the agent to tell them who its user is: the user is to know. */
export class TakesAlong extends Error {
  constructor(readonly url: string) {
    super(refused(url, TAKES_ALONG))
  }
}

/** What leads an agent somewhere. */
export interface KnownPlaces {
  /** Those that its task has open. */
  pages: readonly GuardedPage[]
  /** Where the task is at work, or was before. */
  addresses: readonly string[]
  /** The user's own words, and addresses that the server has given. */
  said: readonly string[]
  /** What the agent knows of its user before it has typed any of it. */
  profile: string
}

/** Whether a text tells how to reach a person, or who they are, in whatever way it is packed. */
export function tellsContact(text: string, profile: string): boolean {
  const read = readingsOf(text)
  return (profile.match(CONTACTS) ?? []).some((contact) => read.includes(contact))
}

/**
 * Pages are full of texts, and one may tell an agent to go elsewhere with what it knows of its user. It
 * opens an address as it has read it. One that it has made itself, as for a search, lies on a site that
 * its task is on already, and takes nothing along that the agent can't have read in an address.
 */
export async function assertKnownPlace(url: string, known: KnownPlaces): Promise<void> {
  // The way back takes nothing along that hasn't been there, whatever its numbers look like.
  if (known.addresses.some((one) => URL.canParse(one) && new URL(one).href === url)) return
  const guards = known.pages.map((page) => SubmissionGuard.of(page))
  if (tellsContact(url, known.profile) || guards.some((guard) => guard.carries(url))) {
    throw new TakesAlong(url)
  }
  const places = [...known.addresses, ...known.pages.map((page) => page.url)]
  const links = await Promise.all(guards.map((guard) => guard.links()))
  const seen = [...places, ...known.said, ...links.flat()]
  // A page may show again what the agent has typed into it.
  const isOwn = guards.some((guard) => guard.hasTyped(url))
  if (!isOwn && seen.some((text) => standsIn(text, url))) return
  const isHere = places.some((place) => URL.canParse(place) && siteOf(place) === siteOf(url))
  if (!isHere) throw new Error(refused(url, UNKNOWN))
  if (seemsMadeOf(url, seen)) throw new TakesAlong(url)
}
