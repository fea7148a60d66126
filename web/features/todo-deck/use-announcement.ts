import { refDebounced } from '@vueuse/core'
import { type Ref, ref, watch } from 'vue'
import { type DeckEntry, entryTexts } from './deck-entries'

/**
 * What a screen reader is told while the focus is elsewhere: that the deck has opened, and each new
 * to-do once. `isAsked`: the user has opened it, and the focus moves there.
 */
export function useAnnouncement(
  entries: Readonly<Ref<DeckEntry[]>>,
  isOpen: Readonly<Ref<boolean>>,
  isAsked: () => boolean,
) {
  const words = ref('')
  const told = new Set<string>()

  const weigh = ([all, open]: [DeckEntry[], boolean], [, wasOpen]: unknown[]) => {
    const fresh = all.filter(({ key }) => !told.has(key))
    for (const { key } of fresh) told.add(key)
    if (!open || isAsked()) words.value = ''
    else if (fresh[0]) {
      const { label, title } = entryTexts(fresh[0])
      const more = fresh.length > 1 ? `，另有 ${fresh.length - 1} 项` : ''
      words.value = `待你处理：${label}，${title}${more}`
    } else if (!wasOpen) words.value = `还有 ${all.length} 项待你处理`
  }
  watch([entries, isOpen], weigh, { immediate: true })

  // What changes in the same moment as the dialog opens is not read aloud.
  return refDebounced(words, 200)
}
