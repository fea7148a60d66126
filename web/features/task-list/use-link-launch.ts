import { ref, type Ref } from 'vue'
import { useUserStore } from '@/web/core/session/user-store'
import { isProfileReady, useProfileStore } from '@/web/features/profile'
import { useTasksStore } from '@/web/features/tasks'
import type { ApplicationTask } from '@/web/model/task'
import { TrackingEventType } from '@/web/model/usage-event-names'
import { launchedAddresses, startedItems, type WebLaunchItem } from './link-rows'
import { extractApplicationLinks } from './pasted-links'
import { usePublicVisit } from './public-visit'

interface LaunchParts {
  /** What stands in the box. */
  text: Ref<string>
  /** The links are those of jobs that the user has chosen, not pasted. */
  hasSelectedJobs: () => boolean
  /** Something else holds the box. */
  isBusy: () => boolean
  open: (task: ApplicationTask) => void
}

/** Starts an application for each recognised link; a link that did not start stays in the box. */
export function useLinkLaunch({ text, hasSelectedJobs, isBusy, open }: LaunchParts) {
  const store = useTasksStore()
  const profiles = useProfileStore()
  const user = useUserStore()
  const { isFromPublicSite, track } = usePublicVisit()
  const isLaunching = ref(false)
  /** Set while the user first has to say who applies. */
  const waiting = ref<WebLaunchItem[] | null>(null)

  async function launch(items: WebLaunchItem[]): Promise<void> {
    const addresses = launchedAddresses(items)
    if (isLaunching.value || store.creatingTask || isBusy() || addresses.length === 0) return
    isLaunching.value = true
    try {
      await (addresses.length === 1
        ? launchOne(items, addresses[0]!)
        : launchMany(items, addresses))
    } finally {
      isLaunching.value = false
    }
  }

  async function dispatch(items: WebLaunchItem[]): Promise<void> {
    if (!hasSelectedJobs()) {
      const left = extractApplicationLinks(text.value).length - items.length
      const metadata = { web: items.length, email: 0, left, mailbox: null }
      track(TrackingEventType.APPLICATION_LINKS_DISPATCHED, metadata)
    }
    await launch(items)
  }

  /** The profile that applies, or null while the user still has to fill it. */
  async function findApplicant(items: WebLaunchItem[], count: number) {
    // The user may switch to another one meanwhile.
    const profileId = profiles.currentProfileId
    if (!(await isProfileReady(profileId))) {
      waiting.value = items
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

  async function launchOne(items: WebLaunchItem[], address: string): Promise<void> {
    const applicant = await findApplicant(items, 1)
    if (!applicant) return
    const task = await store.createTask(address, undefined, applicant.profileId)
    void user.fetchUserInfo()
    if (!task) return
    noteSuccess([task], 1)
    take(items)
    open(task)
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
    // Whoever sent the request has told of its failure.
    const result = await create.catch(() => undefined)
    void user.fetchUserInfo()
    if (!result) return { ...none, outcome: 'failed' }
    const { tasks, rejected = [], blocked } = result
    noteSuccess(tasks, addresses.length)
    take(startedItems(items, result))
    const left = rejected.length + blocked.length
    const outcome = left > 0 ? 'partial' : 'created'
    return {
      accepted: tasks.length,
      rejected: left,
      outcome: tasks.length > 0 ? outcome : 'rejected',
    }
  }

  /** Their links leave the box, the others stay for another try. */
  function take(items: WebLaunchItem[]): void {
    const gone = new Set(items.map(({ url }) => url))
    text.value = extractApplicationLinks(text.value)
      .filter((link) => !gone.has(link))
      .join('\n')
  }

  /** Who comes from the public site looks at the links once more and starts them by hand. */
  async function goOn(): Promise<void> {
    const items = waiting.value
    waiting.value = null
    if (isFromPublicSite()) {
      const metadata = { profileId: profiles.currentProfileId, from: 'seo_batch' }
      track(TrackingEventType.JOB_ENTRY_PROFILE_SAVED, metadata)
    } else if (items) await launch(items)
  }

  return { isLaunching, isFromPublicSite, waiting, dispatch, goOn }
}
