import { answerFor } from '@/platform/server/model/form-answers'
import { wishesIn } from '@/platform/server/model/wishes'
import type { Fact } from '@/platform/server/profiles/facts'
import { placesFor } from '@/platform/server/profiles/form-places'
import { lastingAnswer } from '@/platform/server/profiles/lasting-answers'
import { isLeftOpen } from '@/platform/server/profiles/open-answers'
import type { AskUserQuestion } from '@/web/model/agents/question'
import { collectQuestionCards } from '@/web/model/agents/question-cards'
import type { TaskMessage } from '@/web/model/applications/task-message'

/** What somebody has once for all: neither one of several schools nor words for one employer. */
const PLACE = /^(basic_info|job_intentions|application_preferences)\./

const placesIn = (text: string) => wishesIn(text).flatMap(({ label }) => placesFor(label)[0] ?? [])

/** Where a profile holds what applications have been told, on cards or in their conversations. */
export function placesTold(messages: readonly TaskMessage[]): string[] {
  const asked = collectQuestionCards(messages).filter(({ answers }) => answers)
  const placeOf = ({ keepAs }: AskUserQuestion) => keepAs ?? []
  const texts = messages.flatMap(({ role, content }) =>
    role === 'user' && content.type === 'text' ? content.text : [],
  )
  return [
    ...asked.flatMap(({ questions }) => questions.flatMap(placeOf)),
    ...texts.flatMap(placesIn),
  ]
}

/**
 * What a user tells one application in its conversation, for all of them: "期望月薪改成2万". It corrects what
 * others have been `told` before; what their profile says by itself stays, for it may be meant for the one employer.
 */
export function factsToldIn(
  text: string,
  profile: object,
  now: number,
  told: readonly string[] = [],
): (Fact & { value: string })[] {
  return wishesIn(text).flatMap(({ label: name, value }) => {
    const [place = ''] = placesFor(name)
    if (!PLACE.test(place)) return []
    const lasting = value && lastingAnswer({ place, name }, value, now)
    const known = answerFor(name, profile)
    const isOpen = known === '' || isLeftOpen(known) || told.includes(place)
    const isNews = lasting !== '' && !(isLeftOpen(lasting) && isLeftOpen(known))
    return isOpen && isNews ? [{ place, name, value, isCorrection: true }] : []
  })
}
