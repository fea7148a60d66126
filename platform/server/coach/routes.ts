import { resource } from '@/platform/server/http/resource'
import { coachCalls } from '@/web/model/calls/coach'

const MESSAGES = 60
const SESSIONS = 20

export const coachRoutes = resource(coachCalls, ({ store, coach }) => {
  const { sessions } = coach
  const own = (uid: number, id: string) => store.coachSessions.own(uid, id)

  return {
    messages({ uid, query: { before, sessionId } }) {
      const session = sessionId ? own(uid, sessionId) : sessions.current(uid)
      const all = sessions.messagesOf(session)
      const place = before ? all.findIndex(({ id }) => id === before) : -1
      const earlier = place < 0 ? all : all.slice(0, place)
      return {
        session,
        messages: earlier.slice(-MESSAGES),
        hasMore: earlier.length > MESSAGES,
      }
    },
    sessions({ uid, query: { before } }) {
      const all = sessions.history(uid)
      const start = before ? all.findIndex(({ id }) => id === before) + 1 : 0
      return {
        sessions: all.slice(start, start + SESSIONS),
        hasMore: all.length > start + SESSIONS,
      }
    },
    create: ({ uid }) => sessions.open(uid),
    rename: ({ uid, id, body: { title } }) =>
      sessions.update(own(uid, id), { title, isRenamed: true }),
    say({ uid, body: { message, clientMessageId, sessionId } }) {
      const shown = sessionId ? own(uid, sessionId) : sessions.current(uid)
      return coach.say(shown, { id: `${uid}:${clientMessageId}`, text: message })
    },
    stop: ({ uid, query: { sessionId } }) => coach.stop(own(uid, sessionId)),
  }
})
