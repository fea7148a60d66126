import { z } from 'zod'
import {
  feedbackChannel,
  FeedbackCreate,
  feedbackEvents,
  FeedbackReply,
  FeedbackThread,
} from '@/web/model/feedback'
import { PositiveInt } from '@/web/model/field-types'
import { UserNotice } from '@/web/model/notice'
import { answer, done, ownedRecord, readBody } from './envelope'
import { signedIn, type Resource } from './parts'

const REPLY_TIME = 10_000

export const supportRoutes: Resource = (api, parts) => {
  const { state, clock, events } = parts
  const now = () => new Date(clock.now()).toISOString()
  const threadOf = (uid: number, id: string) =>
    ownedRecord(state.feedback, uid, id, '反馈不存在或已删除')

  /** Plays the operator. */
  function reply(id: number) {
    const thread = state.feedback.get(id)
    if (!thread) return
    const content = '已收到你的反馈，感谢告诉我们。（本地服务自动回复）'
    thread.messages.push({ id: state.nextId(), role: 'admin', content, createdAt: now() })
    Object.assign(thread, { status: 'resolved', unread: true })
    events.publish(
      thread.uid,
      feedbackChannel,
      feedbackEvents.replied,
      FeedbackThread.parse(thread),
    )
  }

  api.post('/feedback', async (c) => {
    const { uid } = signedIn(c, parts)
    const { content, page } = await readBody(c, FeedbackCreate)
    const id = state.nextId()
    const known = { page, status: 'open' as const, messages: [], unread: false, createdAt: now() }
    state.feedback.set(id, { id, uid, content, ...known })
    clock.after(REPLY_TIME, () => reply(id))
    return answer(c, z.object({ id: PositiveInt }), { id })
  })
  api.get('/feedback/mine', (c) => {
    const { uid } = signedIn(c, parts)
    const items = [...state.feedback.values()].filter((thread) => thread.uid === uid).toReversed()
    return answer(c, z.object({ items: z.array(FeedbackThread) }), { items })
  })
  api.post('/feedback/:id/messages', async (c) => {
    const thread = threadOf(signedIn(c, parts).uid, c.req.param('id'))
    const { content } = await readBody(c, FeedbackReply)
    thread.messages.push({ id: state.nextId(), role: 'user', content, createdAt: now() })
    thread.status = 'open'
    return answer(c, FeedbackThread, thread)
  })
  api.post('/feedback/:id/read', (c) => {
    threadOf(signedIn(c, parts).uid, c.req.param('id')).unread = false
    return done(c)
  })

  api.get('/notices/unread', (c) => {
    const { uid } = signedIn(c, parts)
    const items = [...state.unreadNotices.values()].filter((notice) => notice.uid === uid)
    return answer(c, z.object({ items: z.array(UserNotice) }), { items })
  })
  api.post('/notices/:id/read', (c) => {
    const { uid } = signedIn(c, parts)
    const notice = ownedRecord(state.unreadNotices, uid, c.req.param('id'), '通知不存在或已读')
    state.unreadNotices.delete(notice.id)
    return done(c)
  })
}
