import type { FeedbackThread } from '@/web/model/accounts/feedback'

const format = new Intl.DateTimeFormat('zh-CN', {
  month: 'numeric',
  day: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
})

export const feedbackTime = (at: string): string => format.format(new Date(at))

export const feedbackStatusText = ({ status }: Pick<FeedbackThread, 'status'>): string =>
  status === 'open' ? '等待回复' : '已回复'

/** The newest word of a thread, as its list shows it. */
export function lastWord({ messages }: Pick<FeedbackThread, 'messages'>): string {
  const last = messages.at(-1)
  if (!last) return '已收到，等待回复'
  return `${last.role === 'admin' ? '岚舟' : '我'}：${last.content}`
}
