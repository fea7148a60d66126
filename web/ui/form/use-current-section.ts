import { useIntersectionObserver } from '@vueuse/core'
import { computed, nextTick, ref, type Ref, shallowRef, watch } from 'vue'
import { gentleScroll } from '@/web/ui/scroll-behaviour'

/** Follows which section of a long page is being read; each stands in the page with its key as id. */
export function useCurrentSection(keys: Readonly<Ref<readonly string[]>>, prefix = 'section-') {
  const current = ref(keys.value[0] ?? '')
  const elements = shallowRef<HTMLElement[]>([])
  const find = (key: string) => document.getElementById(prefix + key)

  watch(
    keys,
    async () => {
      await nextTick()
      elements.value = keys.value.map(find).filter((element) => element !== null)
    },
    { immediate: true },
  )

  useIntersectionObserver(
    computed(() => elements.value),
    (entries) => {
      const entered = entries.findLast(({ isIntersecting }) => isIntersecting)
      if (entered) current.value = entered.target.id.slice(prefix.length)
    },
    // Only what has reached the top of the window is being read.
    { rootMargin: '0px 0px -84% 0px', threshold: 0 },
  )

  /** Call it once the section stands in the page: a folded group opens first. */
  async function goTo(key: string) {
    current.value = key
    await nextTick()
    find(key)?.scrollIntoView({ block: 'start', behavior: gentleScroll() })
  }

  return { current, goTo }
}
