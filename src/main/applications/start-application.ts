import { browserUrl, findBrowserUrl } from '@/platform/agent-pages'
import type { Account, ServerCopies } from '@/src/main/account'
import { profileText } from '@/src/main/account'
import type { Agent } from '@/src/main/agent'
import type { AgentRun } from '@/src/main/agent-browser'
import type { TaskControl, TaskControls } from '@/src/main/runs'
import {
  type ClientState,
  DELEGATED_BRIEF,
  type DesktopTask,
  finishedTask,
  newTask,
  ownsTask,
  heardOf,
  signedInUid,
  tabsOf,
} from '@/src/main/tasks'
import { assertAgentAction } from '@/web/model/agents/agent-roles'
import { assertWanted, isUsersPosition } from '@/web/model/applications/application-places'
import { isSameJob } from '@/web/model/applications/same-job'
import { ApplicationStart, type ApplicationStarted } from '@/web/model/client/desktop-bridges'
import { JsonObject } from '@/web/model/field-types'
import { createFlights } from '@/web/model/single-flight'
import { queueBrief } from './queue-brief'
import { requireOwner } from './require-owner'
import { findTarget, type StartTarget } from './start-target'
import { type KnownPosition, positionTitle, trackPosition } from './tracked-positions'

const CREATED = '已创建独立投递 Agent，在后台执行。助手对话保持不变，请通过任务卡片查看或接管。'

export interface StartParts {
  state: ClientState
  leases: Pick<TaskControls, 'assert'>
  account: Pick<
    Account,
    'requireAccount' | 'selectedProfileSummary' | 'workspaceRead' | 'workspaceWrite'
  >
  agent: Pick<Agent, 'isReady'>
  copies: Pick<ServerCopies, 'ensureServerTask' | 'close'>
  tabs: {
    createTab(url: string, task: DesktopTask, options: { activate: boolean }): Promise<unknown>
  }
  showApplication: TaskControl['showApplication']
  drainQueue: () => void
  publish: () => void
  track: (event: string, details: object) => void
}

/** One start, with what it was asked for and by whom. */
interface Start {
  input: ApplicationStart
  /** The conversation whose agent delegates; none for the workbench. */
  context: AgentRun | undefined
  owner: number
  isShown: boolean
  /** The account or the conversation's turn may be over. To be asked after every wait. */
  assertOwner: () => void
}

/** Otherwise the task and its page are only prepared. */
const isRun = ({ autoStart }: ApplicationStart) => autoStart !== false

/** So far it only holds its page for its user, also where the server has refused it. */
const isPrepared = ({ serverTask, epoch, pending }: DesktopTask) =>
  !serverTask && epoch === null && pending.length === 0

