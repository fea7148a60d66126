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

export type ToastOrder = { id: string } & (
  | { kind: ToastKind; title: string; more: ToastMore }
  | { kind: 'dismiss' }
)

/** Orders that UiToaster has not taken yet: its drawing code loads after the first page. */
export const toastOrders = shallowRef<readonly ToastOrder[]>([])

let count = 0

function order(kind: ToastKind) {
  return (title: string, more: ToastMore = {}) => {
    const id = more.id ?? `toast-${++count}`
    toastOrders.value = [...toastOrders.value, { id, kind, title, more }]
    return id
  }
}

/** Each call answers the toast's id. */
export const toast = {
  success: order('success'),
  error: order('error'),
  warning: order('warning'),
  info: order('info'),
  loading: order('loading'),
  dismiss(id: string) {
    toastOrders.value = [...toastOrders.value, { id, kind: 'dismiss' }]
  },
}
