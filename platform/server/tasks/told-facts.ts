import { answerFor } from '@/platform/server/model/form-answers'
import { wishesIn } from '@/platform/server/model/wishes'
import { placesFor } from '@/platform/server/profiles/form-places'
import { lastingAnswer } from '@/platform/server/profiles/lasting-answers'
import type { KeptFact } from '@/web/model/applications/kept-facts'

/** What somebody has once for all: neither one of several schools nor words for one employer. */
const PLACE = /^(basic_info|job_intentions)\./

/**
 * What a user has told one application in its conversation, and their profile doesn't say yet: "期望月薪改成2万".
 * What it says already stays, for a correction may be meant for the one employer.
 */
export function factsToldIn(text: string, profile: object, now: number): KeptFact[] {
  return wishesIn(text).flatMap(({ label: name, value }) => {
    const [place = ''] = placesFor(name)
    if (!PLACE.test(place)) return []
    const lasting = (said: string) => said && lastingAnswer({ place, name }, said, now)
    const isNews = lasting(value) !== '' && lasting(answerFor(name, profile)) === ''
    return isNews ? [{ place, name, value }] : []
  })
}
