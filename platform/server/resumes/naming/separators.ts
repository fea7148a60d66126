import { gapKind, type Word } from './words'

/** What stands between two words. */
interface Joint {
  /** Without the brackets beside it. */
  kind: string
  /** How many brackets are open there. */
  depth: number
}

const count = (text: string, marks: RegExp) => text.match(marks)?.length ?? 0

function jointsOf(words: Word[]): Joint[] {
  let open = 0
  return words.map(({ gap }) => {
    open = Math.max(0, open - count(gap, /[)）】\]]/g))
    const joint = { kind: gapKind(gap.replace(/[（()）【】[\]]/g, '')), depth: open }
    open += count(gap, /[（(【[]/g)
    return joint
  })
}

/** What parts most of a line; blanks only where there is nothing else. */
function usualOf(joints: Joint[]): string {
  const counts = new Map<string, number>()
  for (const { kind, depth } of joints) {
    if (depth === 0 && !/^(none|line|colon|other)$/.test(kind)) {
      counts.set(kind, (counts.get(kind) ?? 0) + (kind === 'blank' ? 0.01 : 1))
    }
  }
  const [[usual, times] = ['none', 0]] = Array.from(counts).toSorted(([, a], [, b]) => b - a)
  // "After Effects" is one thing, "Linux Shell eNSP" are several.
  return usual === 'blank' && times < 0.015 ? 'single' : usual
}

/**
 * Who writes "Python、Final Cut Pro" parts nothing by a blank: how a line parts what it lists tells
 * where each phrase ends. `lines` are those of the words.
 */
export function separatorsIn(words: Word[], lines: number[]) {
  const joints = jointsOf(words)
  const usual = new Map(
    [...new Set(lines)].map((line) => [
      line,
      usualOf(joints.filter((_, at) => lines[at] === line && lines[at - 1] === line)),
    ]),
  )
  return ([from, to]: [number, number]): string[] => {
    const own = usual.get(lines[from]!)!
    const edge = (at: number) =>
      lines[at] === lines[at - 1] && at < words.length ? joints[at]!.kind : 'edge'
    const { depth } = joints[from + 1] ?? { depth: 0 }
    const inside = joints.slice(from + 1, to).filter((joint) => joint.depth === depth)
    const kinds = new Set(inside.map(({ kind }) => kind))
    kinds.delete('none')
    return [
      `sby-${own}-${edge(from)}.${edge(to)}`,
      ...Array.from(kinds, (kind) => `sby-${own}-over-${kind}`),
    ]
  }
}
