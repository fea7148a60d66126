import { useEventListener } from '@vueuse/core'
import { onScopeDispose, reactive, ref } from 'vue'
import { isUnanswered } from '@/web/core/api/api-error'
import type { JsonValue } from '@/web/model/field-types'
import type { ReviewState } from '@/web/model/reviews/review'
import type { ReviewAnswers } from '@/web/model/reviews/review-field'
import { copyAnswers, mergeAnswers } from './round-answers'
import type { Failures } from './use-failures'

const PAUSE_MS = 600

interface SaveOptions {
  /** The page may be closing: nobody will wait for earlier saves or answers. */
  isLast?: boolean
}
export type SendAnswers = (
  roundId: string,
  answers: ReviewAnswers,
  options: SaveOptions,
) => Promise<ReviewState>

/** Answers as they stand on this page, saved while they are written. */
export function useAnswers(
  send: SendAnswers,
  onSaved: (review: ReviewState) => void,
  failures: Failures,
) {
  const answers = reactive<Record<string, ReviewAnswers>>({})
  /** Changed here and not yet saved. */
  const changed = new Map<string, Set<string>>()
  const timers = new Map<string, ReturnType<typeof setTimeout>>()
  const status = ref('')
  /** Nobody has answered the last save. */
  let isLost = false
  let othersChangedAt = 0
  let last: Promise<unknown> = Promise.resolve()

  const changedIn = (roundId: string) => changed.get(roundId) ?? new Set<string>()

  function merge({ rounds }: ReviewState): void {
    for (const { id, answers: stored, state } of rounds) {
      if (state === 'submitted') changed.delete(id)
      if (!answers[id]) answers[id] = copyAnswers(stored)
      else if (mergeAnswers(answers[id], stored, changedIn(id))) othersChangedAt = Date.now()
    }
  }

  /** Sends what stands here when its turn comes: an older text must never follow a newer one. */
  async function deliver(roundId: string, options: SaveOptions): Promise<void> {
    const ids = [...changedIn(roundId)]
    if (ids.length === 0) return
    const own = answers[roundId] ?? {}
    const sent = copyAnswers(Object.fromEntries(ids.map((id) => [id, own[id] ?? null])))
    try {
      const review = await send(roundId, sent, options)
      const open = changedIn(roundId)
      for (const [id, answer] of Object.entries(sent)) {
        if (JSON.stringify(answers[roundId]?.[id]) === JSON.stringify(answer)) open.delete(id)
      }
      onSaved(review)
      status.value = open.size > 0 ? '有改动待保存' : '已保存到服务器'
      failures.clear('save')
      isLost = false
    } catch (error) {
      isLost = isUnanswered(error)
      failures.note('save', error)
      status.value = '保存失败，请重试'
      throw error
    }
  }

  function save(roundId: string, options: SaveOptions = {}): Promise<unknown> {
    clearTimeout(timers.get(roundId))
    timers.delete(roundId)
    const go = () => deliver(roundId, options)
    if (!options.isLast) return (last = last.then(go, go))
    const farewell = go()
    // The page may have been hidden only: what is written then follows.
    last = Promise.allSettled([last, farewell])
    return farewell
  }
  const saveQuietly = (roundId: string, options?: SaveOptions) =>
    void save(roundId, options).catch(() => {})

  const saveAll = (options?: SaveOptions) => {
    for (const roundId of changed.keys()) saveQuietly(roundId, options)
  }
  const saveAtOnce = () => saveAll({ isLast: true })
  useEventListener(window, 'online', () => saveAll())
  useEventListener(document, 'visibilitychange', () => {
    if (document.hidden) saveAtOnce()
  })
  onScopeDispose(saveAtOnce)

  return {
    answers,
    status,
    merge,
    save,
    saveQuietly,
    /** The server answers again: what it has missed follows. */
    saveLost() {
      if (isLost) saveAll()
    },
    /** When something that others have written came up here last. */
    othersChangedAt: () => othersChangedAt,
    change(roundId: string, id: string, answer: JsonValue) {
      answers[roundId] ??= {}
      answers[roundId][id] = answer
      changed.set(roundId, changedIn(roundId).add(id))
      status.value = '有改动待保存'
      clearTimeout(timers.get(roundId))
      timers.set(
        roundId,
        setTimeout(() => saveQuietly(roundId), PAUSE_MS),
      )
    },
  }
}
