import { z } from 'zod'
import { Refusal } from '@/platform/server/http/envelope'
import { askServer, ownCalls } from '@/platform/server/http/own-calls'
import type { ServerParts } from '@/platform/server/parts'
import type { TaskPages } from '@/platform/server/task-agent/task-pages'
import {
  type AgentCommand,
  TaskHook,
  type TaskTabs,
  type WorkbenchReply,
} from '@/web/model/agents/agent-commands'
import { agentRequest } from '@/web/model/agents/agent-requests'
import { heardIn } from '@/web/model/agents/own-words'
import {
  assertWanted,
  isUsersPosition,
  tellStart,
  tellStarts,
} from '@/web/model/applications/application-places'
import { todoActions } from '@/web/model/applications/attention'
import { positionDraftFromJob } from '@/web/model/applications/position'
import type { ApplicationTask } from '@/web/model/applications/task'
import { positionCalls } from '@/web/model/calls/positions'
import { taskCalls } from '@/web/model/calls/tasks'
import { type CoachSessions, NO_BROWSER } from './sessions'
import { findCoachTool } from './tools'

const MOST_STARTS = 20

/** One turn of the assistant. */
export interface CoachTurn {
  sessionId: string
  epoch: string
  /** Its login for the model and the server. */
  token: string
}

const Application = z.object({
  jobId: z.number().optional(),
  positionId: z.number().optional(),
  url: z.string().optional(),
  profileId: z.number().optional(),
  again: z.boolean().optional(),
})

const describe = ({ id, company, jobPosition, status, attention, ...task }: ApplicationTask) => ({
  taskId: id,
  title: [company, jobPosition].filter(Boolean).join(' · '),
  status,
  waitingLabel: attention?.action ?? (task.submissionConfirmation ? todoActions.approve : ''),
  page: `/dashboard/apply/${id}`,
})

/** Carries out what the assistant wants done outside its own process. */
export function createCoachCommands(
  { store, state, address }: Pick<ServerParts, 'store' | 'state' | 'address'>,
  pages: TaskPages,
  sessions: CoachSessions,
) {
  const callsOf = ({ token }: CoachTurn) => ownCalls(address(), token)

  async function callTool(
    { sessionId: id, token }: CoachTurn,
    { name, args }: AgentCommand,
  ): Promise<WorkbenchReply> {
    if (!findCoachTool(String(name))) return { unsupported: true }
    const task = { id, kind: 'conversation', serverTask: false, profileId: null } as const
    const asking = { ...task, ...heardOf(id) }
    const request = agentRequest('tools.invoke', asking, { name, args })
    const { status, message, result } = await askServer(address(), token, request)
    return status < 400 ? { result } : { rejected: message }
  }

  const heardOf = (sessionId: string) => heardIn(store.coachMessages.under(sessionId))

  /** The assistant reads strangers' texts: only the job hall and its user decide where an application begins. */
  function assertStart(sessionId: string, { jobId, url, positionId }: z.infer<typeof Application>) {
    const position = store.positions.find(positionId ?? 0)
    const place = (jobId ? state.jobs.get(jobId) : undefined)?.url ?? url ?? position?.url
    if (!place) return
    const job = [...state.jobs.values()].find((one) => one.url === place)
    const own = !url && position && isUsersPosition(position) ? position : undefined
    const named = job
      ? { companies: [job.company, job.brand ?? ''], title: job.title }
      : own && { companies: [own.companyName], title: own.title }
    assertWanted(place, named ?? null, heardOf(sessionId))
  }

  /** The job becomes a position of the user's first, as when they apply in the job hall. */
  async function start(turn: CoachTurn, given: unknown) {
    const { jobId, ...asked } = Application.parse(given)
    if (jobId) delete asked.url
    assertStart(turn.sessionId, { ...asked, jobId })
    const calls = callsOf(turn)
    const job = jobId && state.jobs.get(jobId)
    if (jobId && !job) throw new Refusal(422, '岗位不存在或已下架')
    const tracked =
      job && (await calls(positionCalls).track({ body: positionDraftFromJob(job, 'coach') }))
    const body = { ...asked, ...(tracked && { positionId: tracked.id }) }
    return describe(await calls(taskCalls).create({ body }))
  }

  async function startAll(turn: CoachTurn, applications: unknown) {
    const all = z.array(z.unknown()).min(1).max(MOST_STARTS).safeParse(applications).data
    if (!all) throw new Error('每次可分派 1–20 个岗位')
    const starts = []
    // One after the other, so that none of them starts twice.
    for (const application of all) {
      starts.push(...(await Promise.allSettled([start(turn, application)])))
    }
    return tellStarts(starts)
  }

  async function tellStatus(turn: CoachTurn, id: unknown) {
    const query = { page: 1, pageSize: 50 }
    const { items } = await callsOf(turn)(taskCalls).list({ query })
    return items.filter((task) => !id || task.id === id).map(describe)
  }

  /** The assistant's browser opens when it is first wanted. */
  async function open({ sessionId: id, epoch }: CoachTurn): Promise<{ endpoint: string }> {
    const isReady = store.coachSessions.find(id)?.browser?.status === 'READY'
    const status = isReady ? 'READY' : 'STARTING'
    sessions.noteBrowser(id, { status, mode: 'agent', reason: null })
    try {
      const endpoint = await pages.connect({ id }, epoch)
      sessions.noteBrowser(id, { status: 'READY' })
      return { endpoint }
    } catch (error) {
      sessions.noteBrowser(id, NO_BROWSER)
      throw error
    }
  }

  async function manageTabs(turn: CoachTurn, command: AgentCommand): Promise<TaskTabs> {
    if (!pages.isOpen(turn.sessionId)) await open(turn)
    return pages.manageTabs(turn.sessionId, command)
  }

  /** The next step there is the user's. */
  function handOver({ sessionId: id }: CoachTurn, command: AgentCommand) {
    const hook = TaskHook.parse(command)
    if (hook.hook === 'attention' && hook.value) {
      const { action, nextStep } = hook.value
      const reason = [action, nextStep].filter(Boolean).join('，')
      sessions.noteBrowser(id, { mode: 'human', reason })
    }
    return { ok: true }
  }

  return {
    async carryOut(turn: CoachTurn, command: AgentCommand): Promise<unknown> {
      switch (command.action) {
        case 'coach_tool':
          return callTool(turn, command)
        case 'start_application':
          return tellStart(start(turn, command))
        case 'start_applications':
          return startAll(turn, command.applications)
        case 'application_status':
          return tellStatus(turn, command.id)
        case 'cdp_connect':
          return open(turn)
        case 'tabs':
          return manageTabs(turn, command)
        case 'screenshot':
          return pages.screenshot(turn.sessionId)
        case 'task_hook':
          return handOver(turn, command)
        default:
          throw new Error('不支持这项操作')
      }
    },
  }
}
