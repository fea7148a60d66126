import { answerIn, leavesIt, meantBy, refersToOther } from '@/web/model/applications/answers-beside'
import type { ProfileRecord } from '@/web/model/profiles/profile-record'
import { scoreFor } from './exam-scores'
import { type Fact, factIn, WHOLE_DATE } from './facts'
import { asksForFact } from './form-captions'
import { OTHER_FACTS, placesFor } from './form-places'
import { ANY, isLeftOpen } from './open-answers'
import { dayFor } from './told-days'
import { isLikely, measured, plainAnswer, withScale } from './written-answers'

/** For these each form works out anew what is left open. */
const STARTS = /start_date|availability/
const WISHED_TOWN = /expected_(work_)?cit/

/** Says nothing on another form. */
const isPassing = (answer: string) => isLeftOpen(answer) || answer.startsWith('看情况')
const PLACE_OR_DAY = /time|date|availability|town|location|residence|address|origin|cit(y|ies)/
const ASKS_PLACE_OR_DAY = /时间|日期|年月|何时|什么时候|地点?$|地址|城市|哪里/

/** Of a job, a school or a project. */
const IS_ENTRYS_DATE = /.的.*(时间|日期)$/

/** The month that a profile tells already: "8号" is in it, and only its day is news. */
function monthFor(fact: Fact, profile: ProfileRecord): string {
  const { name } = fact
  const entries = [
    ...(profile.work_experience ?? []).map((one) => ({ ...one, owner: one.company })),
    ...(profile.education_background ?? []).map((one) => ({ ...one, owner: one.school })),
    ...(profile.project_experience ?? []).map((one) => ({ ...one, owner: one.project_name })),
  ]
  const letters = (text: string) => text.replaceAll(/\s/g, '')
  const entry = entries.find(
    ({ owner }) => owner && letters(name).startsWith(`${letters(owner)}的`),
  )
  const isEnd = /(结束|终止|离职|毕业)[^的]*$/.test(name)
  const [, refused] = /（不接受(\d{4}-\d\d)时）/.exec(name) ?? []
  const known = refused ?? ((isEnd ? entry?.end_time : entry?.start_time) || factIn(profile, fact))
  return /^\d{4}-\d\d$/.test(known) ? known : ''
}

/** An answer as a profile is to hold it for other forms; nothing where it says neither a place nor a day. */
export function lastingAnswer(
  fact: Fact,
  text: string,
  now: number,
  profile: ProfileRecord | null = null,
): string {
  const { place, name } = fact
  const said = answerIn(text, asksForFact(name))
  if (leavesIt(said)) return ''
  const known = (other: string) =>
    profile ? factIn(profile, { place: placesFor(other)[0] ?? OTHER_FACTS, name: other }) : ''
  const plain = scoreFor(name, plainAnswer(name, meantBy(said, '', known)))
  const answer = withScale(name, measured(name, plain))
  if (refersToOther(answer) || !isLikely(name, answer)) return ''
  if (STARTS.test(place) && isLeftOpen(answer)) return '随时'
  if (WISHED_TOWN.test(place) && ANY.test(answer)) return '都可以'
  const isPlaceOrDay = PLACE_OR_DAY.test(place) || ASKS_PLACE_OR_DAY.test(name)
  // "下周一" means another day by the next form.
  const isEntrys = place === OTHER_FACTS && IS_ENTRYS_DATE.test(name)
  const month = profile ? monthFor(fact, profile) : ''
  const told = dayFor(name, answer, month, now)
  const isPartly =
    isEntrys && (month ? !WHOLE_DATE.test(told) : /\d/.test(answer) && !/\d{4}|年/.test(answer))
  return isPartly || (isPlaceOrDay && isPassing(answer)) ? '' : told
}
