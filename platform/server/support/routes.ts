import { resource } from '@/platform/server/http/resource'
import { feedbackCalls, feedbackPushes } from '@/web/model/calls/feedback'
import { noticeCalls } from '@/web/model/calls/notices'

const REPLY_TIME = 10_000

export const feedbackRoutes = resource(feedbackCalls, ({ store, clock, later, events }) => {
  const { feedback } = store
  const now = () => new Date(clock.now()).toISOString()

  const say = (role: 'user' | 'admin', content: string) => ({
    id: store.nextId(),
    role,
    content,
    createdAt: now(),
  })

  /** Plays the operator. */
  const planReply = later.deed('feedback.reply', (id) => {
    const thread = feedback.find(id)
    if (!thread) return
    const answer = say('admin', '已收到你的反馈，感谢告诉我们。（本地服务自动回复）')
    const answered = feedback.change(thread, {
      messages: [...thread.messages, answer],
      status: 'resolved',
      unread: true,
    })
    events.push(thread.uid, feedbackPushes.replied, answered)
  })

  return {
    submit({ uid, body: { content, page } }) {
      const known = { status: 'open' as const, messages: [], unread: false, createdAt: now() }
      const thread = feedback.put({ uid, content, page, ...known })
      planReply(REPLY_TIME, thread)
      return { id: thread.id }
    },
    list: ({ uid }) => ({ items: feedback.of(uid).toReversed() }),
    reply({ uid, id, body: { content } }) {
      const thread = feedback.own(uid, id)
      const messages = [...thread.messages, say('user', content)]
      return feedback.change(thread, { messages, status: 'open' })
    },
    markRead: ({ uid, id }) => void feedback.change(feedback.own(uid, id), { unread: false }),
  }
})

export const noticeRoutes = resource(noticeCalls, ({ store: { unreadNotices } }) => ({
  unread: ({ uid }) => ({ items: unreadNotices.of(uid) }),
  markRead: ({ uid, id }) => unreadNotices.drop(unreadNotices.own(uid, id)),
}))
