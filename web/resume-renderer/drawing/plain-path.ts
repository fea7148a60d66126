/** How many numbers each command of a path takes. */
const SIZES: Record<string, number> = { m: 2, l: 2, h: 1, v: 1, c: 6, s: 4, q: 4, t: 2, a: 7, z: 0 }

interface Point {
  x: number
  y: number
}

const rounded = (value: number) => Number(value.toFixed(3))

/**
 * A path as the layout engine reads it: each number apart, for it takes ".61.61" for one, and without
 * smooth curves ("s"), which take up the bend of the curve before them: it filled half of an "@".
 */
export function plainPath(path: string): string {
  let at: Point = { x: 0, y: 0 }
  let start = at
  let bend: Point | undefined
  const drawn = readSteps(path).map(({ command, numbers }) => {
    const kind = command.toLowerCase()
    const from = at
    const origin = command === kind ? from : { x: 0, y: 0 }
    const pointAt = (index: number): Point => ({
      x: origin.x + (numbers[index] ?? 0),
      y: origin.y + (numbers[index + 1] ?? 0),
    })
    const last = pointAt(numbers.length - 2)
    if (kind === 'z') at = start
    else if (kind === 'h') at = { x: origin.x + (numbers[0] ?? 0), y: from.y }
    else if (kind === 'v') at = { x: from.x, y: origin.y + (numbers[0] ?? 0) }
    else at = last
    if (kind === 'm') start = at
    const before = bend
    bend = kind === 'c' || kind === 's' ? pointAt(numbers.length - 4) : undefined
    if (kind !== 's' || !bend) return `${command}${numbers.join(' ')}`
    const first = before ? { x: 2 * from.x - before.x, y: 2 * from.y - before.y } : from
    return `C${[first, bend, at].flatMap(({ x, y }) => [rounded(x), rounded(y)]).join(' ')}`
  })
  return drawn.join('')
}

/** One command with its numbers each, also where a path leaves out repeated commands. */
function readSteps(path: string): { command: string; numbers: number[] }[] {
  return [...path.matchAll(/([a-z])([^a-z]*)/gi)].flatMap(([, letter = '', text = '']) => {
    const numbers = (text.match(/[-+]?(?:\d+\.?\d*|\.\d+)/g) ?? []).map(Number)
    const size = SIZES[letter.toLowerCase()] ?? 0
    if (size === 0 || numbers.length <= size) return { command: letter, numbers }
    return Array.from({ length: numbers.length / size }, (_, index) => ({
      command: index > 0 && letter === 'm' ? 'l' : index > 0 && letter === 'M' ? 'L' : letter,
      numbers: numbers.slice(index * size, (index + 1) * size),
    }))
  })
}
