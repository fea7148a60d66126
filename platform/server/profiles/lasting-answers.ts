import type { ProfileRecord } from '@/web/model/profiles/profile-record'
import { type Fact, WHOLE_DATE } from './facts'
import { measured, plainAnswer } from './form-captions'
import { OTHER_FACTS } from './form-places'
import { dayFor } from './told-days'

/** Means something beside the question before it, or today, and nothing on another form. */
const PASSING =
  /^(同上|同前|(和|跟|与|同).{1,10}(一样|相同|一致)|一样的?|随时(都?可以?|都?行|能来)?|随便|任意|无所谓|看情况|哪.{0,3}[都均](可以?|行)|[都均](可以?|行))[的吧啦了]?$/
const PLACE_OR_DAY = /time|date|availability|town|location|residence|address|origin|cit(y|ies)/
const ASKS_PLACE_OR_DAY = /时间|日期|年月|何时|什么时候|地点?$|地址|城市|哪里/

/** Asked only because the profile tells its month already. */
const ASKS_DAY = /.的.*(时间|日期)$/

/** The month that a profile tells of that job or school: "8号" is in it. */
function monthFor(name: string, profile: ProfileRecord | null): string {
  const { work_experience: jobs = [], education_background: schools = [] } = profile ?? {}
  const isMeant = (owner?: string | null) => Boolean(owner) && name.startsWith(`${owner}的`)
  const entry =
    jobs.find(({ company }) => isMeant(company)) ?? schools.find(({ school }) => isMeant(school))
  return (/(结束|终止|离职|毕业)[^的]*$/.test(name) ? entry?.end_time : entry?.start_time) ?? ''
}

/** An answer as a profile is to hold it for other forms; nothing where it says neither a place nor a day. */
export function lastingAnswer(
  { place, name }: Fact,
  said: string,
  now: number,
  profile: ProfileRecord | null = null,
): string {
  const answer = measured(name, plainAnswer(said))
  const isPlaceOrDay = PLACE_OR_DAY.test(place) || ASKS_PLACE_OR_DAY.test(name)
  // "下周一" means another day by the next form.
  const month = monthFor(name, profile)
  const told = dayFor(name, answer, month, now)
  const isWhole = WHOLE_DATE.test(told) && (month !== '' || /\d{4}/.test(answer))
  const isPartly = place === OTHER_FACTS && ASKS_DAY.test(name) && !isWhole
  return isPartly || (isPlaceOrDay && PASSING.test(answer)) ? '' : told
}
