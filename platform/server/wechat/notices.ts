import type { ServerParts } from '@/platform/server/parts'
import type { StoredTask } from '@/platform/server/tasks/kinds'

/** What the official account writes to its followers about. */
export const noticeTitles = {
  completed: '网申提交成功',
  paused: '网申待处理',
  failed: '网申失败',
  login: '登录成功',
}
type NoticeKind = keyof typeof noticeTitles

export interface WechatNotice {
  uid: number
  kind: NoticeKind
  text: string
  /** The page that it leads to. */
  path: string
}

const MOST = 30

/** Newest first; nothing for who doesn't follow the account or has switched its notices off. */
export function notify({ store, state }: Pick<ServerParts, 'store' | 'state'>, one: WechatNotice) {
  const wechat = store.accounts.find(one.uid)?.wechat
  if (!wechat?.subscribed || !wechat.notifications) return
  state.wechatNotices = [one, ...state.wechatNotices].slice(0, MOST)
}

function kindOf({ status, attention, submissionConfirmation, closedReason }: StoredTask) {
  if (status === 'SUCCEEDED') return 'completed'
  if (status === 'IDLE' && (attention ?? submissionConfirmation)) return 'paused'
  return status === 'CLOSED' && closedReason === 'error' ? 'failed' : null
}

/** Writes when an application has come to an end or waits for its user: once for each time. */
export function notifyOfTasks(parts: Pick<ServerParts, 'store' | 'state' | 'tasks'>): void {
  const told = new Map<string, string>()
  parts.tasks.onUpdate((task) => {
    const { id, uid, attention, submissionConfirmation, company, jobPosition, url } = task
    const kind = kindOf(task)
    const reason = [kind, attention?.id, submissionConfirmation?.id].join()
    if (!kind) told.delete(id)
    if (!kind || told.get(id) === reason) return
    told.set(id, reason)
    const text = [company, jobPosition].filter(Boolean).join(' - ') || (url ?? '网申')
    notify(parts, { uid, kind, text, path: `/dashboard/apply/${id}` })
  })
}
