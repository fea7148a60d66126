import { useEventListener } from '@vueuse/core'
import { computed, nextTick, ref, type ShallowRef, shallowRef, watch } from 'vue'
import { createFence } from '@/web/core/fence'
import type { StepId } from './demo-script'
import type { Area } from './spotlight'

interface SpotlightParts {
  /** The demonstration stands still until the user goes on. */
  isWaiting: () => boolean
  /** Something else lies over the page. */
  isCovered: () => boolean
  stepId: () => StepId
  panel: Readonly<
    ShallowRef<{
      guideActionCardRef: HTMLElement | null
      guidePrimaryButtonRef: HTMLElement | null
    } | null>
  >
}

const EDGE = 10

const areaOf = (element: Element): Area => {
  const { top, left, width, height } = element.getBoundingClientRect()
  return { top, left, w: width, h: height }
}

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve))

/** Where the user is to press, in each step until they wave it away. */
export function useGuideSpotlight({ isWaiting, isCovered, stepId, panel }: SpotlightParts) {
  const isDismissed = ref(false)
  const hole = shallowRef<Area | null>(null)
  const pointerTarget = shallowRef<Area | null>(null)
  const isDue = computed(() => isWaiting() && !isCovered())
  const isVisible = computed(() => isDue.value && !isDismissed.value)

  const looks = createFence()
  async function measure(): Promise<void> {
    const current = looks.enter()
    await nextTick()
    // The panel has laid itself out by then.
    await nextFrame()
    await nextFrame()
    if (!current()) return
    const { guideActionCardRef: card, guidePrimaryButtonRef: button } = panel.value ?? {}
    const lit = isVisible.value && card ? areaOf(card) : null
    hole.value = lit && {
      top: lit.top - EDGE,
      left: lit.left - EDGE,
      w: lit.w + 2 * EDGE,
      h: lit.h + 2 * EDGE,
    }
    pointerTarget.value = lit && button ? areaOf(button) : null
  }

  watch(stepId, () => (isDismissed.value = false))
  watch([isVisible, stepId], measure, { immediate: true })
  useEventListener(window, 'resize', measure)

  return {
    isVisible,
    hole,
    pointerTarget,
    measure,
    canShowAgain: computed(() => isDue.value && isDismissed.value),
    dismiss: () => void (isDismissed.value = true),
    showAgain: () => void (isDismissed.value = false),
  }
}
