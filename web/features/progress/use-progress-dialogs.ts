import { computed, ref, shallowRef } from 'vue'
import type { AgendaEntry, SavedPosition } from '@/web/features/positions'
import type { PreparationPlace } from '@/web/features/preparation'
import type { PositionEvent } from '@/web/model/position-event'

type Dialog =
  | { kind: 'position'; position?: SavedPosition }
  | { kind: 'event'; event?: PositionEvent; positionId?: number; day?: string }
  | { kind: 'preparation'; place: PreparationPlace }

/** One dialog at a time. The sheet with a position's details makes room for it and comes back. */
export function useProgressDialogs() {
  /** Stays while the dialog fades away. */
  const dialog = shallowRef<Dialog>()
  const isOpen = ref(false)
  const detailsId = ref<number>()
  const wantsDetails = ref(false)

  function show(next: Dialog): void {
    dialog.value = next
    isOpen.value = true
  }

  return {
    dialog,
    isOpen,
    detailsId,
    detailsOpen: computed({
      get: () => wantsDetails.value && !isOpen.value,
      set: (wanted) => void (wantsDetails.value = wanted),
    }),
    /** Where the keyboard goes when the details close, unless a dialog takes their place. */
    detailsCard: () =>
      isOpen.value
        ? null
        : document.querySelector<HTMLElement>(
            `[data-position-id="${detailsId.value}"] .ui-item-link`,
          ),
    showDetails({ id }: SavedPosition): void {
      detailsId.value = id
      wantsDetails.value = true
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
