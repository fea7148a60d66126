import { textOf } from './controls.js'
import { upFrom, usedIn } from './drawn.js'

const FORMAT = /y{4}.?m|(?<!\d)(19|20)\d\d([-/.年]\d|[01]\d([0-3]\d)?(?!\d))/i
/** What only tells a day says nothing of how one is to be written. */
const ASKS = /格式|例|如|按|填写|yyyy/i
/** Other words of a heading would be read along: 填至大专，格式：2019.09-2023.06 */
const EXAMPLE = /(y{4}|(19|20)\d\d)[\dymd\s年月日./~～至到–—-]+/i
const LONGEST_HINT = 120
const HEADINGS = 'h1, h2, h3, h4, h5, h6, legend'

export const hasFormat = (said) => FORMAT.test(said)

/** Old forms say once for a whole section how its dates are to look: in its heading, or below that. */
export function formatAbove(field) {
  for (const at of [...upFrom(field)].slice(0, 7)) {
    for (let one = at.previousElementSibling; one; one = one.previousElementSibling) {
      if (usedIn(one).length > 0) continue
      const said = textOf(one)
      const isHint = said.length < LONGEST_HINT && ASKS.test(said) && FORMAT.test(said)
      if (isHint) return EXAMPLE.exec(said)?.[0].trim() ?? ''
      if (one.matches(HEADINGS)) return ''
    }
  }
  return ''
}