/** Starts one agent for one opening, however often it is asked for. */
export function createStartApplication(parts: StartParts) {
  const { state, account, agent, copies, tabs } = parts
  const starts = createFlights(() => signedInUid(state))

  function assertOwner(owner: number, context: AgentRun | undefined): void {
    if (signedInUid(state) !== owner) throw new Error('登录账户已经变化，请重新投递')
    if (!context) return
    const { task, epoch } = context
    assertAgentAction(task.kind, 'start_application')
    parts.leases.assert(task.id, epoch)
    if (!ownsTask(state, task)) throw new Error('任务已停止')
  }

  const isThere = (url: string) => (position: KnownPosition) =>
    findBrowserUrl(position.url, state.workbenchOrigin) === url

  /** An agent reads strangers' texts: only the job hall and its user decide where an application begins. */
  function assertStart(
    { input }: Start,
    task: DesktopTask,
    url: string,
    { positions, details, brand }: StartTarget,
  ): void {
    const isOfHall = input.jobId !== undefined
    const saved = positions.filter((one) => isThere(url)(one) && isUsersPosition(one))
    const known = isOfHall ? details : (saved.find(({ id }) => id === input.positionId) ?? saved[0])
    const { companyName = '', title = '' } = known ?? {}
    const job = known ? { companies: [companyName, brand ?? ''], title } : null
    assertWanted(url, job, heardOf(task))
  }

  function rememberDelegation({ context }: Start, taskId: string): void {
    if (!context) return
    const { task } = context
    if (!task.delegatedApplicationIds.includes(taskId)) {
      task.delegatedApplicationIds = [...task.delegatedApplicationIds, taskId]
    }
    parts.publish()
  }

  function show({ isShown }: Start, task: DesktopTask | undefined): void {
    if (isShown && task) parts.showApplication(task)
  }

  function findStarted(url: string, positionId: number | null): DesktopTask | undefined {
    return [...state.tasks.values()].find((task) => {
      if (task.kind !== 'application' || !ownsTask(state, task) || finishedTask(task)) return false
      // Two positions behind one employer's entry are two.
      if (positionId !== null && task.positionId !== null) return task.positionId === positionId
      return (task.applicationUrl || task.initialUrl) === url
    })
  }

  async function reuse(start: Start, task: DesktopTask, url: string): Promise<ApplicationStarted> {
    if (tabsOf(state, task.id).length === 0) {
      await tabs.createTab(url, task, { activate: start.isShown })
      start.assertOwner()
    }
    show(start, task)
    rememberDelegation(start, task.id)
    return { desktop: true, taskId: task.id, title: task.title, status: task.status, reused: true }
  }

  async function readProfile({ input, context, assertOwner: assertStill }: Start) {
    const { runProfile, profileId } = context?.task ?? {}
    const bound = runProfile ? runProfile.id : profileId
    const id = input.profileId ?? (context ? bound : account.selectedProfileSummary().id)
    if (!Number.isSafeInteger(id) || Number(id) < 1) throw new Error('请先选择求职档案')
    const { result } = await account.workspaceRead('profile', { id })
    assertStill()
    if (result === null) throw new Error('所选档案还是空的，请先在档案中心填写或上传简历')
    const form = JsonObject.safeParse(result)
    if (!form.success) throw new Error('所选档案暂时无法读取')
    return { text: profileText(form.data), id }
  }

  function assertReady(): void {
    if (!agent.isReady()) throw new Error(state.agent.agentError ?? '助手正在启动')
  }

  async function createPosition(
    { context, owner, assertOwner: assertStill }: Start,
    url: string,
    details: StartTarget['details'],
  ): Promise<KnownPosition> {
    const source = details.source ?? (context ? 'coach' : 'manual')
    const position = await trackPosition(account, owner, { ...details, source, url })
    assertStill()
    return position
  }

  /** Without its copy on the server the task must not stay, nor the copy without the task. */
  async function register(task: DesktopTask, start: Start): Promise<void> {
    const { input, assertOwner: assertStill } = start
    try {
      const { recommendation, again } = input
      await copies.ensureServerTask(task, { recommendation, again })
      assertStill()
    } catch (error) {
      // One that was there before keeps its page.
      if (tabsOf(state, task.id).length === 0) state.tasks.delete(task.id)
      parts.publish()
      if (task.serverTask) void copies.close(task).catch(() => {})
      throw error
    }
  }

  /** `prepared`: the task that so far has only held the page for its user. */
  async function createTask(
    start: Start,
    url: string,
    { details }: StartTarget,
    known: KnownPosition | undefined,
    prepared: DesktopTask | undefined,
  ): Promise<DesktopTask> {
    const { input, context } = start
    const profile = await readProfile(start)
    if (isRun(input)) assertReady()
    const position = known ?? (await createPosition(start, url, details))
    const facts = {
      profile: profile.text,
      profileId: profile.id,
      profileSource: 'manual',
      positionId: position.id,
      title: positionTitle(position),
      applicationUrl: url,
      originConversationId: context?.task.id ?? null,
    } as const
    if (prepared) return Object.assign(prepared, facts)
    return newTask(state, { kind: 'application', url, ...facts })
  }

  async function open(start: Start, task: DesktopTask, url: string): Promise<void> {
    const { input, context, isShown } = start
    if (isRun(input)) await register(task, start)
    task.applicationAttachments = context?.task.runProfile?.attachments ?? []
    if (tabsOf(state, task.id).length === 0) {
      await tabs.createTab(url, task, { activate: isShown })
    }
    start.assertOwner()
    // The user may have closed it again while its page was opened.
    if (finishedTask(task)) throw new Error('这个任务已结束')
    show(start, task)
    if (!isRun(input)) return
    queueBrief(task, DELEGATED_BRIEF)
    parts.drainQueue()
  }

  async function begin(
    start: Start,
    url: string,
    target: StartTarget,
  ): Promise<ApplicationStarted> {
    const { input, context } = start
    const named = target.positions.find(({ id }) => id === input.positionId)
    if (named && !isThere(url)(named)) {
      throw new Error('岗位记录与官网链接不一致，请刷新后重试')
    }
    const asked = { title: target.details.title, url }
    const isMeant = (position: KnownPosition) =>
      isThere(url)(position) && isSameJob({ ...position, url }, asked)
    const known = named ?? target.positions.find(isMeant)
    const started = findStarted(url, known?.id ?? null)
    if (started && !(isRun(input) && isPrepared(started))) return reuse(start, started, url)

    const task = await createTask(start, url, target, known, started)
    await open(start, task, url)
    const { id: taskId, title, status, positionId } = task
    const source = context ? 'assistant' : 'workbench'
    parts.track('desktop_application_started', { taskId, positionId, source })
    rememberDelegation(start, taskId)
    parts.publish()
    return { desktop: true, taskId, title, status, reused: false, positionId, message: CREATED }
  }

  function join(start: Start, started: ApplicationStarted): ApplicationStarted {
    start.assertOwner()
    show(start, state.tasks.get(started.taskId))
    rememberDelegation(start, started.taskId)
    return { ...started, reused: true }
  }

  return async function startApplication(
    given: unknown,
    context?: AgentRun,
  ): Promise<ApplicationStarted> {
    const input = ApplicationStart.safeParse(given).data
    if (!input) throw new Error('任务参数无效')
    const owner = await requireOwner(account)
    const assertStill = () => assertOwner(owner, context)
    assertStill()
    const isShown = !context && !input.background
    const start: Start = { input, context, owner, isShown, assertOwner: assertStill }
    const source = context ? 'coach' : 'job_hall'
    const target = await findTarget(account, input, source, assertStill)
    const url = browserUrl(target.url, state.workbenchOrigin)
    if (context) assertStart(start, context.task, url, target)

    let isFirst = false
    const started = await starts(`${input.positionId ?? input.jobId ?? ''} ${url}`, () => {
      isFirst = true
      return begin(start, url, target)
    })
    return isFirst ? started : join(start, started)
  }
}
