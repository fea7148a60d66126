export interface ScrollPlace {
  x: number
  y: number
}

const isNear = (one: ScrollPlace | undefined, other: ScrollPlace) =>
  one !== undefined && Math.abs(one.x - other.x) <= 1 && Math.abs(one.y - other.y) <= 1

/** Tells the scrolling that the remote page has caused here from what the user does. */
export function createScrollEchoes() {
  const expected = new Map<number, ScrollPlace>()
  const last = new Map<number, ScrollPlace>()
  return {
    expect: (id: number, place: ScrollPlace) => void expected.set(id, place),
    /** Whether the remote element already is where this one has come to. */
    isEcho(id: number, place: ScrollPlace): boolean {
      const before = last.get(id)
      last.set(id, place)
      if (!isNear(expected.get(id), place)) return before?.x === place.x && before.y === place.y
      expected.delete(id)
      return true
    },
    clear(): void {
      expected.clear()
      last.clear()
    },
  }
}
