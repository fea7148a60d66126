import { vi } from 'vitest'
import type { Agent } from '@/src/main/agent'
import { type ClientState, type DesktopTask, newTask, type TaskStart } from '@/src/main/tasks'
import type { MessageToWorker } from '@/web/model/agents/agent-messages'
import {
  createEndRun,
  createKeepAnswers,
  createKeepTold,
  createPrompt,
  createRunningTurn,
  createRunQueue,
  createStartRun,
  createStopTask,
  createTaskControl,
  TaskControls,
} from './index'

/** The runs of a client whose agent, server and pages are what the test says. */
export function openRunsOf(state: ClientState, dataRoot: string) {
  const leases = new TaskControls()
  const sent: MessageToWorker[] = []
  const call = vi.fn<Agent['call']>(async () => ({ accepted: false }))
  const agent = {
    call,
    isReady: () => true,
    send: (message: MessageToWorker) => void sent.push(message),
    markUsed: () => {},
    showModel: () => {},
  }
  const request = vi.fn<(route: string, options?: object) => Promise<unknown>>(async () => ({
    provider: 'local',
    model: 'scripted',
  }))
  const server = {
    request,
    base: 'https://api.example',
    login: async () => 'secret-login',
    download: async () => null,
    deletedAccount: async () => null,
  }
  const report = vi.fn<(task: DesktopTask, report: object) => Promise<void>>(async () => {})
  const copies = {
    ensureServerTask: async () => {},
    ensureApplicationReady: async (task: DesktopTask) =>
      void Object.assign(task, { serverTask: true, assetsPrepared: true }),
    report,
    tell: report,
    close: async () => true,
    postMessage: async () => null,
  }
  const recordSucceeded = vi.fn<() => Promise<void>>(async () => {})
  const shown = {
    layout: () => {},
    publish: () => {},
    clearPreview: () => {},
    returnDetached: () => {},
  }
  const drainQueue = () => queue()
  const parts = {
    state,
    leases,
    agent: agent as unknown as Agent,
    server,
    copies,
    recordSucceeded,
    shown,
    publish: () => {},
    drainQueue,
    track: () => {},
    witnesses: {},
  }
  const queue = createRunQueue({ ...parts, startRun: createStartRun(parts) })
  const { keepAnswers, keepAgain } = createKeepAnswers(parts)
  const turn = createRunningTurn({ ...parts, keepAnswers })
  const materials = [{ id: 5, name: '简历.pdf', path: 'files/5', type: 'resume' }]
  const control = createTaskControl({
    ...parts,
    stopTask: createStopTask(parts),
    tabs: { createTab: async () => {}, selectTab: () => {}, disposeTab: () => {} },
    savePreferences: () => {},
    demoUrl: () => '',
    openAssistant: () => {},
    openWorkbenchPage: () => {},
    log: () => {},
  })
  const prompt = createPrompt({
    ...parts,
    turn,
    keepTold: createKeepTold(parts),
    dataRoot,
    account: {
      requireAccount: async () => 7,
      selectedProfileData: async () => ({ id: 3, text: '{}' }),
      workspaceRead: async () => ({ result: materials }),
    },
    newConversation: control.newConversation,
  })
  return {
    state,
    sent,
    call,
    request,
    copies,
    recordSucceeded,
    turn,
    keepAgain,
    control,
    prompt,
    drainQueue,
    ...createEndRun(parts),
    makeTask: (start: TaskStart = {}) => newTask(state, { kind: 'conversation', ...start }),
    /** What the worker was given to do. */
    runs: () => sent.filter((message) => message.type === 'run'),
  }
}
