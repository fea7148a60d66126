import type { StreamResult } from '@/web/model/browsers/page-stream'

export type InputOutcome = { ok: true; applied: boolean } | { ok: false; message: string }

/** Inputs on their way, each known by its number. */
export function createPendingResults() {
  let last = 0
  const waiting = new Map<number, (outcome: InputOutcome | null) => void>()

  function settle(seq: number, outcome: InputOutcome | null): void {
    waiting.get(seq)?.(outcome)
    waiting.delete(seq)
  }

  const next = () => ++last

  return {
    /** The number of the next input, for one that has to know it before it is sent. */
    next,
    /** Answers null when the connection went away before it could answer. */
    expect(patience: number, seq = next()): { seq: number; outcome: Promise<InputOutcome | null> } {
      const outcome = new Promise<InputOutcome | null>((resolve) => {
        const late = () => settle(seq, { ok: false, message: '操作超时，请重试。' })
        const timer = setTimeout(late, patience)
        waiting.set(seq, (result) => {
          clearTimeout(timer)
          resolve(result)
        })
      })
      return { seq, outcome }
    },
    take({ seq, ok, applied = false, message }: StreamResult): void {
      settle(seq, ok ? { ok, applied } : { ok, message: message || '操作未完成' })
    },
    giveUp(): void {
      for (const seq of waiting.keys()) settle(seq, null)
    },
  }
}
