import { vi } from 'vitest'
import { ServerError } from '@/src/main/account'
import { TaskControls } from '@/src/main/runs'
import {
  addMessage,
  type ClientState,
  type DesktopTask,
  newTask,
  signedInUid,
  type TaskStart,
} from '@/src/main/tasks'
import type { WorkbenchReply } from '@/web/model/agents/agent-commands'
import { type ApplicationParts, createApplications } from './applications'

type Parts = ApplicationParts

export const SITE = 'https://jobs.example/1'
export const position = (id: number, url: string, status = 'SCREENED') => ({
  id,
  url,
  status,
  subStatus: 'SAVED',
  title: '前端开发',
  companyName: '青禾科技',
})

/** The applications of a client whose server and pages are what the test says. */
export function openApplicationsOf(state: ClientState) {
  const leases = new TaskControls()
  const known: Record<string, unknown> = { positions: [], profile: { basic_info: {} } }
  const write = vi.fn<Parts['account']['workspaceWrite']>(async ({ body }) => ({
    subStatus: 'SAVED',
    id: 90,
    ...(body as object),
  }))
  const request = vi.fn<Parts['server']['request']>(async () => null)
  const call = vi.fn<Parts['workbench']['call']>(async (): Promise<WorkbenchReply> => ({}))
  const register = vi.fn<(task: DesktopTask) => Promise<void>>(async (task) => {
    task.serverTask = true
  })
  const report = vi.fn<Parts['copies']['report']>(async () => null)
  const agent = { isReady: vi.fn<() => boolean>(() => true) }
  const showApplication = vi.fn<Parts['showApplication']>()
  const parts = {
    state,
    leases,
    account: {
      requireAccount: async () => signedInUid(state),
      selectedProfileSummary: () => ({ id: 3, name: null, ownerUid: 7 }),
      selectedProfileData: async () => ({ id: 3, text: '线上档案' }),
      workspaceRead: async (action) => ({ result: known[action] }),
      workspaceWrite: write,
    },
    agent,
    server: { request },
    workbench: { call },
    copies: {
      ensureServerTask: register,
      close: async () => true,
      report,
      reportSuccess: async () => {},
    },
    tabs: { createTab: async () => {} },
    witnesses: {},
    showApplication,
    drainQueue: () => {},
    publish: () => {},
    track: () => {},
  } satisfies Parts
  const makeTask = (start: TaskStart = {}) =>
    newTask(state, { kind: 'application', url: SITE, profileId: 3, ...start })
  return {
    ...createApplications(parts),
    state,
    leases,
    known,
    write,
    request,
    call,
    register,
    report,
    agent: parts.agent,
    showApplication,
    makeTask,
    tasks: () => [...state.tasks.values()],
    /** The turn of a conversation that delegates. */
    delegate: (said = `帮我投递 ${SITE}`) => {
      const task = newTask(state, { kind: 'conversation' })
      addMessage(task, 'user', said)
      task.runProfile = { text: '{}', id: 4, attachments: [{ id: 1, name: 'a', localPath: '/a' }] }
      return { task, epoch: leases.acquire(task.id) }
    },
    refuse: (status: number) => Promise.reject(new ServerError('服务端拒绝', status)),
  }
}
