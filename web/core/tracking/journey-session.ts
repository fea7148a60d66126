import { z } from 'zod'
import { readStored, writeStored } from './storage'

const KEY = 'journey_session'
const PAUSE = 30 * 60 * 1000

const JourneySession = z.object({ id: z.string(), lastAt: z.number() })

const versions = {
  trackingVersion: 'journey-20261110-v3',
  landingVersion: 'landing-20261030-v1',
  onboardingVersion: 'onboarding-20261110-v3',
}

/** Events less than half an hour apart belong to one session. */
export function touchJourneySession(now = Date.now()) {
  const last = JourneySession.safeParse(readStored(KEY)).data
  const id = last && now - last.lastAt < PAUSE ? last.id : crypto.randomUUID()
  writeStored(KEY, { id, lastAt: now })
  // Where nothing can be stored every event would be a session of its own.
  return readStored(KEY) ? { sessionId: id, ...versions } : versions
}
