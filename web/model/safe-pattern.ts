/** The states that a pattern may take once its counted repetitions are written out. */
const MAX_STATES = 1000

const tokens =
  /\\(?:[pPu]\{[^}]*\}|.)|\[(?:\\.|[^\]\\])*\]|\((?:\?(?:<?[=!]|:|<\w+>))?|\{\d+(?:,\d*)?\}|./gsu
/** Looks ahead or behind, or repeats what a group found: only backtracking can match these. */
const needsBacktracking = /^(?:\(\?<?[=!]|\\[1-9k])/

/**
 * One class, repeated or not, as length rules are written. Any engine matches it in linear time,
 * and the language's own is quick even with counts in the thousands.
 */
export function isPlainRun(pattern: string): boolean {
  return /^\^?(?:\\[dDsSwW]|\.|\[(?:\\.|[^\]\\])*\])(?:\{\d+(?:,\d*)?\}|[*+?])?\$?$/u.test(pattern)
}

function repeats(token: string): number | null {
  const counts = /^\{(\d+)(?:,(\d*))?\}$/.exec(token)
  return counts && Math.max(1, Number(counts[1]), Number(counts[2] ?? 0))
}

/** Whether an engine that never backtracks can run the pattern in time that a page can spare. */
export function isSafePattern(pattern: string): boolean {
  if (isPlainRun(pattern)) return true
  const groups = [0]
  let last = 0
  const add = (states: number) => {
    groups.push((groups.pop() ?? 0) + states)
  }
  for (const [token] of pattern.matchAll(tokens)) {
    if (needsBacktracking.test(token)) return false
    const count = repeats(token)
    if (count !== null) {
      add(last * (count - 1))
      last *= count
    } else if (token.startsWith('(')) {
      groups.push(0)
    } else {
      last = token === ')' ? (groups.pop() ?? 0) : 1
      add(last)
    }
  }
  return groups.reduce((sum, states) => sum + states, 0) <= MAX_STATES
}
