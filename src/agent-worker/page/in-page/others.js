import { captionOf, textOf } from './controls.js'
import { fieldsIn, isChoice, isHiddenChoice, isTyped, upFrom, usedIn } from './drawn.js'
import { find } from './reading.js'
import { numberOf } from './references.js'

const OTHER = /^(其他|其它|other)/i
const LONGEST = 20
const MOST_LEVELS = 6

const typedIn = (at) => usedIn(at).filter(isTyped)

const saysOther = (one) => OTHER.test(textOf(one)) && textOf(one).length < LONGEST

const isCalledOther = (one) => saysOther(one) && ![...one.children].some(saysOther)

/** The words of one's own are asked for in the row that says 其他, or right below it. */
export function ownFieldOf(ref) {
  const around = [...upFrom(find(ref))].slice(0, MOST_LEVELS)
  const row = around.find((at) => typedIn(at).length > 0)
  const [field, ...others] = row ? typedIn(row) : []
  return field && others.length === 0 ? String(numberOf(field)) : null
}

/** A list of the browser's own may have 其他, too, and a field out of sight until that is chosen. */
export function otherIn(ref) {
  const list = find(ref)
  const other = [...list.options].find(({ text }) => OTHER.test(text.trim()))
  const row = [...upFrom(list)].slice(1, 4).find((at) => fieldsIn(at).length > 1)
  const [field, ...others] = row ? fieldsIn(row).filter((one) => one !== list) : []
  const isOwn = field && isTyped(field) && !field.checkVisibility() && others.length === 0
  return other && isOwn ? { text: other.text, field: String(numberOf(field)) } : null
}

/** Two choices of one question are drawn alike, and say nothing but their names. */
function areAlike(own, other, element) {
  if (own === other || own === element) return true
  const isNamed = textOf(own) === (textOf(element) || captionOf(element))
  return isNamed && own.localName === other.localName && own.classList[0] === other.classList[0]
}

const hasOwnField = (said) =>
  [...upFrom(said)].slice(0, 4).some((at) => fieldsIn(at).filter(isTyped).length === 1)

/** What is pressed for 其他 among the choices that a choice stands with, if one may write more. */
export function otherBeside(ref) {
  const element = find(ref)
  for (const at of [...upFrom(element)].slice(0, MOST_LEVELS)) {
    if (typedIn(at).length > 1) return null
    const isSeen = (one) => isCalledOther(one) && one.checkVisibility()
    const said = [at, ...at.querySelectorAll('*')].find(isSeen)
    if (!said) continue
    const [own, other] = [element, said].map((one) =>
      [...at.children].find((it) => it.contains(one)),
    )
    if (at !== element && !areAlike(own, other, element)) return null
    if (!hasOwnField(said)) return null
    const box = fieldsIn(other ?? said).find((one) => isChoice(one) && !isHiddenChoice(one))
    return String(numberOf(box ?? said))
  }
  return null
}
