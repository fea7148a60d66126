import type { Context } from 'hono'
import { z } from 'zod'
import { EmailCodeSubmission, SmsCodeSubmission } from '@/web/model/code-prompts'
import {
  formatQuestionAnswers,
  QuestionReply,
  QuestionReplyResult,
  validateQuestionAnswers,
} from '@/web/model/question'
import { collectQuestionCards } from '@/web/model/question-cards'
import { ApplicationTask } from '@/web/model/task'
import { TaskMessage } from '@/web/model/task-message'
import {
  BatchCreateTasksRequest,
  BatchCreateTasksResult,
  CreateTaskRequest,
  SendTaskMessageRequest,
  SubmissionConfirmationAnswer,
  TaskDetailsEdit,
  TaskListPage,
  TaskListQuery,
} from '@/web/model/task-requests'
import { VisualCaptchaCompletion } from '@/web/model/visual-captcha'
import { answer, done, readBody, readQuery, Refusal } from './http/envelope'
import { signedIn, type OldResource, type ServerParts } from './parts'
import { hasEnded, type TaskEntry } from './tasks'

const TaskCloseCheck = z.object({
  checkFirst: z.boolean(),
  purpose: z.enum(['login', 'verification']).nullable(),
})

function createTask({ tasks, life }: ServerParts, uid: number, request: CreateTaskRequest) {
  const entry = tasks.add({
    uid,
    profileId: request.profileId ?? null,
    positionId: request.positionId ?? null,
    url: request.url ?? null,
    company: request.url ? new URL(request.url).hostname : null,
    jobPosition: null,
    status: 'QUEUED',
    queueReason: 'capacity',
    browserProvider: request.browserProvider ?? 'huoshan',
  })
  tasks.update(entry, {})
  life.enqueue(entry)
  return entry.task
}

const listCalls: OldResource = (api, parts) => {
  const { tasks } = parts
  api.get('/apply/tasks', (c) => {
    const { uid } = signedIn(c, parts)
    const { status, page, pageSize } = readQuery(c, TaskListQuery)
    const wanted = status?.split(',')
    const found = tasks
      .of(uid)
      .map(({ task }) => task)
      .filter((task) => !wanted || wanted.includes(task.status))
      .toSorted((a, b) => b.createdAt.getTime() - a.createdAt.getTime())
    return answer(c, TaskListPage, {
      items: found.slice((page - 1) * pageSize, page * pageSize),
      total: found.length,
      page,
      pageSize,
      totalPages: Math.ceil(found.length / pageSize),
    })
  })
  api.post('/apply/tasks', async (c) => {
    const { uid } = signedIn(c, parts)
    return answer(c, ApplicationTask, createTask(parts, uid, await readBody(c, CreateTaskRequest)))
  })
  api.post('/apply/tasks/batch', async (c) => {
    const { uid } = signedIn(c, parts)
    const { tasks: requests, browserProvider } = await readBody(c, BatchCreateTasksRequest)
    const created = requests.map((request) =>
      createTask(parts, uid, { browserProvider, ...request }),
    )
    return answer(c, BatchCreateTasksResult, { tasks: created, rejected: [], blocked: [] })
  })
}

const taskCalls: OldResource = (api, parts) => {
  const { tasks, life } = parts
  const called = (c: Context) => tasks.get(c.req.param('id') ?? '', signedIn(c, parts).uid)

  api.get('/apply/tasks/:id', (c) => answer(c, ApplicationTask, called(c).task))
  api.get('/apply/tasks/:id/messages', (c) => answer(c, z.array(TaskMessage), called(c).messages))
  api.patch('/apply/tasks/:id/details', async (c) => {
    const entry = called(c)
    const { company, jobPosition } = await readBody(c, TaskDetailsEdit)
    tasks.update(entry, { company, jobPosition: jobPosition || null })
    return answer(c, ApplicationTask, entry.task)
  })
  api.post('/apply/tasks/:id/stop', (c) => {
    life.stop(called(c))
    return done(c)
  })
  api.get('/apply/tasks/:id/close-check', (c) => {
    const { task, stage } = called(c)
    const checkFirst = task.status === 'IDLE' && stage === 'login'
    return answer(c, TaskCloseCheck, { checkFirst, purpose: checkFirst ? 'login' : null })
  })
  api.post('/apply/tasks/:id/close', (c) => {
    const entry = called(c)
    life.close(entry)
    return answer(c, ApplicationTask, entry.task)
  })
  api.post('/apply/tasks/:id/review/read', (c) => {
    tasks.update(called(c), { reviewUnreadAt: null })
    return done(c)
  })
}

