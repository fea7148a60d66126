/** A part of the window, in its own pixels. */
export interface Area {
  top: number
  left: number
  w: number
  h: number
}

const GAP = 16
const POINTER = 240
const MARGIN = 20
/** Below that the button's own words stand where the pointer would. */
const LEAST_WIDTH = 640

/** What the pointer aims at: the button, or where it will be in the lit area. */
export function pointerTargetIn(hole: Area | null, button: Area | null): Area | null {
  if (button && button.w > 2 && button.h > 2) return button
  if (!hole || hole.w < 8 || hole.h < 8) return null
  const w = Math.min(200, 0.38 * hole.w)
  return {
    top: hole.top + 0.28 * hole.h,
    left: hole.left + hole.w - w - 0.06 * hole.w,
    w,
    h: Math.min(48, 0.42 * hole.h),
  }
}

/** Beside the target: after it where there is room, else before it; in a narrow window above. */
export function placePointer(target: Area, windowWidth: number) {
  const end = target.left + target.w
  const middle = target.top + target.h / 2
  if (end + GAP + POINTER <= windowWidth - MARGIN) {
    return { side: 'after', style: { top: middle, left: end + GAP } } as const
  }
  if (windowWidth >= LEAST_WIDTH) {
    return {
      side: 'before',
      style: { top: middle, right: windowWidth - target.left + GAP },
    } as const
  }
  return { side: 'above', style: { top: target.top - GAP, right: windowWidth - end } } as const
}
