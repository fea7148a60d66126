import { useEventListener } from '@vueuse/core'
import { onScopeDispose, type Ref } from 'vue'
import { toast } from '@/web/ui/toast'

const LONG_ENOUGH = 15_000
const TEXT =
  'textarea, [contenteditable=true], input:not([type=checkbox], [type=range], [type=color])'

interface Drop {
  restore: () => void
  /** Until when Ctrl+Z means it */
  until: number
}

/** The way back from what one press has dropped: on its message, and by Ctrl+Z outside any text. */
export function useTakeBack() {
  const drops = new Map<string, Drop>()

  function takeBack(id: string): void {
    const drop = drops.get(id)
    drops.delete(id)
    toast.dismiss(id)
    drop?.restore()
  }

  function offer(title: string, restore: () => void, until = Infinity): void {
    const run = () => takeBack(id)
    const id = toast.info(title, { duration: LONG_ENOUGH, action: { label: '撤销', run } })
    drops.set(id, { restore, until })
  }

  /** Takes an entry out of a list, which may be another one by the time the entry comes back. */
  function dropEntry<Entry>(
    list: () => Entry[],
    index: number,
    name: string,
    changed = () => {},
  ): void {
    const dropped = list().splice(index, 1)
    changed()
    offer(`已删除${name}`, () => {
      list().splice(index, 0, ...dropped)
      changed()
    })
  }

  /** A résumé has taken another's place: whichever gives way can come back, until one has worked on. */
  function offerFormer<Value>(news: string, place: Ref<Value>, former: Value): void {
    const restore = () => {
      const now = place.value
      place.value = former
      offerFormer('已接回先前的编辑', place, now)
    }
    offer(news, restore, Date.now() + LONG_ENOUGH)
  }

  function forget(): void {
    for (const id of drops.keys()) toast.dismiss(id)
    drops.clear()
  }

  useEventListener(document, 'keydown', (event) => {
    const isUndo = (event.ctrlKey || event.metaKey) && !event.shiftKey && event.code === 'KeyZ'
    const last = [...drops].findLast(([, { until }]) => Date.now() < until)?.[0]
    if (!isUndo || !last || (event.target as Element).closest?.(TEXT)) return
    event.preventDefault()
    takeBack(last)
  })
  // Browsers take back the page's last typing, in whatever text that was.
  useEventListener(
    document,
    'beforeinput',
    (event) => {
      const isHistory = event.inputType === 'historyUndo' || event.inputType === 'historyRedo'
      if (!isHistory || event.target === document.activeElement) return
      event.preventDefault()
      event.stopPropagation()
    },
    { capture: true },
  )
  onScopeDispose(forget)

  return { offer, dropEntry, offerFormer, forget }
}
