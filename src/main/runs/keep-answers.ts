import { z } from 'zod'
import { mayPass, profileText, type Server, ServerError } from '@/src/main/account'
import {
  addMessage,
  type ClientState,
  type DesktopTask,
  finishedTask,
  ownsTask,
} from '@/src/main/tasks'
import { AskFirst } from '@/web/model/agents/agent-commands'
import { FormPage } from '@/web/model/agents/cloud-commands'
import {
  formatQuestionAnswers,
  type QuestionAnswer,
  questionSubject,
} from '@/web/model/agents/question'
import { collectQuestionCards, type QuestionBatch } from '@/web/model/agents/question-cards'
import { spokenReply } from '@/web/model/agents/spoken-reply'
import {
  answerWith,
  type KeptFact,
  keptFactsIn,
  takenBackIn,
} from '@/web/model/applications/kept-facts'
import { agentCalls } from '@/web/model/calls/agents'
import { callPath } from '@/web/model/calls/call-path'
import { createFlights } from '@/web/model/single-flight'
import { queueMessage } from './queue-message'

const saidIn = ({ messages }: DesktopTask) =>
  messages.flatMap(({ role, text, content = { type: 'text' as const, text } }) => ({
    role,
    content,
  }))
export const cardsOf = (task: DesktopTask): QuestionBatch[] => collectQuestionCards(saidIn(task))

/** What its user writes to an application that waits for answers. */
export function replyIn(task: DesktopTask, words: string) {
  const isWaiting = task.kind === 'application' && task.epoch === null && !task.todo
  return isWaiting ? spokenReply(saidIn(task), words) : undefined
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

const KnownForm = z.object({
  form: z.looseObject({
    supplementary: z.looseObject({ content: z.string().optional() }).optional(),
  }),
})

/** What its user wants kept of an answer goes into their profile, and to what waits for the same. */
export function createKeepAnswers({ state, server, publish }: KeepParts & { publish: () => void }) {
  const flights = createFlights()

  /** Answers the profile with them. */
  async function keep(task: DesktopTask, id: number, facts: readonly KeptFact[]) {
    try {
      const reply = await server.request(callPath(agentCalls.keepFacts, { id }), {
        body: { facts, taskId: task.id },
      })
      const { profile, told } = agentCalls.keepFacts.result.parse(reply)
      if (told) addMessage(task, 'assistant', told)
      return profile
    } catch (error) {
      if (!(error instanceof ServerError) || error.status !== 404) throw error
    }
    // Not every server finds the field for them: there they join what the profile says beside its fields.
    const { form } = KnownForm.parse(
      await server.request(callPath(agentCalls.profile, { id }), { method: 'GET' }),
    )
    const heads = facts.map(({ name }) => `${name}：`)
    const others = (form.supplementary?.content ?? '')
      .split('\n')
      .filter((line) => line && !heads.some((head) => line.startsWith(head)))
    const kept = facts.map(({ value, isTakenBack }, at) => (isTakenBack ? '' : heads[at] + value))
    const content = [...others, ...kept.filter(Boolean)].join('\n')
    const change = (said?: string[]) =>
      server.request(callPath(agentCalls.patchProfile, { id }), {
        body: { patch: { supplementary: { content } }, said },
      })
    if (AskFirst.safeParse(await change()).success) await change([content])
    return { ...form, supplementary: { ...form.supplementary, content } }
  }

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

  async function keepUnkept(task: DesktopTask): Promise<void> {
    const { profileId, unkept: facts } = task
    if (profileId === null || facts.length === 0 || !ownsTask(state, task)) return
    const profile = await keep(task, profileId, facts).catch((error: unknown) => {
      if (mayPass(error)) throw error
      const names = facts.map(({ name }) => `「${name}」`).join('')
      addMessage(task, 'system', `${names}的回答没有存进档案，请在档案里填写。`)
    })
    task.unkept = task.unkept.slice(facts.length)
    for (const other of profile ? state.tasks.values() : []) {
      if (other.profileId !== profileId || !ownsTask(state, other) || finishedTask(other)) continue
      other.profile = profileText(profile)
      if (other !== task) answerToo(other, facts)
    }
    publish()
  }

  /** Those that the server could not be told before. To be called every few seconds. */
  async function keepAgain(): Promise<void> {
    for (const task of state.tasks.values()) {
      await flights(task.id, () => keepUnkept(task)).catch(() => {})
    }
  }

  async function keepAnswers(
    task: DesktopTask,
    { callId, answers }: { callId: string; answers: QuestionAnswer[] },
  ): Promise<void> {
    const card = cardsOf(task).find((one) => one.callId === callId)
    if (card) {
      const { questions, answers: before = [] } = card
      const facts = [...takenBackIn(questions, before), ...keptFactsIn(questions, answers)]
      task.unkept = [...task.unkept, ...facts]
    }
    await flights(task.id, () => keepUnkept(task))
  }

  return { keepAnswers, keepAgain }
}
export type KeepAnswers = ReturnType<typeof createKeepAnswers>['keepAnswers']

const KnownPages = z.object({ pages: z.array(FormPage) })

/** As far as its agent has seen the form. */
const fieldsOf = ({ form }: DesktopTask) =>
  (KnownPages.safeParse(form).data?.pages ?? [])
    .flatMap(({ groups }) => groups.flatMap(({ fields }) => fields))
    .map(({ name, options }) => ({ name, options }))

/** What is corrected in one application holds for the next: "期望月薪改成2万". */
export function createKeepTold({ state, server }: KeepParts) {
  return async function keepTold(task: DesktopTask, text: string): Promise<void> {
    const { id: taskId, profileId, kind } = task
    if (kind !== 'application' || profileId === null || !text) return
    const route = callPath(agentCalls.keepTold, { id: profileId })
    const said = task.messages.filter(({ role }) => role === 'user')
    const before = said.findLast((one) => one.text !== text)?.text
    const reply = await server.request(route, {
      body: { taskId, text, before, fields: fieldsOf(task) },
    })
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
