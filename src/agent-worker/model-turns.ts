import { randomUUID } from 'node:crypto'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Conversation } from './conversation'
import { streamAnswer, type ModelAnswer, type ModelRequest } from './model-client'
import { ModelFailure } from './model-failure'

const RETRY_DELAYS = [1000, 3000, 8000]
const LONGEST_DELAY = 30_000
/** One that stays silent has already taken minutes. */
const SILENT_RETRIES = 1

function delayBefore(retry: number, { more, code }: ModelFailure): number | undefined {
  const limit = code === 'TIMEOUT' ? SILENT_RETRIES : RETRY_DELAYS.length
  if (!more.canRetry || retry > limit) return undefined
  return Math.min(Math.max(RETRY_DELAYS[retry - 1] ?? 0, more.retryAfter ?? 0), LONGEST_DELAY)
}

/** An answer that streams into the conversation, asked for again while that may help. */
export async function askModel(
  request: Omit<ModelRequest, 'onPiece'>,
  conversation: Conversation,
  /** Nobody sees it before it is whole. */
  isQuiet = false,
): Promise<ModelAnswer> {
  const noticeId = randomUUID()
  for (let retry = 1; ; retry++) {
    const stream = conversation.stream()
    try {
      const onPiece: ModelRequest['onPiece'] = (piece) => isQuiet || stream.add(piece)
      return await streamAnswer({ ...request, onPiece })
    } catch (error) {
      const delayMs = error instanceof ModelFailure ? delayBefore(retry, error) : undefined
      if (!(error instanceof ModelFailure) || delayMs === undefined) throw error
      const { code, message } = error
      const maxRetries = code === 'TIMEOUT' ? SILENT_RETRIES : RETRY_DELAYS.length
      conversation.retry(noticeId, { retry, maxRetries, delayMs, code, message })
      await sleep(delayMs, undefined, { signal: request.signal })
    } finally {
      stream.flush()
    }
  }
}