const conversationCalls: OldResource = (api, parts) => {
  const { tasks, life } = parts
  const called = (c: Context) => {
    const entry = tasks.get(c.req.param('id') ?? '', signedIn(c, parts).uid)
    if (hasEnded(entry)) throw new Refusal(409, '任务已结束，不能再继续')
    return entry
  }
  /** A to-do can be done once, and only while it stands. */
  const settle = (entry: TaskEntry, attentionId: string) => {
    if (entry.task.attention?.id !== attentionId) throw new Refusal(409, '待办已更新，请刷新后重试')
    life.goOn(entry)
  }

  api.post('/apply/tasks/:id/message', async (c) => {
    const entry = called(c)
    const { message: text, clientMessageId } = await readBody(c, SendTaskMessageRequest)
    const id = `${entry.task.id}:${clientMessageId ?? crypto.randomUUID()}`
    if (!entry.messages.some((message) => message.id === id)) {
      tasks.say(entry, 'user', { type: 'text', text, delivery: 'consumed' }, id)
      life.goOn(entry)
    }
    return answer(c, ApplicationTask, entry.task)
  })
  api.post('/apply/tasks/:id/user-question', async (c) => {
    const entry = called(c)
    const questionReply = await readBody(c, QuestionReply)
    const cards = collectQuestionCards(entry.messages)
    const card = cards.find(({ callId }) => callId === questionReply.callId)
    if (card?.state !== 'open') {
      return answer(c, QuestionReplyResult, { accepted: false, continued: false })
    }
    const answers = checkAnswers(card.questions, questionReply.answers)
    const text = formatQuestionAnswers(card.questions, answers)
    const reply = { callId: card.callId, answers }
    tasks.say(entry, 'user', { type: 'text', text, questionReply: reply, delivery: 'consumed' })
    life.goOn(entry)
    return answer(c, QuestionReplyResult, { accepted: true, continued: false })
  })
  api.post('/apply/tasks/:id/submission-confirmation', async (c) => {
    const entry = called(c)
    const { confirmationId, approved } = await readBody(c, SubmissionConfirmationAnswer)
    const asked = entry.task.submissionConfirmation
    if (asked?.id !== confirmationId || asked.status !== 'pending') {
      throw new Refusal(409, '确认内容已更新，请重新核对')
    }
    if (approved) life.submit(entry)
    else {
      tasks.update(entry, { submissionConfirmation: null })
      tasks.say(entry, 'assistant', {
        type: 'text',
        text: '好的，先不提交。请告诉我需要修改哪里。',
      })
    }
    return done(c)
  })
  api.post('/apply/tasks/:id/sms-code', async (c) => {
    settle(called(c), (await readBody(c, SmsCodeSubmission)).attentionId)
    return done(c)
  })
  api.post('/apply/tasks/:id/email-code', async (c) => {
    settle(called(c), (await readBody(c, EmailCodeSubmission)).attentionId)
    return done(c)
  })
  api.post('/apply/tasks/:id/visual-captcha/complete', async (c) => {
    settle(called(c), (await readBody(c, VisualCaptchaCompletion)).attentionId)
    return done(c)
  })
}

function checkAnswers(...parts: Parameters<typeof validateQuestionAnswers>) {
  try {
    return validateQuestionAnswers(...parts)
  } catch (error) {
    throw new Refusal(422, error instanceof Error ? error.message : '回答无效')
  }
}

export const taskRoutes: OldResource = (api, parts) => {
  for (const addCalls of [listCalls, taskCalls, conversationCalls]) addCalls(api, parts)
}
