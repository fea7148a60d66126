import type { Step, TurnView } from '@/platform/server/model/chat-request'
import { approvalTexts, cardHead, taskTexts } from '@/web/model/agents/model-texts'
import { isGap, readFilledForm } from '@/web/model/applications/filled-form'

/** What the user has approved of, as the instructions tell it. */
export interface ApprovedCard {
  /** It has to be filled in anew, and shown once more. */
  isLost: boolean
  /**
   * What stood in a field; empty where it was to stay so, nothing where the card doesn't name it, or several
   * of that name, such as the parts of a date.
   */
  valueOf: (label: string) => string | undefined
  /** A declaration that the user has read there. */
  names: (declaration: string) => boolean
  /** The one that a text speaks of. */
  fieldIn: (text: string) => { label: string; value: string } | undefined
}

const IS_FILE = /\.\w{3,4}$/

const CARD = new RegExp(
  `^${cardHead({ status: 'approved' })}([^]*?)\\n${taskTexts.approvedOnce}`,
  'm',
)
/** Some declarations count down the time to read them, and some captions end with a colon. */
const bareLabel = (label: string) =>
  label.replaceAll(/[*✱\s]|（必填）|[（(]?\d+(秒|s)[）)]?/g, '').replace(/[：:]$/, '')

/** What was filled in stands in another page. */
const isOpenedAnew = ({ name, input }: Step) => name === 'tabs' && input['operation'] === 'new'

export function approvedCardIn({
  system,
  steps,
}: Pick<TurnView, 'system' | 'steps'>): ApprovedCard | undefined {
  const [, text] = CARD.exec(system) ?? []
  if (text === undefined) return undefined
  const lines = readFilledForm(text).flatMap((group) => group.lines)
  const open = lines.find(isGap)?.value.split('、') ?? []
  const stood = [...lines, ...open.map((label) => ({ label, value: '' }))]
  const valuesOf = (label: string) =>
    stood.filter((line) => bareLabel(line.label) === bareLabel(label)).map(({ value }) => value)
  return {
    isLost: system.includes(taskTexts.formLost) || steps.some(isOpenedAnew),
    valueOf(label) {
      const [value, ...others] = new Set(valuesOf(label))
      return others.length > 0 ? undefined : value
    },
    names: (declaration) => bareLabel(text).includes(bareLabel(declaration)),
    fieldIn: (said) =>
      stood.find(
        ({ label, value }) =>
          bareLabel(label).length > 1 && !IS_FILE.test(value) && said.includes(bareLabel(label)),
      ),
  }
}

/** The form is filled in again as it was approved. */
export const isCleared = ({ steps }: TurnView): boolean =>
  steps.some(({ result }) => result.startsWith(approvalTexts.known))
