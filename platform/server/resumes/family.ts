import type { TextLine } from './text-line'

const isRelation = (cell: string) =>
  cell.length < 4 && /^(父|母|兄|弟|姐|妹|配偶|夫|妻|爷|奶|祖)/.test(cell)

/** "父亲⇥李建国⇥务农" */
export const readFamily = (lines: TextLine[]) =>
  lines.flatMap(({ text }) => {
    const cells = text.split(/[\t|｜ ]+/)
    const relationship = cells.find(isRelation)
    const name = cells.find((cell) => /^\p{Script=Han}{2,4}$/u.test(cell) && cell !== relationship)
    return relationship && name ? [{ name, relationship }] : []
  })
