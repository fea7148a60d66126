import type { ServerParts } from '@/platform/server/parts'
import { factIn, withFact } from '@/platform/server/profiles/facts'
import { dayIn } from '@/platform/server/profiles/told-days'
import {
  askUserQuestionTool,
  type AskUserQuestion,
  formatQuestionAnswers,
  type QuestionAnswer,
  questionSubject,
} from '@/web/model/question'
import { collectQuestionCards, type QuestionBatch } from '@/web/model/question-cards'
import type { StoredTask } from './kinds'

type Profile = object | null

const factOf = (question: AskUserQuestion) =>
  question.keepAs ? { place: question.keepAs, name: questionSubject(question) } : null

function answerWith({ id, options = [] }: AskUserQuestion, known: string): QuestionAnswer {
  const isOffered = options.some(({ label }) => label === known)
  return isOffered ? { id, selected: [known] } : { id, selected: [], custom: known }
}

/** What a user has answered to one form, for all the others that ask for it. */
export function createSharedAnswers({
  store,
  clock,
  tasks,
  agent,
  life,
}: Pick<ServerParts, 'store' | 'clock' | 'tasks' | 'agent' | 'life'>) {
  /** What the profile said when a task's turn began; its agent knows no more. */
  const seen = new Map<string, Profile>()
  const profileOf = ({ profileId }: StoredTask) => store.profiles.find(profileId ?? 0)

  /** `told` is what the agent says to it. */
  function goOn(
    task: StoredTask,
    { callId, questions }: QuestionBatch,
    known: Map<string, string>,
    told: string,
  ) {
    const answers = questions.map((question) => answerWith(question, known.get(question.id)!))
    const name = askUserQuestionTool
    const result = { type: 'tool_result', callId, name, isError: false } as const
    tasks.say(task, 'tool', { ...result, questionAnswers: answers })
    const said = tasks.say(task, 'assistant', { type: 'text', text: told })
    const text = formatQuestionAnswers(questions, answers)
    if (!agent.worksOn(task)) {
      life.goOn(said, { text })
      return
    }
    // Many may have waited for the same answer.
    const turnInput = { text, isUsers: true, approved: null, newFiles: [] }
    const queued = { status: 'QUEUED', queueReason: 'capacity', attention: null } as const
    life.enqueue(tasks.update(said, { ...queued, turnInput }))
  }

  /** What is left to ask stays open, with the rest as its draft. */
  function fillIn(task: StoredTask, { callId }: QuestionBatch, known: Map<string, string>) {
    const message = store.taskMessages
      .under(task.id)
      .findLast(({ content }) => content.type === 'tool_call' && content.callId === callId)
    if (message?.content.type !== 'tool_call') return
    const { questions } = message.content.arguments as { questions: AskUserQuestion[] }
    const drafted = questions.map((question) => {
      const draft = known.get(question.id)
      return draft ? { ...question, draft } : question
    })
    const content = { ...message.content, arguments: { questions: drafted } }
    tasks.put(task, { ...message, content })
  }

  /** Somebody else, or another form, has the answers. */
  function give(task: StoredTask, card: QuestionBatch, known: Map<string, string>, told: string) {
    if (known.size === card.questions.length) goOn(task, card, known, told)
    else if (known.size > 0) fillIn(task, card, known)
  }

  /** `before` is what the profile said when the question was asked. */
  function answer(task: StoredTask, before: Profile): void {
    const now = profileOf(task)?.record
    const messages = store.taskMessages.under(task.id)
    const card = collectQuestionCards(messages).findLast(({ state }) => state === 'open')
    if (task.status !== 'IDLE' || !card || !now || now === before) return
    const known = new Map(
      card.questions.flatMap((question) => {
        const fact = factOf(question)
        const isNew = fact && !factIn(before ?? {}, fact)
        const value = isNew ? factIn(now, fact) : ''
        return value ? [[question.id, value] as const] : []
      }),
    )
    const subjects = card.questions.map((question) => `「${questionSubject(question)}」`)
    give(task, card, known, `${subjects.join('')}你刚刚答过，我直接填写。`)
  }

  tasks.onUpdate(({ id, status }) => {
    const task = store.tasks.find(id)
    if (status === 'RUNNING') {
      if (task && !seen.has(id)) seen.set(id, profileOf(task)?.record ?? null)
      return
    }
    const before = seen.get(id)
    seen.delete(id)
    if (task && before !== undefined) answer(task, before)
  })

  return {
    give,
    /** Keeps what the user wants kept of their answers, and goes on wherever that was asked, too. */
    keep(task: StoredTask, questions: readonly AskUserQuestion[], answers: QuestionAnswer[]): void {
      const profile = profileOf(task)
      if (!profile) return
      const before = profile.record
      let record = before
      for (const { id, selected, custom, keep } of answers) {
        const question = questions.find((one) => one.id === id)
        const fact = keep && question && factOf(question)
        // "下周一" means another day by the next form.
        const value = dayIn([...selected, custom].filter(Boolean).join('、'), '', clock.now())
        if (fact) record = withFact(record, fact, value)
      }
      if (record === before) return
      store.profiles.change(profile, { record })
      const others = store.tasks
        .of(task.uid)
        .filter(({ id, profileId }) => id !== task.id && profileId === profile.id)
      for (const other of others) answer(other, before)
    },
  }
}
export type SharedAnswers = ReturnType<typeof createSharedAnswers>
