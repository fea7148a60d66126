import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { ApiError, isUnanswered, isUnreadable } from '@/web/core/api/api-error'
import { openConfirmDialog } from '@/web/core/dialogs/open-confirm-dialog'
import { createFence } from '@/web/core/fence'
import { readBase64 } from '@/web/core/read-base64'
import { usePoller } from '@/web/core/use-poller'
import type { SharedTaskReview } from '@/web/model/applications/task-share'
import type { JsonValue } from '@/web/model/field-types'
import type { ReviewMaterial, ReviewRound, ReviewState } from '@/web/model/reviews/review'
import { shown, taskShareApi, unlockPublicShare } from './share-api'
import { useAnswers } from './use-answers'
import { useFailures } from './use-failures'

/** Browsers let 64 KB outlive a page; a Chinese character takes three bytes. */
const LONGEST_FAREWELL = 20_000
const LARGEST_FILE = 20 * 1024 * 1024
/** What has come up only just now was not there yet for whoever pressed a button. */
const TIME_TO_SEE = 2000
/** Refusals that say nothing of the link. */
const PASSING = [408, 425, 426, 429]
/** Nobody has to do anything about it. */
const TRIES_AGAIN = '暂时连不上，正在自动重试'
const CHANGED = '其他人已更新资料，已显示最新内容，请核对后重新提交'

/** An application as the holder of its link sees and completes it. */
export function useSharedReview(token: string) {
  const failures = useFailures()
  const access = ref('')
  const task = shallowRef<SharedTaskReview['task'] | null>(null)
  const review = shallowRef<ReviewState | null>(null)
  const busy = ref(false)
  const options = () => shown(access.value)

  function take(next: ReviewState): void {
    // An answer that was under way for long must not bring back what has been replaced since.
    if (review.value && next.revision < review.value.revision) return
    review.value = next
    saving.merge(next)
  }
  const saving = useAnswers(
    (roundId, answers, { isLast = false }) => {
      const keepalive = isLast && JSON.stringify(answers).length < LONGEST_FAREWELL
      return taskShareApi.draft({ token, body: { roundId, answers } }, { ...options(), keepalive })
    },
    take,
    failures,
  )

  const page = createFence()
  onScopeDispose(() => void page.enter())
  async function load(): Promise<void> {
    const isStillOpen = page.join()
    const loaded = await taskShareApi.read({ token }, options())
    if (!isStillOpen()) return
    task.value = loaded.task
    take(loaded.review)
    failures.clear('load')
  }

  /** One act at a time; what went wrong stands at the foot of the page. */
  async function act(work: () => Promise<void>): Promise<void> {
    if (busy.value) return
    busy.value = true
    failures.clear('act')
    try {
      await work()
    } catch (error) {
      failures.note('act', error)
    } finally {
      busy.value = false
    }
  }

  async function enter(password?: string): Promise<void> {
    const { accessToken } = await unlockPublicShare(token, password)
    access.value = accessToken
    await load()
  }
  /** What a visitor meets before the page: nothing yet, its password, or the end of the link. */
  const door = ref<'unknown' | 'password' | 'gone'>('unknown')
  const unlock = (password: string) => act(() => enter(password))
  /** Only the answer tells whether the link has a password. */
  const knock = () =>
    act(() =>
      enter().catch((error: unknown) => {
        const status = error instanceof ApiError ? error.status : 0
        // Nothing is known of the link yet: the next look knocks again.
        if (isUnanswered(error) || isUnreadable(error) || PASSING.includes(status)) {
          failures.note('load', error, TRIES_AGAIN)
          return
        }
        failures.clear('load')
        door.value = [404, 410].includes(status) ? 'gone' : 'password'
        // Nobody has typed a wrong one.
        if (![401, 403, 404, 410].includes(status)) throw error
      }),
    )

  let uploads = 0
  async function submit(round: ReviewRound): Promise<void> {
    // The file would come too late for the round.
    if (uploads > 0) failures.note('upload', new Error('文件正在上传，请稍候再提交'))
    else await act(() => handOver(round))
  }
  async function handOver(round: ReviewRound): Promise<void> {
    try {
      const seenUntil = Date.now() - TIME_TO_SEE
      await saving.save(round.id)
      await load()
      if (saving.othersChangedAt() > seenUntil) throw new Error(CHANGED)
      const { revision = 0 } = review.value ?? {}
      const isSure = await openConfirmDialog('提交本轮资料？', {
        description:
          '冻结当前已展示的资料并交给 AI；确认期间如有其他人更新，服务端会拒绝本次提交。',
      })
      if (!isSure) return
      await taskShareApi.submit({ token, body: { roundId: round.id, revision } }, options())
      await load()
      saving.status.value = '本轮已提交给 AI'
    } catch (error) {
      await load().catch(() => {})
      throw error
    }
  }

  const confirm = ({ version }: ReviewMaterial) =>
    act(async () => {
      const isSure = await openConfirmDialog('确认这版材料核对无误？', {
        description: '记录当前版本和时间；后续材料有变动需要重新核对，是否投递仍由求职者本人决定。',
      })
      if (!isSure) return
      await taskShareApi.confirm({ token, body: { version } }, options())
      await load()
    })

  const openRound = computed(() => review.value?.rounds.find(({ state }) => state === 'open'))
  watch(
    () => openRound.value?.id,
    (id) => {
      // How the round before it was kept says nothing about a new one.
      if (id) saving.status.value = ''
    },
  )
  const isActive = computed(() => ['RUNNING', 'IDLE'].includes(task.value?.status ?? ''))

  async function upload(file: File, fieldId: string): Promise<JsonValue> {
    if (file.size > LARGEST_FILE) throw new Error('文件不能超过 20 MB')
    const roundId = openRound.value?.id
    if (!roundId) throw new Error('本轮已结束')
    const { name, type: mime } = file
    uploads++
    try {
      const data = await readBase64(file)
      const body = { roundId, fieldId, name, mime: mime || 'application/octet-stream', data }
      return await taskShareApi.upload({ token, body }, options())
    } finally {
      uploads--
      failures.clear('upload')
    }
  }

  /** What else is to be read anew as long as the page is open. */
  const followers: (() => Promise<void>)[] = []
  const poller = usePoller(
    async () => {
      if (busy.value) return
      if (!access.value) {
        if (door.value === 'unknown') await knock()
        return
      }
      try {
        await load()
        saving.saveLost()
        for (const follow of followers) await follow()
      } catch (error) {
        failures.note('load', error, TRIES_AGAIN)
      }
    },
    { every: 5000 },
  )
  poller.start()
  void knock()

  return {
    token,
    access,
    door,
    task,
    review,
    busy,
    failures,
    saving,
    openRound,
    isActive,
    unlock,
    refresh: () => load().catch((error) => failures.note('load', error)),
    submit,
    confirm,
    upload,
    follow: (look: () => Promise<void>) => void followers.push(look),
  }
}
export type SharedReview = ReturnType<typeof useSharedReview>
