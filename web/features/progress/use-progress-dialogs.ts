import { computed, ref, shallowRef, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import type { AgendaEntry, SavedPosition } from '@/web/features/positions'
import type { PreparationPlace } from '@/web/features/preparation'
import type { PositionEvent } from '@/web/model/applications/position-event'

type Dialog =
  | { kind: 'position'; position?: SavedPosition }
  | { kind: 'event'; event?: PositionEvent; positionId?: number; day?: string }
  | { kind: 'preparation'; place: PreparationPlace }

/** One dialog at a time. The sheet with a position's details makes room for it and comes back. */
export function useProgressDialogs() {
  /** Stays while the dialog fades away. */
  const dialog = shallowRef<Dialog>()
  const isOpen = ref(false)

  /** The address names the position of the details: the way back leads out of them, not of the page. */
  const route = useRoute()
  const router = useRouter()
  const wantedId = computed(() => Number(route.query['position']) || undefined)
  /** Stays while they fade away. */
  const detailsId = ref<number>()
  watch(wantedId, (id) => (detailsId.value = id ?? detailsId.value), { immediate: true })

  function closeDetails(): void {
    if (wantedId.value === undefined) return
    const { position: _, ...query } = route.query
    // Opened from this very page: the next step back leads on, not here once more.
    if (history.state?.back === router.resolve({ query }).fullPath) router.back()
    else void router.replace({ query })
  }

  function show(next: Dialog): void {
    dialog.value = next
    isOpen.value = true
  }

  return {
    dialog,
    isOpen,
    detailsId,
    detailsOpen: computed({
      get: () => wantedId.value !== undefined && !isOpen.value,
      set: (wanted) => wanted || closeDetails(),
    }),
    /** Where the keyboard goes when the details close, unless a dialog takes their place. */
    detailsCard: () =>
      isOpen.value
        ? null
        : document.querySelector<HTMLElement>(
            `[data-position-id="${detailsId.value}"] .ui-item-link`,
          ),
    showDetails({ id }: SavedPosition): void {
      void router.push({ query: { ...route.query, position: id } })
    },
    addPosition: () => show({ kind: 'position' }),
    editPosition: (position: SavedPosition) => show({ kind: 'position', position }),
    addEvent: (known: { positionId?: number; day?: string }) => show({ kind: 'event', ...known }),
    /** A deadline is changed where it stands: in its position. */
    editEntry({ event, position }: AgendaEntry): void {
      show(event ? { kind: 'event', event } : { kind: 'position', position })
    },
    prepare({ event, position }: AgendaEntry): void {
      if (event) show({ kind: 'preparation', place: { id: position.id, eventId: event.id } })
    },
  }
}
