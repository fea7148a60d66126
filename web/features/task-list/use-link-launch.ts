import { onScopeDispose, ref, type Ref } from 'vue'
import { showFailure } from '@/web/core/failure'
import { useUserStore } from '@/web/core/session/user-store'
import { useEmailLinkQueueStore } from '@/web/features/email-applications'
import { isProfileReady, useProfileStore } from '@/web/features/profiles'
import { useTasksStore } from '@/web/features/tasks'
import type { ApplicationTask } from '@/web/model/applications/task'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'
import { toast } from '@/web/ui/toast'
import { type LaunchItems, launchedAddresses, startedItems, type WebLaunchItem } from './link-rows'
import { extractApplicationLinks, textWithout } from './pasted-links'
import { usePublicVisit } from './public-visit'

interface LaunchParts {
  /** What stands in the box. */
  text: Ref<string>
  /** The links are those of jobs that the user has chosen, not pasted. */
  hasSelectedJobs: () => boolean
  forgetSelectedJobs: () => Promise<void>
  /** Something else holds the box. */
  isBusy: () => boolean
  open: (task: ApplicationTask) => void
}

/** Starts an application for each recognised link; a link that did not start stays in the box. */
export function useLinkLaunch({ text, hasSelectedJobs, isBusy, open, ...parts }: LaunchParts) {
  const store = useTasksStore()
  const profiles = useProfileStore()
  const user = useUserStore()
  const queue = useEmailLinkQueueStore()
  const { isFromPublicSite, track } = usePublicVisit()
  const isLaunching = ref(false)
  /** Set while the user first has to say who applies. */
  const waiting = ref<LaunchItems | null>(null)

  // Who has gone on to another page is not taken away from it.
  let isHere = true
  onScopeDispose(() => (isHere = false))

  const isHeld = () => isLaunching.value || store.creatingTask || isBusy()

  /** `opens`: the user is taken to a task that was started alone. */
  async function launch(items: WebLaunchItem[], opens = true): Promise<void> {
    const addresses = launchedAddresses(items)
    if (isHeld() || addresses.length === 0) return
    isLaunching.value = true
    try {
      await (addresses.length === 1
        ? launchOne(items, addresses[0]!, opens)
        : launchMany(items, addresses))
    } finally {
      isLaunching.value = false
    }
  }

  async function dispatch(items: LaunchItems): Promise<void> {
    if (items.email.length === 0) {
      noteDispatch(items, null)
      reveal(items)
      await launch(items.web)
    } else if (await queueEmails(items)) {
      await take(items.email)
      reveal(items)
      // The user stays with what is being written.
      await launch(items.web, false)
    }
  }

  /** False when nothing was queued: the links then stay in the box. */
  async function queueEmails(items: LaunchItems): Promise<boolean> {
    if (isHeld()) return false
    isLaunching.value = true
    try {
      // The user may switch to another one meanwhile.
      const profileId = profiles.currentProfileId
      if (!(await isProfileReady(profileId))) {
        waiting.value = items
        return false
      }
      if (profileId === null) {
        toast.error('请先选择求职档案')
        return false
      }
      const state = await queue.add(profileId, items.email)
      noteDispatch(items, state === 'waiting_mailbox' ? 'unbound' : 'bound')
      return true
    } finally {
      isLaunching.value = false
    }
  }

  function noteDispatch({ web, email }: LaunchItems, mailbox: 'bound' | 'unbound' | null): void {
    if (hasSelectedJobs()) return
    const left = extractApplicationLinks(text.value).length - web.length - email.length
    const metadata = { web: web.length, email: email.length, left, mailbox }
    track(TrackingEventType.APPLICATION_LINKS_DISPATCHED, metadata)
  }

  /** What was just started must not be hidden by the list's filters. */
  function reveal({ web, email }: LaunchItems): void {
    const hidden = { all: false, web: email.length > 0, email: web.length > 0 }
    if (hidden[store.activeKind as keyof typeof hidden]) store.switchKind('all')
    const isElsewhere = ['queued', 'completed', 'closed'].includes(store.activeTab)
    if (email.length > 0 && isElsewhere) store.switchTab('all')
  }

  /** The profile that applies, or null while the user still has to fill it. */
  async function findApplicant(items: WebLaunchItem[], count: number) {
    // The user may switch to another one meanwhile.
    const profileId = profiles.currentProfileId
    if (!(await isProfileReady(profileId))) {
      waiting.value = { web: items, email: [] }
      return null
    }
    if (isFromPublicSite()) {
      const metadata = { profileId: profiles.currentProfileId, count }
      track(TrackingEventType.JOB_ENTRY_PROFILE_CONFIRMED, metadata)
    }
    return { profileId: profileId ?? undefined }
  }

  function noteSuccess(tasks: ApplicationTask[], count: number): void {
    if (!isFromPublicSite()) return
    for (const { id: taskId } of tasks) {
      track(TrackingEventType.JOB_ENTRY_LAUNCH_SUCCEEDED, { taskId, count })
    }
  }

  async function launchOne(items: WebLaunchItem[], address: string, opens: boolean): Promise<void> {
    const applicant = await findApplicant(items, 1)
    if (!applicant) return
    const task = await store.createTask(address, undefined, applicant.profileId)
    void user.fetchUserInfo()
    if (task === undefined) return
    // Who wants no second application is done with the link, too.
    await take(items)
    if (!task) return
    noteSuccess([task], 1)
    if (opens && isHere) open(task)
  }

  async function launchMany(items: WebLaunchItem[], addresses: string[]): Promise<void> {
    const requested = addresses.length
    const facts = { batchId: crypto.randomUUID(), requested }
    const entry = hasSelectedJobs() ? 'seo_batch' : 'paste'
    track(TrackingEventType.APPLICATION_BATCH_REQUESTED, { ...facts, entry })
    const outcome = await createBatch(items, addresses)
    const metadata = { ...facts, ...outcome }
    track(TrackingEventType.APPLICATION_BATCH_RESULT, metadata, outcome.accepted)
  }

  async function createBatch(items: WebLaunchItem[], addresses: string[]) {
    const none = { accepted: 0, rejected: addresses.length }
    const applicant = await findApplicant(items, addresses.length)
    if (!applicant) return { ...none, outcome: 'blocked' }
    const create = store.batchCreateTasks(addresses, applicant.profileId)
    const result = await create.catch((error: unknown) => showFailure(error, '创建失败，请重试'))
    void user.fetchUserInfo()
    if (!result) return { ...none, outcome: 'failed' }
    const { tasks, rejected = [], blocked } = result
    noteSuccess(tasks, addresses.length)
    await take(startedItems(items, result))
    const left = rejected.length + blocked.length
    const outcome = left > 0 ? 'partial' : 'created'
    return {
      accepted: tasks.length,
      rejected: left,
      outcome: tasks.length > 0 ? outcome : 'rejected',
    }
  }

  /** Their links leave the box, the others stay for another try. */
  async function take(items: readonly { url: string }[]): Promise<void> {
    const gone = new Set(items.map(({ url }) => url))
    text.value = textWithout(text.value, gone)
    if (text.value === '' && hasSelectedJobs()) await parts.forgetSelectedJobs()
  }

  /** Who comes from the public site looks at the links once more and starts them by hand. */
  async function goOn(): Promise<void> {
    const items = waiting.value
    waiting.value = null
    if (isFromPublicSite()) {
      const metadata = { profileId: profiles.currentProfileId, from: 'seo_batch' }
      track(TrackingEventType.JOB_ENTRY_PROFILE_SAVED, metadata)
    } else if (items?.email.length) await dispatch(items)
    else if (items) await launch(items.web)
  }

  return { isLaunching, isFromPublicSite, waiting, dispatch, goOn }
}
