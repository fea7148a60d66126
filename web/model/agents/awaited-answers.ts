type Id = string | number

interface Waiting<Answer> {
  resolve: (answer: Answer) => void
  reject: (reason: unknown) => void
}

interface Patience {
  /** Milliseconds */
  within: number
  /** What the asker is told after them */
  late: string
  signal?: AbortSignal | undefined
}

/** Questions on their way to another process, each known by its id until it is settled. */
export function createAwaitedAnswers<Answer = unknown>() {
  const waiting = new Map<Id, Waiting<Answer>>()

  return {
    wait: (id: Id, { within, late, signal }: Patience) =>
      new Promise<Answer>((resolve, reject) => {
        signal?.throwIfAborted()
        const end = (settle: () => void) => {
          clearTimeout(timer)
          signal?.removeEventListener('abort', abandon)
          waiting.delete(id)
          settle()
        }
        const fail = (reason: unknown) => end(() => reject(reason))
        const abandon = () => fail(signal?.reason)
        const timer = setTimeout(() => fail(new Error(late)), within)
        signal?.addEventListener('abort', abandon)
        waiting.set(id, { resolve: (answer) => end(() => resolve(answer)), reject: fail })
      }),
    answer: (id: Id, answer: Answer) => waiting.get(id)?.resolve(answer),
    fail: (id: Id, message: string) => waiting.get(id)?.reject(new Error(message)),
    failAll: (message: string) => {
      for (const { reject } of waiting.values()) reject(new Error(message))
    },
  }
}
