/**
 * Tells how steps went, with everything that a failed one printed.
 * @param {import('./run.mjs').Outcome[]} outcomes
 */
export function report(outcomes) {
  for (const { name, ok, seconds, output } of outcomes) {
    if (!ok) console.log(`\n${output.trimEnd()}\n`)
    console.log(`${ok ? '✓' : '✗'} ${name} (${seconds.toFixed(1)} s)`)
  }
  return outcomes.every(({ ok }) => ok)
}
