import type { PageRequest } from '@/src/main/account'
import type { DesktopTask } from '@/src/main/tasks'
import { PositiveInt } from '@/web/model/field-types'

export type Arguments = Readonly<Record<string, unknown>>
type Plan = (task: DesktopTask, args: Arguments) => PageRequest

const SECTION_LENGTH = 40

const post = (route: string, body: unknown): PageRequest => ({ method: 'POST', route, body })
const withAll =
  (route: string): Plan =>
  (_task, args) =>
    post(route, args)

const isId = (id: unknown): id is number => PositiveInt.safeParse(id).success

/** The only profile that the task's agent may change. */
function boundProfile({ runProfile, profileId }: DesktopTask): number {
  const id = runProfile?.id ?? profileId
  if (!isId(id)) throw new Error('本任务没有绑定档案')
  return id
}

function readProfile(task: DesktopTask, { id, section, offset }: Arguments): PageRequest {
  const query = new URLSearchParams()
  if (task.kind === 'application' && task.serverTask) query.set('taskId', task.id)
  if (typeof section === 'string') query.set('section', section.slice(0, SECTION_LENGTH))
  if (Number.isSafeInteger(offset) && Number(offset) >= 0) query.set('offset', String(offset))
  const route = `/desktop-agent/profiles/${isId(id) ? id : boundProfile(task)}`
  return { method: 'GET', route: query.size > 0 ? `${route}?${query.toString()}` : route }
}

function patchProfile(task: DesktopTask, { id, patch }: Arguments): PageRequest {
  const bound = boundProfile(task)
  if (id !== bound) throw new Error('只能修改本任务绑定的档案')
  return post(`/desktop-agent/profiles/${bound}/patch`, { patch })
}

function callTool({ kind }: DesktopTask, { name, args }: Arguments): PageRequest {
  if (kind === 'application' || typeof name !== 'string' || !/^[a-z_]+$/.test(name)) {
    throw new Error('不支持的助手工具')
  }
  return post(`/desktop-agent/tools/${name}`, args)
}

function updateMemory(_task: DesktopTask, { id, ...body }: Arguments): PageRequest {
  if (!isId(id)) throw new Error('经验编号无效')
  return { method: 'PATCH', route: `/desktop-agent/memories/${id}`, body }
}

const ofApplication =
  (path: string, refusal: string, body = (args: Arguments): object => args): Plan =>
  ({ id, kind }, args) => {
    if (kind !== 'application') throw new Error(refusal)
    return post(`/desktop-agent/applications/${id}/${path}`, body(args))
  }

const REVIEW = '仅服务端投递任务可核对'
const review =
  (step: string): Plan =>
  (task, args) => {
    if (!task.serverTask) throw new Error(REVIEW)
    return ofApplication(`review/${step}`, REVIEW)(task, args)
  }
const captcha = (path: string) => ofApplication(`captcha/${path}`, '仅投递任务可使用验证码能力')

/** What agents may ask of the server, by name; they never choose a route. */
const plans: Readonly<Record<string, Plan>> = {
  'profile.read': readProfile,
  'profile.patch': patchProfile,
  'research.google_search': withAll('/desktop-agent/tools/google_search'),
  'tools.invoke': callTool,
  'facts.list': () => ({ method: 'GET', route: '/desktop-agent/user-facts' }),
  'facts.remember': (_task, { items }) => post('/desktop-agent/user-facts', { items }),
  'memory.search': withAll('/desktop-agent/memories/search'),
  'memory.read': withAll('/desktop-agent/memories/read'),
  'memory.create': withAll('/desktop-agent/memories'),
  'memory.update': updateMemory,
  'review.enabled': review('enabled'),
  'review.enable': review('enable'),
  'review.capture': review('capture'),
  'review.publish': review('publish'),
  'review.confirmed': review('confirmed'),
  'review.upload': review('upload'),
  'review.verify': review('verify'),
  'feedback.record': withAll('/desktop-agent/site-feedback'),
  'skill.draft': withAll('/desktop-agent/skill-drafts'),
  'service.completed': ofApplication(
    'service-completed',
    '仅投递任务可记录填写服务',
    ({ url, note }) => ({ url, note }),
  ),
  'captcha.answers.read': captcha('answers/read'),
  'captcha.answers.record': captcha('answers/record'),
  'captcha.solve': captcha('solve'),
  'captcha.log.read': captcha('log/read'),
  'captcha.log.mutate': captcha('log/mutate'),
}

const BODY_LENGTH = 300_000
/** These carry pictures and files. */
const longBodies = new Map([
  ['review.capture', 75_000_000],
  ['review.upload', 75_000_000],
  ['captcha.solve', 1_100_000],
])

const isFit = (op: string, body: unknown) =>
  typeof body === 'object' &&
  body !== null &&
  JSON.stringify(body).length <= (longBodies.get(op) ?? BODY_LENGTH)

/** The one request that an operation stands for. */
export function agentRequest(op: string, task: DesktopTask, args: Arguments): PageRequest {
  const plan = Object.hasOwn(plans, op) ? plans[op] : undefined
  if (!plan) throw new Error('不支持的业务请求')
  const request = plan(task, args)
  if (request.method !== 'GET' && !isFit(op, request.body)) throw new Error('业务请求内容无效')
  return request
}
