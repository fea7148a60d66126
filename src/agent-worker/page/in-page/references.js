const numbers = new WeakMap()

export const elements = new Map()

/** A window that chooses for a field has numbers of its own: those of the form behind it mean nothing there. */
let last = globalThis.opener ? 10_000 : 0

export function numberOf(element) {
  const known = numbers.get(element)
  if (known) return known
  last += 1
  numbers.set(element, last)
  elements.set(last, new WeakRef(element))
  return last
}

export const elementAt = (ref) => elements.get(Number(ref))?.deref()

/** What has taken the place of an element goes by its number. */
export function succeed(number, successor) {
  numbers.set(successor, number)
  elements.set(number, new WeakRef(successor))
}
