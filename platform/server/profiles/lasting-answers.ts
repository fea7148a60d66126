import type { ProfileRecord } from '@/web/model/profiles/profile-record'
import { type Fact, factIn, WHOLE_DATE } from './facts'
import { measured, plainAnswer } from './form-captions'
import { OTHER_FACTS } from './form-places'
import { dayFor } from './told-days'

/** Means something beside the question before it, or today, and nothing on another form. */
const PASSING =
  /^(同上|同前|(和|跟|与|同).{1,10}(一样|相同|一致)|一样的?|随时(都?可以?|都?行|能来)?|随便|任意|无所谓|看情况|哪.{0,3}[都均](可以?|行)|[都均](可以?|行))[的吧啦了]?$/
const PLACE_OR_DAY = /time|date|availability|town|location|residence|address|origin|cit(y|ies)/
const ASKS_PLACE_OR_DAY = /时间|日期|年月|何时|什么时候|地点?$|地址|城市|哪里/

/** Of a job, a school or a project. */
const IS_ENTRYS_DATE = /.的.*(时间|日期)$/

/** The month that a profile tells of that entry already: "8号" is in it, and only its day is news. */
function monthFor({ place, name }: Fact, profile: ProfileRecord): string {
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
  return (isEnd ? entry?.end_time : entry?.start_time) || factIn(profile, { place, name })
}

/** An answer as a profile is to hold it for other forms; nothing where it says neither a place nor a day. */
export function lastingAnswer(
  fact: Fact,
  said: string,
  now: number,
  profile: ProfileRecord | null = null,
): string {
  const { place, name } = fact
  const answer = measured(name, plainAnswer(name, said))
  const isPlaceOrDay = PLACE_OR_DAY.test(place) || ASKS_PLACE_OR_DAY.test(name)
  // "下周一" means another day by the next form.
  const isEntrys = place === OTHER_FACTS && IS_ENTRYS_DATE.test(name)
  const month = isEntrys && profile ? monthFor(fact, profile) : ''
  const told = dayFor(name, answer, month, now)
  const isPartly =
    isEntrys && (month ? !WHOLE_DATE.test(told) : /\d/.test(answer) && !/\d{4}|年/.test(answer))
  return isPartly || (isPlaceOrDay && PASSING.test(answer)) ? '' : told
}
