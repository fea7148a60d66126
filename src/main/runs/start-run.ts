import { setTimeout as sleep } from 'node:timers/promises'
import { z } from 'zod'
import { SubmissionGuard } from '@/platform/agent-pages'
import type { Server, ServerCopies } from '@/src/main/account'
import type { Agent } from '@/src/main/agent'
import { type ClientState, type DesktopTask, failTurn, tabsOf } from '@/src/main/tasks'
import type { TaskControls } from './leases'
import { restReporter } from './report-rest'
import type { RunStart } from './run-message'
import { stillHeld } from './still-held'

/** What the server knows of its model; the rest is for the worker. */
const ServedModel = z.looseObject({ provider: z.string(), model: z.string() })
type ServedModel = z.infer<typeof ServedModel>

export interface StartRunParts {
  state: ClientState
  leases: TaskControls
  agent: Agent
  server: Server
  copies: Pick<ServerCopies, 'report' | 'tell'>
  publish: () => void
}

const GET = { method: 'GET' }
const BETWEEN_LOOKS = 200

/** Hands a run to the agent worker. */
export function createStartRun(parts: StartRunParts) {
  const { leases, agent, server, copies } = parts
  let route: Promise<ServedModel> | null = null

  /** Asked once; a failed answer is not kept. */
  function modelRoute(): Promise<ServedModel> {
    route ??= server
      .request('/desktop-agent/model', GET)
      .then((answer) => ServedModel.parse(answer))
      .catch((error: unknown) => {
        route = null
        throw error
      })
    return route
  }

  const modelAddress = ({ kind, id }: DesktopTask) =>
    kind === 'application'
      ? `${server.base}/desktop-agent/applications/${id}/llm`
      : `${server.base}/desktop-agent/assistant/llm`

  async function start(task: DesktopTask, run: RunStart): Promise<void> {
    const token = await server.login()
    if (task.kind === 'application') await copies.report(task, { status: 'RUNNING' })
    // A run that was stopped meanwhile never reaches the worker.
    if (!stillHeld(parts, run)) return
    agent.markUsed()
    const [model, skills] = await Promise.all([
      modelRoute(),
      server.request('/desktop-agent/skills', GET),
    ])
    if (!stillHeld(parts, run)) return
    agent.showModel(`${model.provider}/${model.model}`)
    const access = { ...model, baseURL: modelAddress(task), token }
    const pages = tabsOf(parts.state, task.id).map(({ view }) => view.page)
    // A form that is still on its way looks like one that hasn't been sent.
    const sendings = pages.map((page) => SubmissionGuard.of(page).ownSending)
    while (sendings.some(({ isAwaited }) => isAwaited)) {
      await sleep(BETWEEN_LOOKS)
      if (!stillHeld(parts, run)) return
    }
    const isAsked = task.submissionConfirmation?.operation === 'received'
    task.isUnclear = sendings.some((one) => one.takeUnclear()) || task.isUnclear === true
    const isUnclear = task.isUnclear || isAsked
    const missed = SubmissionGuard.takeMissed(pages)
    agent.send({ ...run, type: 'run', missed, isUnclear, model: access, skills })
  }

  /** False when the run has failed before it began. */
  return async function startRun(task: DesktopTask, run: RunStart): Promise<boolean> {
    try {
      await start(task, run)
      return true
    } catch (error) {
      if (task.epoch !== run.epoch) return true
      leases.stop(task.id)
      const text = error instanceof Error ? error.message : String(error)
      const reportRest = restReporter(copies, task)
      failTurn(task, text)
      reportRest({ error: text })
      parts.publish()
      return false
    }
  }
}
