import { isOffered, lettersOf } from '@/platform/server/model/page/choosing'
import { isLookedAt, offeredFor } from '@/platform/server/model/page/complaints'
import { askedBy, type Control } from '@/platform/server/model/page/form-page'
import { entryNameOf, rowOf } from '@/platform/server/model/page/form-rows'
import { soonestFor } from '@/platform/server/model/page/how-soon'
import { leastOf, wishFor } from '@/platform/server/model/page/option-for'
import {
  answerFor,
  answerToEmployer,
  likelyAnswerFor,
  spareAnswerFor,
} from '@/platform/server/model/user/form-answers'
import { profileBefore } from '@/platform/server/model/user/profile-before'
import { type Wish, wishesSaid } from '@/platform/server/model/user/wishes'
import { scoreFor } from '@/platform/server/profiles/exam-scores'
import { factIn, sparesFor, valueAt } from '@/platform/server/profiles/facts'
import { asksForFact, captionOf } from '@/platform/server/profiles/form-captions'
import { OTHER_FACTS, placesFor } from '@/platform/server/profiles/form-places'
import { ANY } from '@/platform/server/profiles/open-answers'
import { dayFor } from '@/platform/server/profiles/told-days'
import { isLikely, writtenFor } from '@/platform/server/profiles/written-answers'
import { stepsOf } from '@/platform/server/resumes/places'
import { taskTexts } from '@/web/model/agents/model-texts'
import { answerIn, leavesIt, meantBy, refersToOther } from '@/web/model/applications/answers-beside'
import { choiceFor } from '@/web/model/applications/spoken-choice'
import { fits, isEmpty, isNoDay, MOST_TRIES, timesTried, type Work } from './work'

type Known = Pick<Work, 'turn' | 'page' | 'entry' | 'form' | 'approved' | 'words' | 'profile'> & {
  /** What they have changed in the page by themselves. */
  byHand: Wish[]
  /** Said in this turn. */
  news: Wish[]
}

const HOMES = ['current_residence', 'detailed_address', 'hometown', 'home_address']
const NONE = /^(没有|无|暂无)/
const INTERNSHIP = new RegExp(`^${taskTexts.title}.*实习`, 'm')

