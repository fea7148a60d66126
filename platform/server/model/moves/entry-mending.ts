import { SENDING_IS_USERS } from '@/platform/page-controls/users-part.js'
import { type Step, type TurnView } from '@/platform/server/model/chat-request'
import {
  type Entry,
  type EntryList,
  entryListsOn,
  isLacking,
  isOfTexts,
  isShownRight,
  isWritten,
  type Known,
  knownFor,
  pairsOf,
} from '@/platform/server/model/page/entry-lists'
import { KEEPS } from '@/platform/server/model/page/form-entries'
import type { Control } from '@/platform/server/model/page/form-page'
import { removalsIn } from '@/platform/server/model/user/removals'
import { stepHead, stepTexts } from '@/web/model/agents/model-texts'
import { isPartOpen, press } from './parts'
import { mayMend, MOST_TRIES, timesTried, type Work } from './work'

/** What to press so that a list holds what the profile has; a site may have read a résumé wrongly. */
function mendingStep(list: EntryList, known: Known[], { steps }: TurnView): Control | undefined {
  const pairs = pairsOf(list.entries, ({ head }) => head, known)
  const isNew = (control?: Control) => control !== undefined && timesTried(steps, control) === 0
  // It can't be sent as it is, and nothing is known of it. The last one first: the others keep their places.
  const stray = list.entries.findLast(
    (entry) => !pairs.has(entry) && isLacking(entry) && isNew(entry.remove),
  )
  const isDue = (entry: Entry) => {
    const one = pairs.get(entry)
    return one && isNew(entry.edit) && !isShownRight(entry, one) && !isWritten(steps, one)
  }
  const listed = new Set(pairs.values())
  const missing = known.some((one) => !listed.has(one) && !isWritten(steps, one))
  // A press that opens nothing isn't repeated.
  const written = known.filter((one) => isWritten(steps, one)).length
  const mayAdd = missing && timesTried(steps, list.add) <= written
  return stray?.remove ?? list.entries.find(isDue)?.edit ?? (mayAdd ? list.add : undefined)
}

/** Before anybody is shown the form, its lists of schools and jobs are put right from the profile. */
export function mendEntries(work: Work) {
  const { turn, whole, profile, entry, approved } = work
  if (entry || isPartOpen(work)) return undefined
  const lists = entryListsOn(whole)
  // A form that has to be filled in anew gets what stands on its card.
  const isMeant = ({ name }: Known) => !approved?.isLost || approved.names(name)
  const isDue = (list: EntryList) => mayMend({ turn, approved }) || isLost(list, turn)
  const buttons = lists
    .filter((list) => isOfTexts(list) && isDue(list))
    .flatMap((list) => {
      const meant = knownFor(list.title, profile, lists).filter(isMeant)
      return (meant.length > 0 && mendingStep(list, meant, turn)) || []
    })
  return buttons[0] && press(buttons[0])
}

/** What was entered before is gone with the page that held it. */
const isLost = ({ entries }: EntryList, { said }: TurnView) =>
  entries.length === 0 && !said.some((text) => removalsIn(text).length > 0)

const isPressed = ({ name, input }: Step, controls: Control[]) =>
  name === 'act' && controls.some(({ ref }) => JSON.stringify(input).includes(`"${ref}"`))

/** An entry is kept; one that its site refuses is left out, so that the form goes on. */
export function keepOpenEntry({ turn: { steps }, entry }: Work) {
  if (!entry) return undefined
  const { list, keep, close } = entry
  const openers = [list.add, ...list.entries.map(({ edit }) => edit)].filter((one) => one !== keep)
  const since = steps.slice(steps.findLastIndex((step) => isPressed(step, openers)) + 1)
  if (timesTried(since, keep) < MOST_TRIES) return press(keep)
  return close && timesTried(since, close) === 0 && press(close)
}

const CLOSED = new RegExp(stepHead('click', '(取消|关闭|[✕×xX])') + stepTexts.done)

/** What a site hasn't taken into its lists, for it wants more than is known. */
export function leftOut({ turn: { steps }, whole, profile }: Work): string {
  if (!steps.some(({ result }) => CLOSED.test(result))) return ''
  const lists = entryListsOn(whole)
  return lists
    .flatMap((list) => {
      const ofProfile = knownFor(list.title, profile, lists)
      const listed = new Set(pairsOf(list.entries, ({ head }) => head, ofProfile).values())
      const names = ofProfile.filter((one) => !listed.has(one) && isWritten(steps, one))
      return names.map(({ name }) => `${list.title}里没有「${name}」：网页要的内容还不全。`)
    })
    .join('')
}

/** The question whether to delete may be taken for the one whether to send. */
const REMOVED = new RegExp(
  `${stepHead('click', '删除')}(${stepTexts.done}|${stepTexts.failed}${SENDING_IS_USERS})`,
)
const SURE = /^- .*确[定认]要?删除/m

/** Most sites ask once more before they delete something. */
export function confirmRemoval({ turn, whole }: Work) {
  const last = turn.steps.findLast(({ name }) => name === 'act')
  const asked = last && REMOVED.test(last.result) && SURE.exec(whole.text)
  if (!asked) return undefined
  const behind = whole.text.slice(asked.index)
  const buttons = whole.controls.filter(({ ref }) => behind.includes(`\n[${ref}] `))
  const sure = buttons.findLast(({ name }) => KEEPS.test(name.trim()))
  return sure && press(sure)
}

const removedIn = ({ steps }: TurnView) => steps.filter(({ result }) => REMOVED.test(result)).length

export const isRemoved = (turn: TurnView, text: string): boolean =>
  removalsIn(turn.userText)
    .slice(0, removedIn(turn))
    .some(({ said }) => said.includes(text) || text.includes(said))

/** Takes out of a list what its user doesn't want there. */
export function removeAsked({ turn, whole, entry }: Work) {
  const next = removalsIn(turn.userText)[removedIn(turn)]
  if (!next || entry) return undefined
  const list = entryListsOn(whole).find(({ title }) => title.includes(next.title))
  const meant = list?.entries.find(({ head }, at) =>
    next.at === undefined ? head.includes(next.name) : at === next.at,
  )
  return meant?.remove && press(meant.remove)
}
