import { placeOf } from './boxes.js'
import { parentOf, textOf } from './controls.js'
import { HIGHEST_ROW, upFrom, usedIn } from './drawn.js'
import { railOf } from './knobs.js'

export const NEAR = 12

const isFocusable = (element) => element.tabIndex >= 0

export const knobOf = (element) =>
  [element, ...element.querySelectorAll('*')].find(isFocusable) ?? element

export const trackOf = (element) =>
  railOf(knobOf(element)) ??
  [...upFrom(element)].find((one) => one.getBoundingClientRect().width > 60) ??
  element

export const middleOf = ({ x, width }) => x + width / 2
export const distance = (one, other) => Math.abs(middleOf(one) - middleOf(other))

/** A stroke behind another number stands between the two. */
export const numbersIn = (text) =>
  [
    ...(text ?? '').matchAll(/(?<![\da-z%万千元]|\d\s)[-−]?\d[\d,]*(\.\d+)?|\d[\d,]*(\.\d+)?/gi),
  ].map(([one]) => Number(one.replaceAll(',', '').replace('−', '-')))

export const NUMBER = /^\D{0,2}\d+(\.\d+)?\D{0,3}$/

/** The number that is written at the knob, or the only one beside the scale. */
export function numberBeside(element) {
  const knob = placeOf(knobOf(element))
  for (const at of upFrom(parentOf(trackOf(element)))) {
    if (at.getBoundingClientRect().height > HIGHEST_ROW || usedIn(at).length > 1) break
    const numbers = [...at.querySelectorAll('*')].filter(
      (one) => one.childElementCount === 0 && NUMBER.test(textOf(one)),
    )
    const here =
      numbers.find((one) => distance(placeOf(one), knob) < NEAR) ??
      (numbers.length === 1 && numbers[0])
    if (here) return numbersIn(textOf(here))[0]
    if (numbers.length > 0) break
  }
  return undefined
}

/** What a scale says of itself; percents may stand behind the words that are meant for people. */
export function saidLevel(element) {
  if (element.localName === 'input') return Number(element.value)
  const [said, ...others] = numbersIn(element.getAttribute('aria-valuetext'))
  if (said !== undefined && others.length === 0) return said
  const number = parseFloat(element.getAttribute('aria-valuenow') ?? '')
  return Number.isNaN(number) ? undefined : number
}

/** Where a scale stands, as far as it tells by itself. */
export const levelOf = (element) => saidLevel(element) ?? numberBeside(element)