/** What the fields of a form are to say, by whoever knows it: their user, the approved card, the profile. */
export function answersFor({
  turn,
  page,
  entry,
  form,
  approved,
  words,
  byHand,
  news,
  profile,
}: Known) {
  const { steps, system, now } = turn
  const graduation = answerFor('毕业时间', profile)
  const isForGraduates = /校园招聘|校招|应届/.test(page.text) && !INTERNSHIP.test(system)

  /** Said of another form's list, it is one of several answers that would do. */
  function isSpareElsewhere(control: Control, word: string): boolean {
    const offered = [...control.options, ...offeredFor(control, steps)]
    const isThere =
      offered.some((one) => word.includes(one)) || choiceFor(offered, word) !== undefined
    const isLeftOpen = ANY.test(word) || offered.length === 0
    return !isLeftOpen && !isThere && sparesFor(profile, control.name).includes(word)
  }

  function ownAnswer(control: Control): string {
    if (entry?.known) return entry.answer(control)
    const { name, row, place, owner } = rowOf(page, control)
    // A row that was just added has no name of its own yet.
    const whose = place ? 'work_experience.company' : 'education_background.school'
    const own =
      owner === ''
        ? `${valueAt(profile, whose, row)}的${captionOf(control.name)}`
        : entryNameOf(page, control)
    const exact = own && factIn(profile, { place: OTHER_FACTS, name: own })
    if (exact) return exact
    return place
      ? valueAt(profile, place, row)
      : answerFor(askedBy({ ...control, name }), profile, row) ||
          (control.own ? answerFor(control.own, profile) : '')
  }

  function told(control: Control): string {
    const all = form.wordsFor(words, control, ownAnswer(control)).at(-1) ?? ''
    const isFact = control.options.length > 0 || asksForFact(control.name)
    const said = control.options.includes(all) ? all : answerIn(all, isFact)
    if (leavesIt(said)) return ''
    const word = meantBy(said, '', (name) => answerFor(name, profile))
    // "跟户口一样", where nobody knows that.
    if (refersToOther(word) || isSpareElsewhere(control, word)) return ''
    const asked = askedBy(control)
    // "9月底" is in the year that the profile tells of that very job.
    const saidBefore = entryNameOf(page, control) ? ownAnswer(control) : answerFor(asked, profile)
    const shown = /^\d{4}-\d\d/.test(saidBefore) ? saidBefore : control.value
    const day = dayFor(control.name, word, shown, now)
    const value = writtenFor(asked, scoreFor(control.name, day))
    return isLikely(asked, value) ? value : ''
  }

  const spareFor = ({ name }: Control) => spareAnswerFor(name, profile)

  /** Whoever would go anywhere stays where they know their way, if that is offered. */
  function nearHome({ name, options }: Control, offered: string[]): string | undefined {
    const asks = placesFor(name)[0] === placesFor('期望城市')[0]
    const homes = HOMES.map((place) => valueAt(profile, `basic_info.${place}`)).join()
    return asks ? [...options, ...offered].find((town) => town && homes.includes(town)) : undefined
  }

  /** An answer as the field takes it, where it leaves something open or names several. */
  function decided(control: Control, said: string): string {
    const offered = offeredFor(control, steps)
    const isTaken = timesTried(steps, control) > 0
    const isTried =
      isEmpty(control) && (control.role === 'textbox' ? isTaken : isLookedAt(steps, control))
    if (control.takes === 'address' && NONE.test(said)) return ''
    return (
      (ANY.test(said) ? nearHome(control, offered) : undefined) ??
      soonestFor(control, said, offered, isTried, { now, graduation, isForGraduates }) ??
      (isTaken && control.value !== said ? leastOf(control, said) : undefined) ??
      wishFor(control, said, offered, isTaken)
    )
  }

  /** What the profile says, or what else will do. */
  function profileSays(control: Control, name: string): string {
    const own = ownAnswer(control)
    const spare = spareFor(control)
    const isTaken = (text: string) => fits(control, text) && isOffered(control, text)
    if (spare && !isTaken(own) && isTaken(spare)) return spare
    const towns = [own, ...(own ? sparesFor(profile, name) : [])].join('、')
    const wish = decided(control, towns)
    return (
      (wish === towns ? decided(control, own) : wish) || answerToEmployer(name, system, profile)
    )
  }

  const isToBeEmpty = (control: Control) => form.isToBeEmpty(words, control)

  function answer(control: Control): string {
    if (isToBeEmpty(control)) return ''
    const { name, row, step, beside } = rowOf(page, control)
    const isOfUse = (one: Control) =>
      !isEmpty(one) || (rowOf(page, one).row > 0 && ownAnswer(one) !== '')
    if (beside.length > 0 && !beside.some(isOfUse)) return ''
    const shown = isUnshown(control) || row > 0 ? undefined : approved?.valueOf(name)
    const isVain = timesTried(steps, control) >= MOST_TRIES
    const isRefused = isEmpty(control) && (isVain || isNoDay(control, answerFor(name, profile)))
    const said = told(control)
    const spare = isRefused && !said && spareFor(control)
    if (spare) return spare
    if (shown === '') return ''
    // What was chosen from a few words stands on the card as the form has it.
    const isChosen = control.role !== 'textbox' && step === undefined
    if (shown && approved?.isLost && isChosen && !isVain) return shown
    const likely = row > 0 ? '' : likelyAnswerFor(name, profile)
    const word = decided(control, said) || profileSays(control, name) || (shown ?? likely)
    return step === undefined ? word : (stepsOf(word)[step] ?? '')
  }

  const isNews = (control: Control) => form.wordsFor(news, control).length > 0
  const unshown = [
    ...wishesSaid(turn.said, form.fields, turn.said.length - turn.unshown.length),
    ...byHand,
    ...news,
  ]
  const isUnshown = (control: Control) => form.wordsFor(unshown, control).length > 0
  return {
    told,
    spareFor,
    answer,
    isToBeEmpty,
    isNews,
    isUnshown,
    mayCorrect: (control: Control) =>
      isNews(control) ||
      control.value === answerFor(askedBy(control), profile) ||
      form.wordsFor(words, control).includes(control.value),
  }
}

/** Whether a field says still what the profile has said before; what its user has told otherwise is none of it. */
export function isOutdatedIn(known: Known): (control: Control) => boolean {
  const before = profileBefore(known.turn.system, known.profile)
  if (!before) return () => false
  const [was, is] = [answersFor({ ...known, profile: before }), answersFor(known)]
  return (control) => {
    const [old, now, value] = [was.answer(control), is.answer(control), control.value].map(
      lettersOf,
    )
    const isOld = value !== '' && (old!.includes(value!) || value!.includes(old!))
    return isOld && old !== '' && old !== now && !known.form.wordsFor(known.words, control).length
  }
}
