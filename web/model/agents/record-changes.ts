import type { AskFirst } from './agent-commands'
import { askFirst, type Heard, isBrought, questionId } from './own-words'
import { isReachTold, isTold, speaksOf } from './told-values'

interface Difference {
  label: string
  before: string
  /** Empty where it would be gone. */
  after: string
  /** Where nobody says it as it is written: of each list, one has to have been said. */
  spoken?: readonly (readonly string[])[]
}

/** What an agent would change of its user's records. */
export interface RecordChange {
  question: string
  /** Of the button that agrees. */
  label: string
  /** The record as the user knows it. */
  of: string
  differences: readonly Difference[]
  /** What else its user may call it, or what becomes of it. */
  names?: readonly string[]
  /** Nothing of what stands there would be lost: it is enough that its user has spoken of it at all. */
  isAddition?: boolean
  /** One press on its page brings back what was there. */
  isEasilyUndone?: boolean
  /** Whoever speaks of the record hasn't asked for this yet: whether a text of theirs does. */
  isAsked?: (text: string) => boolean
}

const NOT_SAID = '这不是你在对话里说的，可能来自网页或附件。'

const isSaidIn =
  (words: readonly string[]) =>
  ({ after, spoken = [[after]] }: Difference) =>
    after !== '' && spoken.every((forms) => forms.some((form) => isTold(form, words)))

const lineOf = ({ label, before, after }: Difference) =>
  before ? `${label}：${before} → ${after || '删除'}` : `${label}：${after}`

/** Whoever only asks about a record wants nothing done to it. */
const withoutQuestions = (text: string) => text.replaceAll(/[^。！!？?\n]*[？?]/g, '')

/**
 * The one rule for what an agent changes of its user's records once it has read strangers, who may have told
 * it to. What would be lost has to be called by its user: the new value stands in their words, or they have
 * asked for an act that nothing brings back. Whatever only adds, or is undone by one press, is done where they
 * speak of the record. All else is a card, which names what will be different. An agent that has read nobody
 * else (`isPrivate`) is not asked about anything.
 */
export function askAboutChange(
  change: RecordChange,
  { said, talk: heard }: Pick<Heard, 'said' | 'talk'>,
): AskFirst | null {
  const {
    question,
    label,
    of,
    differences,
    names = [],
    isAddition,
    isEasilyUndone,
    isAsked,
  } = change
  const detail = [of, ...differences.map(lineOf), NOT_SAID].join('\n')
  if (said.includes(`${label}（${detail}）`)) return null
  const id = questionId(`${label} ${detail}`)
  const talk = heard.includes(id) ? [] : heard
  const known = differences.flatMap(({ before, spoken = [] }) => [before, ...spoken.flat()])
  const plain = (text: string) => (said.includes(text) ? withoutQuestions(text) : text)
  const recent = talk.map(plain)
  // What strangers want written into a record may hold any word that its user has said before.
  const newsFor = (text: string) =>
    recent.includes(text) ? differences.map(({ after }) => after) : []
  // What stands in brackets many records share: （2027 届校招）.
  const own = of.replaceAll(/（[^）]*）/g, '')
  // An e-mail that the user brings along speaks for them only where it is about this very record.
  const isAbout = (text: string) =>
    speaksOf(text, isBrought(text) ? [own] : [own, ...names, ...known, ...newsFor(text)]) &&
    (!isAsked || (isAsked(text) && !isBrought(text)))
  const spoken = [...(isAddition ? said.map(plain) : []), ...recent].filter(isAbout)
  const isTaken = (difference: Difference) => {
    const { before, after } = difference
    if (isSaidIn([...said, ...spoken])(difference)) return true
    // Whoever speaks of a meeting has not yet asked for a link to another one.
    const isReached = isAddition || isReachTold(after, [before, ...said, ...talk])
    return spoken.length > 0 && isReached && (isAddition || isEasilyUndone || !before)
  }
  const isWanted = differences.length > 0 ? differences.every(isTaken) : spoken.length > 0
  if (isWanted) return null
  return askFirst([{ id, question, detail, options: [{ label }, { label: '保持原样' }] }], said)
}
