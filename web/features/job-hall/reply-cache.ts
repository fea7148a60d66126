const FRESH = 30_000
const MOST_KEPT = 20

/** Answers of the last half minute: a filter taken back shows its list at once. */
export function createReplyCache<Reply>(now = () => Date.now()) {
  const kept = new Map<string, { at: number; reply: Reply }>()
  return {
    find(key: string): Reply | undefined {
      const found = kept.get(key)
      return found && now() - found.at < FRESH ? found.reply : undefined
    },
    keep(key: string, reply: Reply): void {
      // An answer taken from here keeps its age.
      if (kept.get(key)?.reply === reply) return
      kept.delete(key)
      kept.set(key, { at: now(), reply })
      const [oldest] = kept.keys()
      if (kept.size > MOST_KEPT && oldest !== undefined) kept.delete(oldest)
    },
    forget: () => kept.clear(),
  }
}
