import type { Answers, PageView, SiteHands } from './site-hands'

/** How far an application is to be brought; the agent goes on from wherever its page is. */
export type Goal = 'form' | 'basics' | 'rest' | 'sent'

export interface Outcome {
  /** The page as it was left. */
  view: PageView
  /** Fields that were filled in. */
  filled: number
  /** The form takes it no further: something is missing that nobody has told the agent. */
  isStuck: boolean
}

/** More than any form has. */
const MOST_PAGES = 8

const isLeftOpen = ({ fields }: PageView, fits: (field: PageView['fields'][number]) => boolean) =>
  fields.some((field) => !field.isFilled && fits(field))

/** The first half ends at what only the user knows, the second at what only the user may agree to. */
function isFarEnough(view: PageView, goal: Goal): boolean {
  if (goal === 'basics') return isLeftOpen(view, ({ label }) => label.includes('到岗'))
  if (goal === 'rest') return isLeftOpen(view, ({ kind }) => kind === 'statement')
  return false
}

/** Leads a form towards its goal; it ends early at a page that is the user's. */
export async function runErrand(hands: SiteHands, goal: Goal, answers: Answers): Promise<Outcome> {
  let filled = 0
  let isStuck = false
  if ((await hands.look()).place === 'other') await hands.follow('申请')
  for (let page = 0; page < MOST_PAGES; page++) {
    if (goal === 'form' || (await hands.look()).place !== 'form') break
    filled += await hands.fill(answers)
    if (isFarEnough(await hands.look(), goal)) break
    if (goal === 'sent' && (await hands.follow('提交'))) break
    if (!(await hands.press('下一步'))) break
    isStuck = (await hands.look()).problem !== ''
    if (isStuck) break
  }
  return { view: await hands.look(), filled, isStuck }
}
