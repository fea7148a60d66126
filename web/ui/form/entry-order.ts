export function moved<Item>(items: readonly Item[], from: number, to: number): Item[] {
  const rest = items.filter((_, index) => index !== from)
  return [...rest.slice(0, to), items[from]!, ...rest.slice(to)]
}

/** Keys for entries without an id: a removed entry must not hand its fields to the next one. */
export function createEntryKeys(): (entry: object) => number {
  const keys = new WeakMap<object, number>()
  let last = 0
  return (entry) => {
    const key = keys.get(entry) ?? ++last
    keys.set(entry, key)
    return key
  }
}
