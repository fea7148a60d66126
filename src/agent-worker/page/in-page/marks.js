import { FIELDS, isChoice, isFile } from './drawn.js'
import { boxOf } from './values.js'

/** Sites of all kinds write and frame in red what is wrong. */
export function isRed(colour) {
  const [red = 0, green = 0, blue = 0, alpha = 1] = (colour.match(/[\d.]+/g) ?? []).map(Number)
  const isVivid = red > 140 && red - Math.max(green, blue) > 60
  return alpha > 0.5 && isVivid && green - blue < 120 && green < red * 0.6
}

export const isTyped = (element) =>
  element.matches(FIELDS) && !isChoice(element) && !isFile(element)

const isFramedRed = (element) =>
  [element, boxOf(element) ?? element].some((one) => {
    const { borderTopColor, borderTopWidth, borderBottomColor, borderBottomWidth } =
      getComputedStyle(one)
    return parseFloat(borderTopWidth) > 0
      ? isRed(borderTopColor)
      : parseFloat(borderBottomWidth) > 0 && isRed(borderBottomColor)
  })

/** Some sites tell by nothing but a frame, or for those who only hear the page. */
const isMarkedWrong = (element) =>
  element.ariaInvalid === 'true' || (isTyped(element) && isFramedRed(element))

/** Whether each was marked before it was filled in. */
const looked = new WeakMap()
const refused = new WeakSet()

export function noteMark(element) {
  if (!refused.has(element)) looked.set(element, isMarkedWrong(element))
}

/** Where all that was filled in looks alike, that is how the page marks what is there. */
export function wrongOnes(all) {
  const marked = all.filter((one) => looked.get(one) === false && isMarkedWrong(one))
  if (marked.length > 1 && marked.length === new Set(all).size) return []
  for (const one of marked) refused.add(one)
  return marked
}
