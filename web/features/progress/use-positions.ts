import { onScopeDispose, ref, shallowReactive, shallowRef } from 'vue'
import { isCancelled, isUnanswered } from '@/web/core/api/api-error'
import { openConfirmDialog } from '@/web/core/dialogs/open-confirm-dialog'
import { tellInPlace, wasShown } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import { useUserStore } from '@/web/core/session/user-store'
import {
  type AgendaEntry,
  isSaved,
  positionApi,
  positionEventApi,
  type SavedPosition,
} from '@/web/features/positions'
import type { TrackedPosition } from '@/web/model/applications/position'
import type { PositionEvent } from '@/web/model/applications/position-event'
import { findSubStatus, type PositionSubStatus } from '@/web/model/applications/position-stage'
import { toast } from '@/web/ui/toast'

/** The client has told of most failures by the time they come here. */
function tellOnce(error: unknown, failure: string): void {
  if (!wasShown(error) && !isCancelled(error)) toast.error(failure)
}

/**
 * The user's positions and events while the page is open. Changes count up: an answer to an earlier
 * question never undoes a newer change.
 */
export function usePositions() {
  const user = useUserStore()
  const loads = createFence(() => user.account)
  onScopeDispose(() => loads.enter())

  const positions = shallowRef<SavedPosition[]>([])
  const events = shallowRef<PositionEvent[]>([])
  const loading = ref(true)
  const loaded = ref(false)
  const loadError = ref('')
  /** Being moved or removed. */
  const busy = shallowReactive(new Set<number>())
  const eventBusy = ref(false)
  /** Counts what the timeline must be read again for. */
  const version = ref(0)

  let changes = 0
  const changedAt = new Map<number, number>()
  const removed = new Set<number>()
  let eventsChangedAt = 0

  const noteChange = (id: number) => void changedAt.set(id, ++changes)
  const noteEventChange = () => void (eventsChangedAt = ++changes)

  async function read(silent = false): Promise<void> {
    const current = loads.join()
    const since = changes
    const [stored, storedEvents] = await Promise.all([
      positionApi.list({}, { silent }),
      positionEventApi.list({}, { silent }),
    ])
    if (!current()) return
    const isNewerHere = ({ id }: SavedPosition) => busy.has(id) || (changedAt.get(id) ?? 0) > since
    const kept = positions.value.filter(isNewerHere)
    const keptIds = new Set(kept.map(({ id }) => id))
    const taken = stored.filter(isSaved).filter(({ id }) => !keptIds.has(id) && !removed.has(id))
    positions.value = [...taken, ...kept]
    if (eventsChangedAt <= since) events.value = storedEvents
    version.value++
    loaded.value = true
  }

  async function load(): Promise<void> {
    const current = loads.enter()
    loading.value = true
    loadError.value = ''
    try {
      await read()
    } catch (failure) {
      if (current()) loadError.value = tellInPlace(failure, '暂时无法加载求职进度，请重试。')
    } finally {
      if (current()) loading.value = false
    }
  }

  function put(position: SavedPosition): void {
    positions.value = positions.value.map((known) => (known.id === position.id ? position : known))
  }

  type Change = (options: { failure: string }) => Promise<void>

  async function changing(id: number, change: Change, failure: string) {
    if (busy.has(id)) return
    busy.add(id)
    noteChange(id)
    let isOpen = false
    try {
      await change({ failure })
    } catch (error) {
      tellOnce(error, failure)
      isOpen = isUnanswered(error)
    } finally {
      noteChange(id)
      busy.delete(id)
    }
    // The server may have done it all the same.
    if (isOpen) await read(true).catch(() => {})
  }

  const move = ({ id }: SavedPosition, subStatus: PositionSubStatus): Promise<void> =>
    changing(
      id,
      async (options) => {
        const { stage: status, label } = findSubStatus(subStatus)
        const moved = await positionApi.move({ id, body: { status, subStatus } }, options)
        if (isSaved(moved)) put(moved)
        version.value++
        toast.success(`已更新为「${label}」`)
      },
      '状态更新失败，原状态已保留，请重试',
    )

  /** True when it is gone. */
  async function remove({ id }: SavedPosition): Promise<boolean> {
    const take: Change = async (options) => {
      await positionApi.remove({ id }, options)
      removed.add(id)
      positions.value = positions.value.filter((position) => position.id !== id)
      events.value = events.value.filter(({ positionId }) => positionId !== id)
      noteEventChange()
      toast.success('已移出求职进度')
    }
    await changing(id, take, '移出失败，请重试')
    return removed.has(id)
  }

  /** What the position form has saved. */
  function takePosition(position: TrackedPosition, added: boolean): void {
    if (!isSaved(position)) return
    noteChange(position.id)
    version.value++
    if (!added) {
      put(position)
      toast.success('已保存')
      return
    }
    const others = positions.value.filter(({ id }) => id !== position.id)
    const isKnown = others.length < positions.value.length
    removed.delete(position.id)
    positions.value = [position, ...others]
    loaded.value = true
    toast.success(isKnown ? '这个岗位已经在进度里了' : '岗位已加入求职进度')
  }

  /** Whatever is planned for a position, or noted, is news of it. */
  function touch(id: number): void {
    const updatedAt = new Date()
    positions.value = positions.value.map((one) => (one.id === id ? { ...one, updatedAt } : one))
    version.value++
  }

  function putEvent(event: PositionEvent): void {
    touch(event.positionId)
    noteEventChange()
    const isKnown = events.value.some(({ id }) => id === event.id)
    events.value = isKnown
      ? events.value.map((known) => (known.id === event.id ? event : known))
      : [...events.value, event]
  }

  /** What the event dialog has saved. */
  function takeEvent(event: PositionEvent): void {
    putEvent(event)
    toast.success('日程已保存')
  }

  async function changingEvent(change: Change, failure: string): Promise<void> {
    if (eventBusy.value) return
    eventBusy.value = true
    noteEventChange()
    try {
      await change({ failure })
    } catch (error) {
      tellOnce(error, failure)
    } finally {
      eventBusy.value = false
    }
  }

  async function toggleEvent({ event, position, completed }: AgendaEntry): Promise<void> {
    if (!event) return
    const toggle: Change = async (options) => {
      const parts = { id: position.id, eventId: event.id, body: { completed: !completed } }
      putEvent(await positionEventApi.complete(parts, options))
      toast.success(completed ? '已重新打开安排' : '已完成，可在编辑中记录复盘')
    }
    await changingEvent(toggle, '更新失败，请重试')
  }

  async function removeEvent({ event, position, title }: AgendaEntry): Promise<void> {
    if (!event || eventBusy.value) return
    const question = { title: '删除安排', confirmText: '删除', variant: 'destructive' } as const
    if (!(await openConfirmDialog(`删除「${title}」及其复盘备注？`, question))) return
    const take: Change = async (options) => {
      await positionEventApi.remove({ id: position.id, eventId: event.id }, options)
      touch(position.id)
      noteEventChange()
      events.value = events.value.filter(({ id }) => id !== event.id)
      toast.success('安排已删除')
    }
    await changingEvent(take, '删除失败，请重试')
  }

  return {
    positions,
    events,
    loading,
    loaded,
    loadError,
    busy,
    eventBusy,
    version,
    load,
    touch,
    move,
    remove,
    takePosition,
    takeEvent,
    toggleEvent,
    removeEvent,
  }
}

export type Positions = ReturnType<typeof usePositions>
