import { createFlights } from '@/web/model/single-flight'
import { failureText } from './failure-text'
import type { InstallerUpdater } from './installer-updater'
import type { UpdateSource } from './release-source'
import type { UpdatePrompt } from './update-prompt'
import type { WorkbenchUpdateState } from './update-states'
import { CHECK_EVERY_MS, FOCUS_CHECK_MS } from './update-timing'
import { moreTasksQuestion, restartQuestion, summaryOf } from './workbench-questions'

export interface WorkbenchUpdaterParts {
  source: UpdateSource
  /** The source brings agents, too. */
  includesAgent: boolean
  prompt: UpdatePrompt
  /** Tasks that a restart would cut off. */
  busy: () => number
  installer: Pick<
    InstallerUpdater,
    'state' | 'check' | 'offerAgain' | 'restartForWorkbench' | 'downloadUrl'
  >
  onChange: (state: Readonly<WorkbenchUpdateState>) => void
  track: (details: object) => void
  log: (text: string) => void
  now: () => number
}

/** Finds newer workbenches and agents while the client runs. Only the user restarts into them. */
export function createWorkbenchUpdater(parts: WorkbenchUpdaterParts) {
  const { source, includesAgent, prompt, busy, installer, track, log, now } = parts
  const state: WorkbenchUpdateState = {
    status: 'idle',
    activeVersion: source.version,
    version: source.version,
    error: null,
  }
  const flights = createFlights()
  /** Waits for a restart, also when a later check fails. */
  let waiting: string | null = null
  let offered: string | null = null
  let lastCheck = -Infinity
  let timer: NodeJS.Timeout | undefined
  let isStopped = false
  /** The user has asked, and gets one answer about everything. */
  let isManual = false

  function change(to: Partial<WorkbenchUpdateState>): void {
    Object.assign(state, to)
    parts.onChange(state)
  }

  async function look(): Promise<void> {
    lastCheck = now()
    change({ status: 'checking', error: null })
    try {
      const found = await source.refresh()
      if (!isStopped) take(found)
    } catch (error) {
      if (!isStopped) fail(error)
    }
    if (!isStopped && !isManual) followUp()
  }

  function take({
    status,
    version = source.version,
  }: Awaited<ReturnType<UpdateSource['refresh']>>) {
    const activeVersion = source.version
    if (status === 'disabled' || status === 'needs-app-update') {
      change({ status, version, activeVersion })
      return
    }
    waiting = version === activeVersion ? null : version
    change({ status: waiting ? 'ready' : 'current', version, activeVersion })
  }

  function fail(error: unknown): void {
    log(`界面更新失败：${String(error)}`)
    change({
      status: waiting ? 'ready' : 'error',
      version: waiting ?? source.version,
      error: failureText(error),
    })
  }

  function followUp(): void {
    // One restart is enough: a new client brings the workbench along.
    const bringsClient = ['downloading', 'ready'].includes(installer.state.status)
    if (state.status === 'ready' && !bringsClient) void offer()
    // A newer installer may bring what the new workbench needs.
    if (state.status === 'needs-app-update') void installer.check('automatic')
  }

  /** A dialog that can't be shown comes again with the next occasion. */
  const forgo = (error: unknown) => log(`界面更新提示失败：${failureText(error)}`)

  const check = () => (isStopped ? Promise.resolve() : flights('check', look))

  /** Each version once; where agents come along, once in a launch. */
  const wasOffered = () => offered !== null && (includesAgent || offered === waiting)

  async function offer(isWanted = false): Promise<void> {
    if (isStopped || state.status !== 'ready' || (!isWanted && wasOffered())) return
    await flights('offer', () => askToRestart(isWanted)).catch(forgo)
  }

  async function askToRestart(isWanted: boolean): Promise<void> {
    const { version, activeVersion } = state
    const running = busy()
    offered = version
    track({ action: 'prompt', version, activeVersion, running })
    let agreed: number | null
    try {
      agreed = await agreeTo(running, isWanted)
    } catch (error) {
      offered = null
      throw error
    }
    if (isStopped) return
    track({
      version,
      ...(agreed === null ? { action: 'defer' } : { action: 'restart', running: agreed }),
    })
    if (agreed !== null) await installer.restartForWorkbench()
  }

  /** How many tasks the user lets end, or null. More may have begun while the question stood there. */
  async function agreeTo(running: number, isWanted: boolean): Promise<number | null> {
    const first = restartQuestion({ state, busy: running, includesAgent, isWanted })
    if ((await prompt(first)) !== 0) return null
    const runningNow = busy()
    if (isStopped || runningNow <= running) return runningNow
    const consequence = '停止本机执行并关闭浏览器窗口'
    return (await prompt(moreTasksQuestion(runningNow, consequence))) === 0 ? runningNow : null
  }

  async function checkAll(): Promise<void> {
    track({ action: 'manual_check', activeVersion: state.activeVersion })
    isManual = true
    try {
      await Promise.all([check(), installer.check('manual')])
      if (!isStopped) await answer()
    } finally {
      isManual = false
    }
  }

  async function answer(): Promise<void> {
    const { state: ofInstaller, downloadUrl } = installer
    // Its restart brings the workbench along.
    if (ofInstaller.status === 'ready') await installer.offerAgain()
    else if (state.status === 'ready') await offer(true)
    else {
      const facts = { workbench: state, installer: ofInstaller, downloadUrl, includesAgent }
      await prompt(summaryOf(facts))
    }
  }

  return {
    state: state as Readonly<WorkbenchUpdateState>,
    check,
    offer,
    /** The user asks for updates of all kinds. */
    manual: () => (isStopped ? Promise.resolve() : flights('manual', checkAll).catch(forgo)),
    start(): void {
      if (timer || isStopped) return
      timer = setInterval(() => void check(), CHECK_EVERY_MS).unref()
      void check()
    },
    /** The window has come to the front. */
    focus(): void {
      if (timer && !isStopped && now() - lastCheck >= FOCUS_CHECK_MS) void check()
    },
    stop(): void {
      isStopped = true
      clearInterval(timer)
    },
  }
}
export type WorkbenchUpdater = ReturnType<typeof createWorkbenchUpdater>
