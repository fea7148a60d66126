import { randomUUID } from 'node:crypto'
import { setTimeout as sleep } from 'node:timers/promises'
import { z } from 'zod'
import { recorderCall, recordingScript } from '@/platform/page-recorder'
import { askServer, mayPass, type Server, ServerError } from '@/src/main/account'
import {
  type ClientState,
  type DesktopTask,
  finishedTask,
  ownsTask,
  tabsOf,
  type TaskTab,
} from '@/src/main/tasks'
import { CUSTOM_EVENT, REPLAY_ACTION_TAG, actIn } from '@/web/model/browsers/replay-actions'
import { desktopApplicationCalls } from '@/web/model/calls/desktop-applications'
import { BufferedEvent, type RecordingChunk } from '@/web/model/client/desktop-recording'
import type { JsonObject } from '@/web/model/field-types'
import { createFlights } from '@/web/model/single-flight'
import { createSession, type Outcome, type Session } from './session'

const WORLD = 1201
const LAST_LOOK_MS = 1000

const script = recordingScript({ sampling: { mousemove: 120, scroll: 120, input: 'last' } })

const Taken = z.array(BufferedEvent)

export interface RecorderParts {
  state: ClientState
  leases: Record<'onBegin' | 'onEnd', (follow: (taskId: string) => void) => void>
  server: Pick<Server, 'request'>
  now?: () => number
}

/** Records the pages of applications, for the workbench to play them again. */
export function createRecorder({ state, leases, server, now = Date.now }: RecorderParts) {
  const sessions = new Map<string, Session>()
  const looks = createFlights()
  leases.onBegin((taskId) => {
    // A page may have been opened before the server knew of its application.
    if (!sessions.has(taskId)) for (const tab of tabsOf(state, taskId)) inject(tab)
  })
  leases.onEnd((taskId) => sessions.get(taskId)?.agentTurns.onEnd(now()))

  /** Records the document that a tab shows now, if it is one of an application under way. */
  function inject({ taskId, view: { page } }: TaskTab): void {
    const task = state.tasks.get(taskId)
    if (task?.kind !== 'application' || !task.serverTask || finishedTask(task)) return
    if (!sessions.has(taskId)) {
      const session = createSession({ send: (chunk) => send(taskId, chunk), now })
      sessions.set(taskId, session)
    }
    page.runIsolated(WORLD, [script]).catch(() => {})
  }

  async function send(id: string, body: RecordingChunk): Promise<Outcome> {
    try {
      await askServer(server, desktopApplicationCalls.record, { id, body })
      return 'taken'
    } catch (error) {
      const status = error instanceof ServerError ? error.status : 0
      return status >= 400 && status < 500 && !mayPass(error) ? 'refused' : 'unanswered'
    }
  }

  /** The task's own page in front; what happens behind it would only disturb the replay. */
  const isInFront = (tab: TaskTab) => state.tasks.get(tab.taskId)?.activeTabId === tab.id

  async function look(session: Session, { id, view: { page } }: TaskTab): Promise<void> {
    // Looking would wake it.
    if (page.destroyed || page.asleep || session.rests) return
    const take = recorderCall('take', session.tabId !== id)
    const text = await page.runIsolated(WORLD, [take]).catch(() => undefined)
    if (typeof text !== 'string') return
    session.tabId = id
    const entries = Taken.parse(JSON.parse(text))
    session.add(entries)
    for (const { event } of entries) {
      const act = actIn(event)
      const isUsers = act && !session.agentTurns.has(act.timestamp)
      if (isUsers) note(session, { ...act, id: randomUUID(), actor: 'user' })
    }
    session.agentTurns.forget()
  }

  function note(session: Session, marker: { timestamp: number; [field: string]: unknown }): void {
    const { timestamp } = marker
    const event = {
      type: CUSTOM_EVENT,
      timestamp,
      data: { tag: REPLAY_ACTION_TAG, payload: marker },
    }
    session.add([{ event, isCheckout: false, pageUrl: '', pageTitle: '', emittedAt: timestamp }])
  }

  async function collect(tab: TaskTab): Promise<void> {
    const session = sessions.get(tab.taskId)
    // Another account's login would have the server refuse it.
    if (!session || !isInFront(tab) || !ownsTask(state, state.tasks.get(tab.taskId))) return
    await looks(tab.id, () => look(session, tab))
    await session.sendWhenDue()
  }

  async function end(taskId: string, session: Session): Promise<void> {
    await session.sendAll()
    const body = session.finish()
    if (!body) return
    // The server also notices by itself that nothing comes any more.
    await askServer(server, desktopApplicationCalls.finishRecording, { id: taskId, body }).catch(
      () => {},
    )
  }

  return {
    inject,
    collect,
    /** To be called every two seconds. */
    collectAll(): void {
      for (const tab of state.tabs.values()) void collect(tab)
    },
    /** Puts a step of the agent among what is recorded. */
    mark({ id }: DesktopTask, marker: JsonObject): void {
      const session = sessions.get(id)
      const timestamp = Number(marker.timestamp)
      if (!session || !Number.isFinite(timestamp)) return
      session.agentTurns.onStep(timestamp)
      note(session, { ...marker, timestamp })
    },
    flush: ({ id }: DesktopTask) => void sessions.get(id)?.sendNow(),
    /** Settles when the page has been read and may be closed. */
    async finish({ id }: DesktopTask): Promise<void> {
      const session = sessions.get(id)
      if (!session) return
      sessions.delete(id)
      const tab = [...state.tabs.values()].find((one) => one.taskId === id && isInFront(one))
      // A page that hangs keeps nobody waiting.
      if (tab) await Promise.race([look(session, tab), sleep(LAST_LOOK_MS, null, { ref: false })])
      void end(id, session)
    },
  }
}

export type Recorder = ReturnType<typeof createRecorder>
