import type { Rectangle } from '@/platform/shell'
import type { TaskTab } from '@/src/main/tasks'

const clamp = (value: number, most: number) => Math.min(Math.max(value, 0), most)
const sides = ['x', 'y', 'width', 'height'] as const

/** What a page reports as a place for a view, cut to the window's content. */
export function safeBounds(value: unknown, width: number, height: number): Rectangle | null {
  if (typeof value !== 'object' || value === null) return null
  const given = value as Partial<Record<keyof Rectangle, unknown>>
  const [left, top, wide, high] = sides.map((side) => given[side])
  if (!isFinite(left) || !isFinite(top) || !isFinite(wide) || !isFinite(high)) return null
  const x = clamp(Math.round(left), width)
  const y = clamp(Math.round(top), height)
  return {
    x,
    y,
    width: clamp(Math.round(wide), width - x),
    height: clamp(Math.round(high), height - y),
  }
}

const isFinite = (value: unknown): value is number => Number.isFinite(value)

export const hasArea = (bounds: Rectangle | null | undefined): bounds is Rectangle =>
  !!bounds && bounds.width > 0 && bounds.height > 0

export function placeTabView(
  tab: Pick<TaskTab, 'view' | 'deliveredBounds'>,
  bounds: Rectangle | null,
  visible: boolean,
): void {
  const { view, deliveredBounds } = tab
  if (bounds) view.bounds = bounds
  const current = bounds ?? view.bounds
  const isStale = !deliveredBounds || sides.some((side) => deliveredBounds[side] !== current[side])
  const isDue = isStale && hasArea(current)
  // A hidden view never tells its page a new size, so it is shown for one turn of the loop.
  if (!visible && isDue) {
    view.visible = true
    view.visible = false
  }
  view.visible = visible
  if (visible || isDue) tab.deliveredBounds = { ...current }
}
