import type { Exchange } from '@/web/model/applications/chosen-job'
import { agentCalls, siteNoteCalls } from '@/web/model/calls/agents'
import type { Call } from '@/web/model/calls/call'
import { callPath } from '@/web/model/calls/call-path'
import { desktopApplicationCalls } from '@/web/model/calls/desktop-applications'
import type { DesktopTaskKind } from '@/web/model/client/desktop-task'
import { PositiveInt } from '@/web/model/field-types'
import type { AgentOperation, OperationFields } from './agent-operations'

export interface ServerRequest {
  method: string
  /** Below the server's API. */
  route: string
  body?: unknown
}

/** What decides which of the server's records a task's agent may reach. */
export interface RequestingTask {
  readonly id: string
  readonly kind: DesktopTaskKind
  /** The server holds a task with this id. */
  readonly serverTask: boolean
  readonly profileId: number | null
  readonly runProfile?: { readonly id: number | null }
  /** For a server that heeds them: its user's own words, never what a model says that they have said. */
  readonly said?: readonly string[]
  /** Of a conversation, what was said there since strangers were last read. */
  readonly talk?: readonly string[]
  /** Nobody else was read in all of it. */
  readonly isPrivate?: boolean
  /** What its user has said to what they were shown. */
  readonly exchanges?: readonly Exchange[]
}

export type Arguments = Readonly<Record<string, unknown>>
type Plan<Name extends AgentOperation> = (
  task: RequestingTask,
  args: OperationFields<Name>,
) => ServerRequest

const SECTION_LENGTH = 40

const request = (call: Call, body?: unknown, ids: Record<string, unknown> = {}): ServerRequest => ({
  method: call.method,
  route: callPath(call, ids),
  ...(call.method !== 'GET' && { body }),
})
const withAll =
  (call: Call) =>
  (_task: RequestingTask, args: object): ServerRequest =>
    request(call, args)

const isId = (id: unknown): id is number => PositiveInt.safeParse(id).success

/** The only profile that the task's agent may change. */
function boundProfile({ runProfile, profileId }: RequestingTask): number {
  const id = runProfile?.id ?? profileId
  if (!isId(id)) throw new Error('本任务没有绑定档案')
  return id
}

const readProfile: Plan<'profile.read'> = (task, { id, section, offset }) => {
  const query = new URLSearchParams()
  if (task.kind === 'application' && task.serverTask) query.set('taskId', task.id)
  if (typeof section === 'string') query.set('section', section.slice(0, SECTION_LENGTH))
  if (Number.isSafeInteger(offset) && Number(offset) >= 0) query.set('offset', String(offset))
  const known = request(agentCalls.profile, undefined, { id: isId(id) ? id : boundProfile(task) })
  return query.size > 0 ? { ...known, route: `${known.route}?${query.toString()}` } : known
}

const patchProfile: Plan<'profile.patch'> = (task, { id, patch }) => {
  const bound = boundProfile(task)
  if (id !== bound) throw new Error('只能修改本任务绑定的档案')
  return request(agentCalls.patchProfile, { patch, said: task.said }, { id: bound })
}

/** What these change has to be their user's wish. */
const heedsUser = new Set([
  'manage_profile',
  'edit_profile',
  'update_job_preferences',
  'remember_user_info',
  'save_job',
  'add_tracked_position',
  'update_progress',
  'update_application_deadline',
  'link_material',
  'create_calendar_event',
  'update_calendar_event',
  'complete_calendar_event',
  'delete_calendar_event',
  'save_interview_preparation',
  'record_career_feedback',
])

const callTool: Plan<'tools.invoke'> = (task, { name, args }) => {
  const { kind, said, talk, isPrivate, exchanges } = task
  if (kind === 'application' || typeof name !== 'string' || !/^[a-z_]+$/.test(name)) {
    throw new Error('不支持的助手工具')
  }
  const heard = { said, talk, isPrivate, exchanges }
  const body = heedsUser.has(name) ? { ...(args as object), ...heard } : args
  return request(agentCalls.callTool, body, { name })
}

const updateMemory: Plan<'memory.update'> = (_task, { id, ...body }) => {
  if (!isId(id)) throw new Error('经验编号无效')
  return request(siteNoteCalls.edit, body, { id })
}

function ofApplication({ kind }: RequestingTask, refusal: string): void {
  if (kind !== 'application') throw new Error(refusal)
}

/** Only the hosted server reviews applications and solves captchas. */
const onApplication =
  (path: string, refusal: string) =>
  (task: RequestingTask, args: object): ServerRequest => {
    ofApplication(task, refusal)
    return { method: 'POST', route: `/desktop-agent/applications/${task.id}/${path}`, body: args }
  }
const REVIEW = '仅服务端投递任务可核对'
const review = (step: string) => (task: RequestingTask, args: object) => {
  if (!task.serverTask) throw new Error(REVIEW)
  return onApplication(`review/${step}`, REVIEW)(task, args)
}
const captcha = (path: string) => onApplication(`captcha/${path}`, '仅投递任务可使用验证码能力')

/** The one request that each operation stands for; messages are saved by the client itself. */
const plans: { readonly [Name in Exclude<AgentOperation, 'messages.save'>]: Plan<Name> } = {
  'profile.read': readProfile,
  'profile.patch': patchProfile,
  'research.google_search': (_task, args) =>
    request(agentCalls.callTool, args, { name: 'google_search' }),
  'tools.invoke': callTool,
  'facts.list': () => request(agentCalls.facts),
  'facts.remember': ({ said }, { items }) => request(agentCalls.rememberFacts, { items, said }),
  'memory.search': withAll(siteNoteCalls.search),
  'memory.read': withAll(siteNoteCalls.read),
  'memory.create': withAll(siteNoteCalls.create),
  'memory.update': updateMemory,
  'review.enabled': review('enabled'),
  'review.enable': review('enable'),
  'review.capture': review('capture'),
  'review.publish': review('publish'),
  'review.confirmed': review('confirmed'),
  'review.upload': review('upload'),
  'review.verify': review('verify'),
  'feedback.record': withAll(agentCalls.reportSite),
  'skill.draft': withAll(agentCalls.draftSkill),
  'service.completed': (task, { url, note }) => {
    ofApplication(task, '仅投递任务可记录填写服务')
    return request(desktopApplicationCalls.completeService, { url, note }, { id: task.id })
  },
  'captcha.answers.read': captcha('answers/read'),
  'captcha.answers.record': captcha('answers/record'),
  'captcha.solve': captcha('solve'),
  'captcha.log.read': captcha('log/read'),
  'captcha.log.mutate': captcha('log/mutate'),
}

const BODY_LENGTH = 300_000
/** These carry pictures and files. */
const longBodies = new Map<string, number>([
  ['review.capture', 75_000_000],
  ['review.upload', 75_000_000],
  ['captcha.solve', 1_100_000],
])

const isFit = (op: string, body: unknown) =>
  typeof body === 'object' &&
  body !== null &&
  JSON.stringify(body).length <= (longBodies.get(op) ?? BODY_LENGTH)

const isPlanned = (op: string): op is keyof typeof plans => Object.hasOwn(plans, op)

export function agentRequest(op: string, task: RequestingTask, args: Arguments): ServerRequest {
  if (!isPlanned(op)) throw new Error('不支持的业务请求')
  const made = plans[op](task, args)
  if (made.method !== 'GET' && !isFit(op, made.body)) throw new Error('业务请求内容无效')
  return made
}
