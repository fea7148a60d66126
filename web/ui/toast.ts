import { shallowRef } from 'vue'

export interface ToastMore {
  description?: string
  /** At most one: a toast goes away by itself, so it must not be the only way to something */
  action?: { label: string; run: () => void }
  /** Milliseconds; Infinity keeps it until it is closed */
  duration?: number
  /** A toast with the id of one on the screen takes its place */
  id?: string
}

export type ToastKind = 'success' | 'error' | 'warning' | 'info' | 'loading'

/** A function's words follow what it reads for as long as the toast is on the screen. */
export type ToastTitle = string | (() => string)

export type ToastOrder = { id: string } & (
  | { kind: ToastKind; title: ToastTitle; more: ToastMore }
  | { kind: 'dismiss' }
)

/** Orders that UiToaster has not taken yet: its drawing code loads after the first page. */
export const toastOrders = shallowRef<readonly ToastOrder[]>([])

let count = 0

/** The last word on a toast counts. */
function place(order: ToastOrder) {
  toastOrders.value = [...toastOrders.value.filter(({ id }) => id !== order.id), order]
  return order.id
}

/** Equal words are on the screen once; an action belongs to its own toast, as words that change do. */
const idOf = (kind: ToastKind, title: ToastTitle, { id, action, description }: ToastMore) =>
  id ??
  (action || typeof title === 'function' ? `toast-${++count}` : [kind, title, description].join())

const order =
  (kind: ToastKind) =>
  (title: ToastTitle, more: ToastMore = {}) =>
    place({ id: idOf(kind, title, more), kind, title, more })

/** Each call answers the toast's id. */
export const toast = {
  success: order('success'),
  error: order('error'),
  warning: order('warning'),
  info: order('info'),
  loading: order('loading'),
  dismiss: (id: string) => void place({ id, kind: 'dismiss' }),
}
