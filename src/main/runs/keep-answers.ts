import { profileText, type Server } from '@/src/main/account'
import {
  addMessage,
  type ClientState,
  type DesktopTask,
  finishedTask,
  ownsTask,
} from '@/src/main/tasks'
import {
  formatQuestionAnswers,
  type QuestionAnswer,
  questionSubject,
} from '@/web/model/agents/question'
import { collectQuestionCards, type QuestionBatch } from '@/web/model/agents/question-cards'
import { spokenReply } from '@/web/model/agents/spoken-reply'
import { answerWith, type KeptFact, keptFactsIn } from '@/web/model/applications/kept-facts'
import { agentCalls } from '@/web/model/calls/agents'
import { callPath } from '@/web/model/calls/call-path'
import { queueMessage } from './queue-message'

const saidIn = ({ messages }: DesktopTask) =>
  messages.flatMap(({ role, text, content = { type: 'text' as const, text } }) => ({
    role,
    content,
  }))
const cardsOf = (task: DesktopTask) => collectQuestionCards(saidIn(task))

/** What its user writes to an application that waits for one answer. */
export function replyIn(task: DesktopTask, words: string) {
  const isWaiting = task.kind === 'application' && task.epoch === null && !task.todo
  const reply = isWaiting ? spokenReply(saidIn(task), words) : undefined
  const card = cardsOf(task).find(({ callId }) => callId === reply?.callId)
  return reply && card && { ...reply, text: formatQuestionAnswers(card.questions, reply.answers) }
}

/** Answers to all that a card asks, where they were given elsewhere. */
function answersIn({ questions }: QuestionBatch, facts: readonly KeptFact[]) {
  const answers = questions.flatMap((question): QuestionAnswer[] => {
    const fact = facts.find(
      ({ place, name }) => place === question.keepAs && name === questionSubject(question),
    )
    return fact ? [answerWith(question, fact.value)] : []
  })
  return answers.length === questions.length ? answers : undefined
}

interface KeepParts {
  state: ClientState
  server: Pick<Server, 'request'>
}

/** What its user wants kept of an answer goes into their profile, and to what waits for the same. */
export function createKeepAnswers({ state, server }: KeepParts) {
  function answerToo(task: DesktopTask, facts: readonly KeptFact[]): void {
    const isOpen = ({ state: now }: QuestionBatch) => now === 'open' || now === 'continued'
    const isAtRest = task.epoch === null && task.pending.length === 0
    const card = isAtRest ? cardsOf(task).findLast(isOpen) : undefined
    const answers = card && answersIn(card, facts)
    if (!card || !answers) return
    const text = formatQuestionAnswers(card.questions, answers)
    const questionReply = { callId: card.callId, answers }
    const content = { type: 'text' as const, text, questionReply }
    queueMessage(task, addMessage(task, 'user', text, { delivery: 'queued', content }))
  }

  return async function keepAnswers(
    task: DesktopTask,
    { callId, answers }: { callId: string; answers: QuestionAnswer[] },
  ): Promise<void> {
    const { profileId, id: taskId } = task
    const card = cardsOf(task).find((one) => one.callId === callId)
    const facts = card ? keptFactsIn(card.questions, answers) : []
    if (profileId === null || facts.length === 0) return
    const route = callPath(agentCalls.keepFacts, { id: profileId })
    const reply = await server.request(route, { body: { facts, taskId } })
    const { profile } = agentCalls.keepFacts.result.parse(reply)
    for (const other of state.tasks.values()) {
      if (other.profileId !== profileId || !ownsTask(state, other) || finishedTask(other)) continue
      other.profile = profileText(profile)
      if (other !== task) answerToo(other, facts)
    }
  }
}
export type KeepAnswers = ReturnType<typeof createKeepAnswers>

/** What is corrected in one application holds for the next: "期望月薪改成2万". */
export function createKeepTold({ state, server }: KeepParts) {
  return async function keepTold(task: DesktopTask, text: string): Promise<void> {
    const { id: taskId, profileId, kind } = task
    if (kind !== 'application' || profileId === null || !text) return
    const route = callPath(agentCalls.keepTold, { id: profileId })
    const reply = await server.request(route, { body: { taskId, text } })
    const { profile, told } = agentCalls.keepTold.result.parse(reply)
    if (!profile || !ownsTask(state, task)) return
    for (const other of state.tasks.values()) {
      const isSame = other.profileId === profileId && ownsTask(state, other)
      if (isSame && !finishedTask(other)) other.profile = profileText(profile)
    }
    addMessage(task, 'assistant', told)
  }
}
export type KeepTold = ReturnType<typeof createKeepTold>
