/** When the agent had the page: from its first step in a run until the run's end. */
export function createAgentTurns() {
  let since: number | null = null
  let turns: { from: number; to: number }[] = []
  return {
    onStep: (at: number) => void (since ??= at),
    onEnd(now: number): void {
      if (since !== null) turns.push({ from: since, to: now })
      since = null
    },
    has: (time: number) =>
      (since !== null && time >= since) || turns.some(({ from, to }) => time >= from && time < to),
    /** Nobody asks about earlier times any more. */
    forget: () => void (turns = []),
  }
}
