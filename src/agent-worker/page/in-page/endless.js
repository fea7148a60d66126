import { placeOf } from './boxes.js'
import { captionOf, textOf } from './controls.js'
import { HIGHEST_ROW, isChoice, upFrom, usedIn } from './drawn.js'
import { find } from './reading.js'
import { numberOf } from './references.js'

const GOES_ON = /^(至今|现在|今$|长期|永久|目前|仍在|在职$|在读$|present|current|now)/i
const TICKED =
  'input[type=checkbox]:checked, :is([role=checkbox], [role=switch])[aria-checked=true]'

/** The ticked box beside a time that says it has no end; with a range it belongs to either field. */
export function endlessBeside(ref, isRange) {
  const element = find(ref)
  for (const at of [...upFrom(element)].slice(1, 7)) {
    if (placeOf(at).height > HIGHEST_ROW) return null
    const isIt = (one) => GOES_ON.test(textOf(one.closest('label') ?? one) || captionOf(one))
    const box = [...at.querySelectorAll(TICKED)].find(isIt)
    const last = usedIn(at).findLast((one) => !isChoice(one))
    // Beside a start it speaks of the end, which another step fills in.
    if (box) return isRange || !last || last === element ? String(numberOf(box)) : null
  }
  return null
}
