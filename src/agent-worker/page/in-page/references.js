const numbers = new WeakMap()

export const elements = new Map()

let last = 0

export function numberOf(element) {
  const known = numbers.get(element)
  if (known) return known
  last += 1
  numbers.set(element, last)
  elements.set(last, new WeakRef(element))
  return last
}
