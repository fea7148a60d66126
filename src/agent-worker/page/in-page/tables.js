import { textOf } from './controls.js'
import { find } from './reading.js'
import { elements, numberOf } from './references.js'
import { plain } from './wording.js'

const ROWS = 'tr, [role=row]'
const PRESSED = 'a, button, [role=button], input[type=button]'

/** What a row of a table is chosen by: the only word in it that is pressed, such as 选择. */
export function chooserInRow(ref) {
  const [only, ...others] = find(ref).closest(ROWS)?.querySelectorAll(PRESSED) ?? []
  return only && others.length === 0 ? String(numberOf(only)) : null
}

/** The last of some words where only one row of a table says them all, each in a cell of its own. */
export function rowSaying(refs, words) {
  const found = refs.flatMap((ref) => {
    const element = elements.get(Number(ref))?.deref()
    const row = element?.closest('td') && element.closest(ROWS)
    const at = row ? words.findIndex((word) => plain(word) === plain(textOf(element))) : -1
    return at < 0 ? [] : { ref, row, at }
  })
  const isWhole = ({ row }) => new Set(found.flatMap((one) => (one.row === row ? one.at : []))).size
  const [only, ...others] = found.filter(
    (one) => one.at === words.length - 1 && isWhole(one) === words.length,
  )
  return only && others.length === 0 ? only.ref : null
}
