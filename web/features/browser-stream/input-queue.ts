/** Pending inputs, those that must not get lost apart. */
const LIMIT = 40

/**
 * Hands inputs over in their order, `concurrency` at a time. While they wait, the last one takes in the
 * next of its kind: `merge` answers what both become, or nothing if they must stay apart.
 */
export function createBrowserInputQueue<Value>(
  consume: (value: Value) => unknown,
  merge: (last: Value, next: Value) => Value | undefined = (_, next) => next,
  concurrency = 1,
) {
  const pending: { value: Value; key: string | undefined }[] = []
  let underWay = 0
  let whenDelivered: (() => void)[] = []

  function advance(): void {
    while (underWay < concurrency) {
      const next = pending.shift()
      if (!next) break
      underWay++
      void Promise.resolve()
        .then(() => consume(next.value))
        .catch(() => {})
        .finally(() => {
          underWay--
          advance()
        })
    }
    if (underWay > 0) return
    for (const goOn of whenDelivered) goOn()
    whenDelivered = []
  }

  return {
    size: () => pending.length + underWay,
    /** Takes out what waits. */
    takeWaiting: () => pending.splice(0).map(({ value }) => value),
    /** Waits for all inputs so far to be answered. */
    delivered: () =>
      new Promise<void>((resolve) => {
        whenDelivered.push(resolve)
        advance()
      }),
    /** Answers whether the input was taken. `key` names its kind, `force` passes the limit. */
    enqueue(value: Value, key?: string, force = false): boolean {
      const last = pending.at(-1)
      const merged = key !== undefined && last?.key === key ? merge(last.value, value) : undefined
      if (last && merged !== undefined) {
        last.value = merged
        return true
      }
      if (pending.length >= LIMIT && !force) return false
      pending.push({ value, key })
      advance()
      return true
    },
  }
}
