import { defineStore } from 'pinia'
import { computed, ref, shallowRef, watch } from 'vue'
import { z } from 'zod'
import { failureText } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import { guardedStorage } from '@/web/core/guarded-storage'
import { useUserStore } from '@/web/core/session/user-store'
import { usualAttachments } from '@/web/model/applications/email-application'
import { emailApplicationApi } from './email-application-api'
import { EmailLinkJob } from './email-rows'

const MOST_AT_ONCE = 2

export interface EmailLinkItem {
  url: string
  /** Of the link's recognition. */
  taskId: string
  title: string
}

/** What to show for a call that failed. */
export const emailFailureText = (failure: unknown): string =>
  failureText(failure, '邮件生成失败，请重试')

const WEEK = 7 * 24 * 60 * 60 * 1000
const storedJobs = guardedStorage('email-links', z.object({ jobs: z.array(EmailLinkJob) }), {
  life: WEEK,
})

/** Whether it has been written for is known to the server alone: it is not tried again unasked. */
const resumed = (job: EmailLinkJob): EmailLinkJob =>
  job.status === 'generating'
    ? {
        ...job,
        status: 'failed',
        error: '页面重新打开了，请先看列表里有没有这封邮件，再决定是否重试',
      }
    : job

/**
 * Links that ask for an e-mail. Each waits until its profile has a mailbox and is then written for,
 * two at a time; what is written is the server's, what waits stays in the tab.
 */
export const useEmailLinkQueueStore = defineStore('email-link-queue', () => {
  const user = useUserStore()
  const login = createFence(() => user.account)

  const jobs = shallowRef<EmailLinkJob[]>([])
  const freshDraftIds = shallowRef<string[]>([])
  /** Counts what has been written, for whoever shows drafts. */
  const generated = ref(0)
  const running = ref(0)

  const find = (wanted: string) => jobs.value.find(({ id }) => id === wanted)
  const change = (isMeant: (job: EmailLinkJob) => boolean, changes: Partial<EmailLinkJob>) => {
    jobs.value = jobs.value.map((job) => (isMeant(job) ? { ...job, ...changes } : job))
  }
  const drop = (gone: string) => (jobs.value = jobs.value.filter(({ id }) => id !== gone))

  /** Not knowing counts as none: the links then wait. */
  const hasMailbox = (profileId: number) =>
    emailApplicationApi.mailbox({ query: { profileId } }).then(Boolean, () => false)

  async function add(
    profileId: number,
    items: readonly EmailLinkItem[],
  ): Promise<'generating' | 'waiting_mailbox'> {
    const isStillHere = login.join()
    const isOurs = (job: EmailLinkJob) => job.profileId === profileId
    const known = jobs.value.filter((job) => isOurs(job) && job.status !== 'failed')
    const wanted = new Map(items.map((item) => [item.url, item]))
    for (const { url } of known) wanted.delete(url)
    const createdAt = new Date().toISOString()
    jobs.value = [
      ...jobs.value.filter((job) => !isOurs(job) || !wanted.has(job.url)),
      ...[...wanted.values()].map(({ url, taskId, title }) => ({
        id: crypto.randomUUID(),
        profileId,
        url,
        taskId,
        title,
        status: 'waiting_mailbox' as const,
        error: '',
        createdAt,
      })),
    ]
    if (!(await hasMailbox(profileId)) || !isStillHere()) return 'waiting_mailbox'
    resume(profileId)
    return 'generating'
  }

  /** The profile has a mailbox now. */
  function resume(profileId: number): void {
    const isMeant = (job: EmailLinkJob) =>
      job.profileId === profileId && job.status === 'waiting_mailbox'
    change(isMeant, { status: 'queued' })
    pump()
  }

  function pump(): void {
    while (running.value < MOST_AT_ONCE) {
      const next = jobs.value.find(({ status }) => status === 'queued')
      if (!next) return
      change(({ id }) => id === next.id, { status: 'generating' })
      void write(next)
    }
  }

  async function write({ id: own, profileId, url, taskId }: EmailLinkJob): Promise<void> {
    const isStillHere = login.join()
    running.value++
    try {
      const materials = await emailApplicationApi.materials({ query: { profileId } })
      const draft = await emailApplicationApi.generate(
        {
          body: {
            profileId,
            sourceUrl: url,
            extractTaskId: taskId,
            requirements: url,
            materialIds: usualAttachments(materials),
          },
        },
        { silent: true },
      )
      if (!isStillHere()) return
      drop(own)
      freshDraftIds.value = [...freshDraftIds.value, draft.id]
      generated.value++
    } catch (error) {
      if (!isStillHere()) return
      change(({ id }) => id === own, { status: 'failed', error: emailFailureText(error) })
    } finally {
      if (isStillHere()) {
        running.value--
        pump()
      }
    }
  }

  async function retry(wanted: string): Promise<void> {
    const job = find(wanted)
    if (job?.status !== 'failed') return
    const isStillHere = login.join()
    const isMeant = ({ id }: EmailLinkJob) => id === wanted
    change(isMeant, { status: 'generating', error: '' })
    const status = (await hasMailbox(job.profileId)) ? 'queued' : 'waiting_mailbox'
    if (!isStillHere()) return
    change(isMeant, { status })
    pump()
  }

  /** What is being written cannot be taken back. */
  function remove(wanted: string): void {
    if (find(wanted)?.status !== 'generating') drop(wanted)
  }

  function forget(): void {
    login.enter()
    jobs.value = []
    freshDraftIds.value = []
    running.value = 0
  }
  // At once, so that nothing of one login is ever seen under the next.
  watch(() => user.account, forget, { flush: 'sync' })
  watch(
    () => user.userInfo?.uid,
    (uid) => {
      if (uid === undefined) return
      const known = storedJobs.read(uid)?.jobs ?? []
      jobs.value = [...known.map(resumed), ...jobs.value]
      pump()
    },
    { immediate: true },
  )
  watch(jobs, (now) => {
    if (user.userInfo) storedJobs.write({ jobs: now }, user.userInfo.uid)
  })

  return {
    jobs: computed(() => jobs.value),
    freshDraftIds: computed(() => freshDraftIds.value),
    generated: computed(() => generated.value),
    forProfile: (id: number) => jobs.value.filter(({ profileId }) => profileId === id),
    add,
    resume,
    retry,
    remove,
  }
})
