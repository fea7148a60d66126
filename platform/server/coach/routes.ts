import { Refusal } from '@/platform/server/http/envelope'
import { resource } from '@/platform/server/http/resource'
import { streamOffers } from '@/platform/server/task-browsers/routes'
import { checkAnswers } from '@/platform/server/tasks/routes'
import { formatQuestionAnswers, type QuestionReply } from '@/web/model/agents/question'
import { collectQuestionCards } from '@/web/model/agents/question-cards'
import type { TaskMessage } from '@/web/model/applications/task-message'
import { coachBrowserCalls, coachCalls } from '@/web/model/calls/coach'
import type { StoredCoachSession } from './kinds'
import { NO_BROWSER } from './sessions'

const MESSAGES = 60
const SESSIONS = 20

function readAnswer(messages: readonly TaskMessage[], { callId, answers: given }: QuestionReply) {
  const card = collectQuestionCards(messages).find((one) => one.callId === callId)
  if (!card) throw new Refusal(422, '这个问题已经不在了，请直接回复助手')
  // The assistant has acted on what was answered first, in another tab perhaps.
  if (card.state === 'answered') throw new Refusal(409, '这个问题已经回答过了')
  const answers = checkAnswers(card.questions, given)
  return {
    text: formatQuestionAnswers(card.questions, answers),
    questionReply: { callId, answers },
  }
}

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
    say({ uid, body: { message: text, clientMessageId, sessionId, questionReply } }) {
      const shown = sessionId ? own(uid, sessionId) : sessions.current(uid)
      const id = `${uid}:${clientMessageId}`
      // The answers alone are the user's words, so the card has to be the agent's own.
      const isNew = !store.coachMessages.find(id)
      const answer = isNew && questionReply && readAnswer(sessions.messagesOf(shown), questionReply)
      return coach.say(shown, { id, text, ...answer })
    },
    stop: ({ uid, query: { sessionId } }) => coach.stop(own(uid, sessionId)),
  }
})

export const coachBrowserRoutes = resource(coachBrowserCalls, (parts) => {
  const { store, coach } = parts
  const own = ({ uid, id }: { uid: number; id: string }) => store.coachSessions.own(uid, id)
  const stateOf = (call: { uid: number; id: string }) => own(call).browser ?? NO_BROWSER
  const offer = streamOffers(parts, coach.browsers)

  const actions: Record<string, (session: StoredCoachSession) => unknown> = {
    takeover: (session) => coach.takeOver(session),
    resume: ({ id }) => coach.sessions.noteBrowser(id, { mode: 'agent', reason: null }),
    close: (session) => coach.closeBrowser(session),
  }

  return {
    read: stateOf,
    async act({ action, ...call }) {
      const act = Object.hasOwn(actions, action) ? actions[action] : undefined
      if (!act) throw new Refusal(404, '请求的资源不存在')
      await act(own(call))
      return stateOf(call)
    },
    async startDesktop(call) {
      await coach.browsers.reach(own(call))
    },
    async offerStream(call) {
      own(call)
      return offer(call)
    },
    reportStream: (call) => void own(call),
  }
})
