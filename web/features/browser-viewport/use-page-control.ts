import { computed, type Ref, ref, shallowRef, watch } from 'vue'
import {
  type BrowserStream,
  createBrowserInputQueue,
  isUserGestureAction,
} from '@/web/features/browser-stream'
import type { PageInputAction } from '@/web/model/browsers/page-input'
import {
  type PageFrameMeta,
  type PageStreamRequest,
  PageStreamState,
} from '@/web/model/browsers/page-stream'
import { classifyInputError, isNavigation, mergeActions, mergeKey } from './input-rules'
import { useNotice } from './use-notice'

interface ControlParts {
  stream: BrowserStream
  frame: Readonly<Ref<PageFrameMeta | null>>
  isAllowed: () => boolean
  /** Releases the pointer: what it was pressed on may be gone. */
  letGo: () => void
  interacted: () => void
  failed: () => void
}

interface PageInput {
  action: PageInputAction
  pageToken: string
  isRelease: boolean
  isCurrent: () => boolean
}

const PATIENCE = 8_000
const NAVIGATION_PATIENCE = 25_000
const AT_ONCE = 4

/** What the user does in the remote page, and whether it can be done now. */
export function usePageControl(parts: ControlParts) {
  const { stream, frame, isAllowed, letGo, interacted, failed } = parts
  const page = shallowRef<PageStreamState | null>(null)
  const isNavigating = ref(false)
  const { notice, note, forgetNotice } = useNotice()
  /** The page that was said to be gone, until the next one is seen. */
  let goneToken: string | null = null

  const isControlled = computed(
    () => stream.isLive.value && page.value?.controlled === true && frame.value !== null,
  )
  const canInteract = computed(() => isControlled.value && isAllowed())
  /** The picture shows the page that input would reach. */
  const isInStep = computed(
    () => stream.isLive.value && page.value?.pageToken === frame.value?.pageToken,
  )
  const canInput = computed(() => canInteract.value && isInStep.value && !isNavigating.value)

  function noteLag(): void {
    if (canInteract.value && !isNavigating.value && !stream.alert.value) {
      note('画面正在更新，请稍候再操作…')
    }
  }

  const queue = createBrowserInputQueue<PageInput>(
    deliver,
    (last, next) => {
      const action = last.isCurrent() ? mergeActions(last.action, next.action) : undefined
      return action && { ...next, action }
    },
    AT_ONCE,
  )

  /** A release goes its way even when nothing else does: no button may stay pressed. */
  function act(
    action: PageInputAction,
    { pageToken = frame.value?.pageToken, isRelease = false } = {},
  ): void {
    if (pageToken === undefined || (!isRelease && !canInput.value)) {
      noteLag()
      return
    }
    const key = mergeKey(action)
    const input = { action, pageToken, isRelease, isCurrent: stream.whileConnected() }
    if (queue.enqueue(input, key && `${pageToken}:${key}`, isRelease)) {
      if (isNavigation(action)) isNavigating.value = true
    } else {
      stream.alert.value = '操作过于密集，本次未发送，请稍候重试'
      letGo()
    }
  }

  async function deliver({ action, pageToken, isRelease, isCurrent }: PageInput): Promise<void> {
    // What was done in time counts, although nothing more may be done by now.
    const isShown = isControlled.value && isInStep.value && frame.value?.pageToken === pageToken
    const isWanted = isCurrent() && stream.isOpen() && (isShown || isRelease)
    if (isWanted) {
      if (isUserGestureAction(action)) interacted()
      const write = (seq: number) =>
        ({ t: 'input', seq, pageToken, action }) satisfies PageStreamRequest
      const patience = isNavigation(action) ? NAVIGATION_PATIENCE : PATIENCE
      const outcome = await stream.ask(write, patience)
      if (!outcome || !isCurrent()) return
      if (outcome.ok) stream.alert.value = ''
      else if (!isRelease) tell(outcome.message, action, pageToken)
    }
    if (isNavigation(action) && isCurrent()) isNavigating.value = false
  }

  function tell(message: string, action: PageInputAction, pageToken: string): void {
    const kind = classifyInputError(message, action, pageToken, frame.value?.pageToken)
    if (kind === 'ignore') return
    goneToken = kind === 'page_changed' ? pageToken : null
    stream.alert.value = message
    failed()
    letGo()
  }

  watch(
    () => frame.value?.pageToken,
    (token) => {
      if (goneToken === null || goneToken === token) return
      goneToken = null
      stream.alert.value = ''
    },
  )
  watch(canInteract, (can) => {
    if (!can) letGo()
  })
  watch(isInStep, (is) => {
    if (is) forgetNotice()
  })

  return {
    page,
    isNavigating,
    notice,
    canInteract,
    isInStep,
    canInput,
    noteLag,
    act,
    /** Inputs that wait or are on their way. */
    backlog: queue.size,
    delivered: queue.delivered,
    /** The view is being left: what waits for earlier answers goes without them. */
    sendWaiting(): void {
      for (const { action, pageToken, isCurrent } of queue.takeWaiting())
        if (isCurrent()) stream.send({ t: 'input', seq: stream.nextNumber(), pageToken, action })
    },
    take(message: unknown): void {
      const state = PageStreamState.safeParse(message).data
      if (state) page.value = state
    },
    /** Nothing is known of the page until the next connection tells. */
    reset(): void {
      page.value = null
      isNavigating.value = false
      goneToken = null
    },
  }
}
export type PageControl = ReturnType<typeof usePageControl>
