import { getMimeType } from 'hono/utils/mime'
import { Refusal } from '@/platform/server/http/envelope'
import { pageOf } from '@/platform/server/http/page-of'
import { resource } from '@/platform/server/http/resource'
import { saidBeside, toldCode } from '@/web/model/accounts/verification-code'
import {
  type AskUserQuestion,
  formatQuestionAnswers,
  type QuestionAnswer,
  type QuestionReply,
  validateQuestionAnswers,
} from '@/web/model/agents/question'
import { collectQuestionCards } from '@/web/model/agents/question-cards'
import { type SpokenReply, spokenReply } from '@/web/model/agents/spoken-reply'
import { decisionText, userActs } from '@/web/model/agents/user-acts'
import type {
  BatchCreateTasksResult,
  CreateTaskRequest,
} from '@/web/model/applications/task-requests'
import { manualAttentionKind } from '@/web/model/applications/waiting-hint'
import { taskAttentionCalls, taskCalls, taskConversationCalls } from '@/web/model/calls/tasks'
import { serverErrorCodes } from '@/web/model/error-codes'
import { safeHttpUrl } from '@/web/model/safe-http-url'
import type { StoredTask } from './kinds'
import { refuseTwice } from './known-application'
import { namesOf, nameTask, positionOf } from './task-position'
import { hasEnded } from './tasks'

/** Stands for the sites that want no agents. */
const BLOCKED_HOST = 'no-agents.example'

interface Asked {
  uid: number
  id: string
}

const NO_LINK = '这个岗位没有网申链接，请先补上链接'

export const taskRoutes = resource(taskCalls, (parts) => {
  const { store, state, tasks, life, links } = parts
  const own = ({ uid, id }: Asked) => store.tasks.own(uid, id)

  /** Positions that were entered by hand may have none. */
  const findLink = (uid: number, { url, positionId }: CreateTaskRequest): string | null => {
    const link = url || (positionId && store.positions.own(uid, positionId).url) || null
    return safeHttpUrl(link) && link
  }

  function create(uid: number, request: CreateTaskRequest): StoredTask {
    const { positionId, browserProvider = 'huoshan' } = request
    const usual = store.profiles.of(uid).find(({ isDefault }) => isDefault)
    const { profileId = usual?.id } = request
    const position = positionId ? store.positions.own(uid, positionId) : null
    if (profileId) store.profiles.own(uid, profileId)
    if (position?.jobId && !state.jobs.isStillOpen(position.jobId)) {
      throw new Refusal(409, '企业刚刚下线了这个岗位', { code: serverErrorCodes.JOB_NOT_OPEN })
    }
    const url = findLink(uid, request)
    if (!url) throw new Refusal(422, NO_LINK)
    const names = links.namesOf(url)
    const jobPosition = position ? namesOf(position).jobPosition : names.job
    // One that moves here from the desktop client is still listed as that client's.
    const isKnown = request.again || request.handoffNote
    if (!isKnown) refuseTwice(parts, uid, { url, positionId, jobPosition })
    const tracked = position ?? positionOf(parts, uid, url, names)
    const task = tasks.add({
      uid,
      profileId,
      positionId: tracked.id,
      url,
      ...namesOf(tracked),
      status: 'QUEUED',
      queueReason: 'capacity',
      browserProvider,
    })
    life.enqueue(task)
    return task
  }

  return {
    list({ uid, query: { status, ...page } }) {
      const wanted = status?.split(',')
      const found = store.tasks
        .of(uid)
        .filter((task) => !wanted || wanted.includes(task.status))
        // Of a batch, which begins in one moment, the last one is the newest.
        .toReversed()
        .toSorted((a, b) => b.createdAt.getTime() - a.createdAt.getTime())
      return { ...pageOf(found, page), totalPages: Math.ceil(found.length / page.pageSize) }
    },
    create: ({ uid, body }) => create(uid, body),
    /** What can't start stops none of the others. */
    createBatch({ uid, body: { tasks: requests, browserProvider } }) {
      const result: BatchCreateTasksResult = { tasks: [], blocked: [] }
      const rejected = []
      for (const request of requests) {
        const url = findLink(uid, request)
        const named = { url: url ?? undefined, positionId: request.positionId }
        if (url && new URL(url).hostname.endsWith(BLOCKED_HOST)) {
          result.blocked.push({ url, reason: '该网站不允许自动填写' })
          continue
        }
        try {
          result.tasks.push(create(uid, { browserProvider, ...request }))
        } catch (error) {
          if (!(error instanceof Refusal)) throw error
          const { message: reason, details } = error
          rejected.push({ ...named, reason, code: details.code })
        }
      }
      return { ...result, rejected }
    },
    read: (call) => own(call),
    messages: (call) => store.taskMessages.under(own(call).id),
    edit({ body, ...call }) {
      const task = nameTask(parts, own(call), body)
      return tasks.update(task, { jobPosition: body.jobPosition || null })
    },
    stop(call) {
      const task = own(call)
      if (task.status !== 'RUNNING') return
      life.stop(task)
      const isSent = task.sending !== null && task.sending !== 'pressing'
      tasks.noteAct(task, 'IDLE', userActs[isSent ? 'stopAfterSending' : 'stop'])
    },
    closeCheck(call) {
      const { status, attention, turn, userActedAfter } = own(call)
      // Who has done nothing there has no login to lose.
      const hasActed = status === 'IDLE' && userActedAfter === turn
      const purpose = hasActed ? manualAttentionKind(attention) : null
      return { checkFirst: purpose !== null, purpose }
    },
    close(call) {
      const task = own(call)
      if (!hasEnded(task)) tasks.noteAct(task, 'CLOSED', userActs.close)
      return life.close(task)
    },
    markReviewRead({ body: { at }, ...call }) {
      const task = own(call)
      // What has come since has not been seen.
      const isSeen = task.reviewUnreadAt !== null && task.reviewUnreadAt <= at
      if (isSeen) tasks.update(task, { reviewUnreadAt: null })
    },
  }
})

