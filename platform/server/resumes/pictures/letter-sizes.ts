import type { ReadStrip } from './recognition'

const middleOf = (values: number[]) =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]

/** Measured letters of one size differ a little: each group of them takes that of its middle. */
function groupsOf(sizes: number[]): number[] {
  const groups: number[][] = []
  for (const size of sizes.toSorted((a, b) => a - b)) {
    const group = groups.at(-1)
    if (group && size < group.at(-1)! * 1.03 && size < group[0]! * 1.08) group.push(size)
    else groups.push([size])
  }
  return groups.map((group) => middleOf(group)!)
}

/** Where no Chinese letters tell their size, the thickness of a line's core does. */
const sizeByCore = (times: number) =>
  times < 0.7 ? 0.75 : times < 1.2 ? 1 : times < 1.75 ? 1.3 : 2

/** How large the letters of each line are, in pixels. */
export function sizesOf(strips: ReadStrip[]): (strip: ReadStrip) => number {
  const known = strips.flatMap(({ letter }) => letter ?? [])
  const groups = groupsOf(known)
  const usualCore = middleOf(strips.map(({ core }) => core))!
  // A box reaches a little over its letters.
  const usual = middleOf(known) ?? middleOf(strips.map(({ height }) => height))! * 0.82
  return ({ letter, core }) => {
    const size = letter ?? usual * sizeByCore(core / usualCore)
    const nearest = groups.toSorted((a, b) => Math.abs(a - size) - Math.abs(b - size))[0]
    return nearest && Math.abs(nearest / size - 1) < 0.1 ? nearest : size
  }
}
