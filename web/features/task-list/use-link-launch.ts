import { ref, type Ref } from 'vue'
import { useUserStore } from '@/web/core/session/user-store'
import { useTracking } from '@/web/core/tracking/use-tracking'
import { isProfileReady, useProfileStore } from '@/web/features/profile'
import { useTasksStore } from '@/web/features/tasks'
import type { ApplicationTask } from '@/web/model/task'
import { TrackingEventType } from '@/web/model/usage-event-names'
import { launchedAddresses, type WebLaunchItem } from './link-rows'
import { extractApplicationLinks } from './pasted-links'

interface LaunchParts {
  /** What stands in the box. */
  text: Ref<string>
  open: (task: ApplicationTask) => void
}

/** Starts an application for each recognised link; a link that did not start stays in the box. */
export function useLinkLaunch({ text, open }: LaunchParts) {
  const store = useTasksStore()
  const profiles = useProfileStore()
  const { track } = useTracking()
  const isLaunching = ref(false)
  /** Set while the user first has to say who applies. */
  const waiting = ref<WebLaunchItem[] | null>(null)

  async function launch(items: WebLaunchItem[]): Promise<void> {
    const addresses = launchedAddresses(items)
    if (isLaunching.value || store.creatingTask || addresses.length === 0) return
    const profileId = profiles.currentProfileId
    isLaunching.value = true
    try {
      if (!(await isProfileReady(profileId))) {
        waiting.value = items
        return
      }
      await (addresses.length === 1
        ? launchOne(items, addresses[0]!, profileId)
        : launchMany(items, addresses, profileId))
      void useUserStore().fetchUserInfo()
    } finally {
      isLaunching.value = false
    }
  }

  async function launchOne(items: WebLaunchItem[], address: string, profileId: number | null) {
    const task = await store.createTask(address, undefined, profileId ?? undefined)
    if (!task) return
    take(items)
    open(task)
  }

  async function launchMany(items: WebLaunchItem[], addresses: string[], profileId: number | null) {
    const batchId = crypto.randomUUID()
    const facts = { batchId, requested: addresses.length }
    const { APPLICATION_BATCH_REQUESTED, APPLICATION_BATCH_RESULT } = TrackingEventType
    void track({
      eventType: APPLICATION_BATCH_REQUESTED,
      metadata: { ...facts, entry: 'paste' },
    })
    const result = await store
      .batchCreateTasks(addresses, profileId ?? undefined)
      .catch(() => undefined)
    const left = new Set(
      [...(result?.rejected ?? []), ...(result?.blocked ?? [])].map(({ url }) => url),
    )
    const accepted = result?.tasks.length ?? 0
    if (result) take(items.filter(({ applyUrl }) => !left.has(applyUrl)))
    const metadata = {
      ...facts,
      accepted,
      rejected: left.size,
      outcome: outcomeOf(accepted, left.size),
    }
    void track({ eventType: APPLICATION_BATCH_RESULT, value: accepted, metadata })
  }

  const outcomeOf = (accepted: number, rejected: number) => {
    if (accepted === 0) return rejected > 0 ? 'rejected' : 'failed'
    return rejected > 0 ? 'partial' : 'created'
  }

  /** Their links leave the box, the others stay for another try. */
  function take(items: WebLaunchItem[]): void {
    const gone = new Set(items.map(({ url }) => url))
    text.value = extractApplicationLinks(text.value)
      .filter((link) => !gone.has(link))
      .join('\n')
  }

  async function goOn(): Promise<void> {
    const items = waiting.value
    waiting.value = null
    if (items) await launch(items)
  }

  return { isLaunching, waiting, launch, goOn }
}
