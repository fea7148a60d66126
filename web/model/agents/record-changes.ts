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
}

const NOT_SAID = '这不是你在对话里说的，可能来自网页或附件。'

const isSaidIn =
  (words: readonly string[]) =>
  ({ after, spoken = [[after]] }: Difference) =>
    after !== '' && spoken.every((forms) => forms.some((form) => isTold(form, words)))

const lineOf = ({ label, before, after }: Difference) =>
  before ? `${label}：${before} → ${after || '删除'}` : `${label}：${after}`

/**
 * The question that comes before a change, unless its user has asked for it: they speak of the record while
 * the agent knows of nobody else's wishes, or all that would be different stands in their own words.
 */
export function askAboutChange(
  { question, label, of, differences, names = [], isAddition = false }: RecordChange,
  { said, talk }: Pick<Heard, 'said' | 'talk'>,
): AskFirst | null {
  const detail = [of, ...differences.map(lineOf), NOT_SAID].join('\n')
  if (said.includes(`${label}（${detail}）`)) return null
  const known = differences.flatMap(({ before, after, spoken = [] }) => [
    before,
    after,
    ...spoken.flat(),
  ])
  const spoken = isAddition ? [...said, ...talk] : talk
  // What stands in brackets many records share: （2027 届校招）.
  const own = of.replaceAll(/（[^）]*）/g, '')
  // An e-mail that the user brings along speaks for them only where it is about this very record.
  const namesFor = (text: string) => (isBrought(text) ? [own] : [own, ...names, ...known])
  // Whoever speaks of a meeting has not yet asked for a link to another one.
  const isReached = ({ before, after }: Difference) =>
    isAddition || isReachTold(after, [before, ...said, ...talk])
  const isSpokenOf = spoken.some((text) => speaksOf(text, namesFor(text)))
  if (isSpokenOf && differences.every(isReached)) return null
  if (differences.length > 0 && differences.every(isSaidIn(said))) return null
  const id = questionId(`${label} ${detail}`)
  return askFirst([{ id, question, detail, options: [{ label }, { label: '保持原样' }] }], said)
}
