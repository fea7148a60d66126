import { type Ref, ref, watch } from 'vue'

/**
 * Key for the portal of what covers the page. Every opening puts it at the document's end anew, so
 * that what comes up last lies over what is open already.
 */
export function usePlaceOnTop(open: Readonly<Ref<boolean>>): Readonly<Ref<number>> {
  const openings = ref(0)
  watch(open, (isOpen) => {
    if (isOpen) openings.value++
  })
  return openings
}
