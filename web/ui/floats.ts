import { onMounted, shallowRef, watch } from 'vue'

type FloatParts = typeof import('./float-parts')

const floats = shallowRef<FloatParts>()

async function loadFloats() {
  floats.value ??= await import('./float-parts')
}

/**
 * What menus, pop-overs and dialogs are made of once they are open. No page needs it for its first
 * picture, so it is fetched right after that. A failure shows when something is to open.
 */
export function useFloats(isOpen: () => boolean = () => false) {
  onMounted(() => loadFloats().catch(() => {}))
  watch(isOpen, async (open) => open && (await loadFloats()), { immediate: true })
  return floats
}
