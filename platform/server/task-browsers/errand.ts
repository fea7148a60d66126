import type { Photo } from './photograph'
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

/** What the pages of a form looked like when they were left. */
export interface Album {
  photograph: () => Promise<Photo | null>
  /** By the fields of the page. */
  pages: Map<string, Photo>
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
export async function runErrand(
  hands: SiteHands,
  goal: Goal,
  answers: Answers,
  album: Album,
): Promise<Outcome> {
  let filled = 0
  let isStuck = false
  if ((await hands.look()).place === 'other') await hands.follow('申请')
  for (let page = 0; page < MOST_PAGES; page++) {
    if (goal === 'form' || (await hands.look()).place !== 'form') break
    filled += await hands.fill(answers)
    const view = await hands.look()
    if (isFarEnough(view, goal)) break
    if (goal === 'sent' && (await hands.follow('提交'))) break
    const photo = await album.photograph()
    if (!(await hands.press('下一步'))) break
    // A site may hear of the last entry a moment after the press that needs it.
    if ((await hands.look()).problem !== '') await hands.press('下一步')
    isStuck = (await hands.look()).problem !== ''
    if (isStuck) break
    if (photo) album.pages.set(view.fields.map(({ label }) => label).join(), photo)
  }
  return { view: await hands.look(), filled, isStuck }
}
