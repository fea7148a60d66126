import { landingRuleRef, readLandingAssignment } from '@/web/core/site/landing-assignment'
import {
  type Attribution,
  getStoredAttribution,
  normalizePartnerChannel,
} from '@/web/core/tracking/attribution'
import { readSeoContinuation } from '@/web/core/tracking/seo-continuation'
import { readPublicSeoEntry, readSeoHallEntry } from '@/web/core/tracking/seo-entry'
import type { LoginRequest } from '@/web/model/accounts/login'

/** Statistics never keep anyone from signing in: a part that cannot be read is left out. */
function attempt<Value>(read: () => Value): Value | undefined {
  try {
    return read()
  } catch {
    return undefined
  }
}

function readDeviceId(): string | undefined {
  const id = localStorage.getItem('device_id') ?? ''
  return /^[\w-]{8,128}$/.test(id) ? id : undefined
}

function readJourney(): Attribution['tracker'] {
  const publicEntry = readPublicSeoEntry()
  const seoHallEntry = readSeoHallEntry()
  const seoJourney = readSeoContinuation()
  return {
    ...(publicEntry && { publicEntry }),
    ...('seoHallEntryExperimentId' in seoHallEntry && { seoHallEntry }),
    ...('seoJourneyId' in seoJourney && { seoJourney }),
  }
}

function readLanding(): Attribution['tracker'] {
  const landing = landingRuleRef(readLandingAssignment(localStorage.getItem('landing_assignment')))
  return landing ? { landing } : {}
}

const sourceOf = (utm: unknown): unknown =>
  typeof utm === 'object' && utm !== null && 'source' in utm ? utm.source : undefined

/** The visitor came by an invite link and then dropped the code: what led them here before counts. */
function withdrawInvitation({ channel, tracker }: Attribution): Attribution {
  const { utm, originalUtm, ...rest } = tracker
  if (sourceOf(utm) !== 'invite') return { channel, tracker }
  return {
    channel: normalizePartnerChannel(sourceOf(originalUtm)),
    tracker: originalUtm === undefined ? rest : { ...rest, utm: originalUtm },
  }
}

/** How a new account came about, for its registration. */
export function readLoginAttribution(
  inviteCode: string | undefined,
): Pick<LoginRequest, 'channel' | 'tracker' | 'anonymousDeviceId'> {
  const stored = attempt(getStoredAttribution)
  const found: Attribution = {
    channel: stored?.channel,
    tracker: { ...stored?.tracker, ...attempt(readJourney), ...attempt(readLanding) },
  }
  const { channel, tracker } = inviteCode?.trim() === '' ? withdrawInvitation(found) : found
  return {
    channel,
    tracker: Object.keys(tracker).length > 0 ? tracker : undefined,
    anonymousDeviceId: attempt(readDeviceId),
  }
}