const isSameAnswer = (
  questions: readonly AskUserQuestion[],
  ...[one, other]: [QuestionAnswer[], QuestionAnswer[]]
) => formatQuestionAnswers([...questions], one) === formatQuestionAnswers([...questions], other)

export const taskConversationRoutes = resource(taskConversationCalls, (parts) => {
  const { store, tasks, life, materials, agent } = parts
  function own({ uid, id }: Asked): StoredTask {
    const task = store.tasks.own(uid, id)
    if (hasEnded(task)) throw new Refusal(409, '任务已结束，不能再继续')
    return task
  }
  /** A to-do can be done once, and only while it stands. */
  function ownTodo({ body: { attentionId }, ...call }: Asked & { body: { attentionId: string } }) {
    const task = own(call)
    if (task.attention?.id !== attentionId) throw new Refusal(409, '待办已更新，请刷新后重试')
    return task
  }
  function takeCode(call: Asked & { body: { attentionId: string; code: string } }) {
    const task = ownTodo(call)
    const act = task.attention?.emailCode ? 'emailCode' : 'smsCode'
    tasks.noteAct(task, 'RUNNING', userActs[act])
    return life.enterCode(task, call.body.code)
  }

  /** Nothing where the question no longer takes answers. */
  function answer(task: StoredTask, reply: QuestionReply | SpokenReply, messageId?: string) {
    const cards = collectQuestionCards(store.taskMessages.under(task.id))
    const card = cards.find(({ callId }) => callId === reply.callId)
    if (card?.state !== 'open' && !card?.isSpoken) return undefined
    const isSpoken = 'text' in reply
    const { answers: before } = card
    const asked = before
      ? card.questions.filter(({ id }) => before.some((one) => one.id === id))
      : card.questions
    const answers = isSpoken ? reply.answers : checkAnswers(asked, reply.answers)
    // The same comes once more where its answer was lost on the way.
    if (before && isSameAnswer(asked, before, answers)) return undefined
    if (before) parts.answers.takeBack(task, card.questions, before)
    parts.answers.keep(task, card.questions, answers)
    if (isSpoken && reply.rest) parts.answers.keepTold(task, reply.rest)
    const text = isSpoken ? reply.text : formatQuestionAnswers(card.questions, answers)
    const questionReply = { callId: card.callId, answers }
    const said = {
      type: 'text',
      text,
      questionReply,
      delivery: 'consumed',
      ...(isSpoken && { isSpoken }),
    } as const
    return life.goOn(tasks.say(before ? agent.holdBack(task) : task, 'user', said, messageId), {
      text,
    })
  }

  return {
    say({ body: { message: text, clientMessageId, attachmentIds = [] }, ...call }) {
      const task = own(call)
      const attachments = attachmentIds.map((material) => {
        const file = store.materials.own(call.uid, material)
        const mimeType = getMimeType(file.name) ?? 'application/octet-stream'
        return { id: file.id, name: file.name, url: materials.pathOf(file), mimeType }
      })
      const id = `${task.id}:${clientMessageId ?? crypto.randomUUID()}`
      if (store.taskMessages.find(id)) return task
      const isAlone = task.status === 'IDLE' && !task.attention && attachments.length === 0
      const reply = isAlone && spokenReply(store.taskMessages.under(task.id), text)
      if (reply && answer(task, reply, id)) return own(call)
      const { smsCode, emailCode } = task.attention ?? {}
      const code = smsCode || emailCode ? toldCode(text) : undefined
      // It goes to the page alone, as one that is entered in the to-do: agents never see it.
      const rest = code ? saidBeside(text, code) : ''
      const hidden = `验证码：${'•'.repeat(code?.length ?? 0)}`
      const shown = code ? [hidden, rest].filter(Boolean).join('\n') : text
      const said = { type: 'text', text: shown, attachments, delivery: 'consumed' } as const
      const told = tasks.say(code ? task : agent.holdBack(task), 'user', said, id)
      parts.answers.keepFile(told, attachmentIds)
      parts.answers.keepTold(told, code ? rest : text)
      if (code) life.enterCode(told, code, rest)
      else life.goOn(told, { text, newFiles: attachmentIds })
      return own(call)
    },
    answerQuestion({ body, ...call }) {
      return { accepted: answer(own(call), body) !== undefined, continued: false }
    },
    confirmSubmission({ body: { confirmationId, approved }, ...call }) {
      const task = own(call)
      const asked = task.submissionConfirmation
      if (asked?.id !== confirmationId || asked.status !== 'pending') {
        throw new Refusal(409, '确认内容已更新，请重新核对')
      }
      if (asked.operation === 'received') return agent.settleSending(task, approved)
      const decision = decisionText(asked.operation, approved)
      tasks.noteAct(task, approved ? 'RUNNING' : 'IDLE', decision)
      if (approved) return life.submit(task, confirmationId)
      const text = '好的，先不提交。请告诉我需要修改哪里。'
      return tasks.say(tasks.update(task, { submissionConfirmation: null }), 'assistant', {
        type: 'text',
        text,
      })
    },
    submitSmsCode: takeCode,
    submitEmailCode: takeCode,
    completeCaptcha: (call) => life.goOn(ownTodo(call), { text: '验证已完成，请检查后继续。' }),
  }
})

export const taskAttentionRoutes = resource(taskAttentionCalls, ({ store, state }) => ({
  observe({ uid, id, body }) {
    state.received.attentionObservations.push({ taskId: store.tasks.own(uid, id).id, ...body })
  },
}))

export function checkAnswers(...parts: Parameters<typeof validateQuestionAnswers>) {
  try {
    return validateQuestionAnswers(...parts)
  } catch (error) {
    throw new Refusal(422, error instanceof Error ? error.message : '回答无效')
  }
}
