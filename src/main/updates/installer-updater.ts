import { errorClass } from '@/src/main/usage'
import { createFlights } from '@/web/model/single-flight'
import { failureText } from './failure-text'
import { downloadingQuestion, failureQuestion, installQuestion } from './installer-questions'
import type { UpdatePrompt } from './update-prompt'
import type { InstallerState } from './update-states'
import { CHECK_EVERY_MS, FOCUS_CHECK_MS } from './update-timing'
import { moreTasksQuestion } from './workbench-questions'

const REQUIRED_PROMPT_MS = 10 * 60_000

/** Brings newer installers of this client. */
export interface InstallerSource {
  /** Null when this client is the newest one. */
  find: () => Promise<NewInstaller | null>
}

export interface NewInstaller {
  readonly version: string
  download: () => Promise<void>
  /** Puts the new client in this one's place; false when the user doesn't allow it. */
  install: () => Promise<boolean>
  /** The same once this client has ended. */
  installAfterEnd: () => void
}

export interface InstallerUpdaterParts {
  /** Null where this client can't replace itself. */
  source: InstallerSource | null
  /** Where people download an installer themselves. */
  downloadUrl: string | undefined
  prompt: UpdatePrompt
  /** Applications under way. */
  busy: () => number
  openDownloadPage: (url: string) => Promise<void>
  /** Nothing typed would be lost, or the user gives it up. */
  mayLeavePages: () => Promise<boolean>
  restart: () => void
  track: (details: object) => void
  downloadCompleted: (details: object) => void
  now: () => number
}

type Trigger = 'automatic' | 'startup' | 'scheduled' | 'foreground' | 'manual'

/** Replaces the whole client by a newer one, with its user's consent. */
export function createAppUpdater(parts: InstallerUpdaterParts) {
  const { source, downloadUrl, prompt, busy, track, now } = parts
  const state: InstallerState = {
    status: source ? 'idle' : 'disabled',
    version: null,
    required: false,
    error: null,
  }
  const flights = createFlights()
  let found: NewInstaller | null = null
  let offered: string | null = null
  const completed = new Set<string>()
  let lastCheck = -Infinity
  let lastRequired = -Infinity
  let installsAtEnd = true
  let timer: NodeJS.Timeout | undefined
  const is = (...statuses: InstallerState['status'][]) => statuses.includes(state.status)

  async function check(trigger: Trigger = 'automatic'): Promise<void> {
    if (source && !is('ready', 'downloading')) {
      await flights('check', () => look(source, trigger))
    }
  }

  async function look({ find }: InstallerSource, trigger: Trigger): Promise<void> {
    lastCheck = now()
    state.status = 'checking'
    track({ phase: 'checking', source: trigger })
    try {
      found = await find()
    } catch (error) {
      fail(error)
      if (state.required) void offer()
      return
    }
    if (!found) {
      Object.assign(state, { status: 'idle', error: null })
      track({ phase: 'not_available' })
      return
    }
    const { version } = found
    Object.assign(state, { status: 'downloading', version })
    track({ phase: 'available', version })
    void bring(found)
  }

  async function bring({ version, download }: NewInstaller): Promise<void> {
    try {
      await download()
    } catch (error) {
      fail(error)
      if (state.required) await offer()
      return
    }
    Object.assign(state, { status: 'ready', error: null })
    track({ phase: 'downloaded', version })
    if (!completed.has(version)) parts.downloadCompleted({ source: 'automatic_update', version })
    completed.add(version)
    await offer()
  }

  function fail(error: unknown): void {
    const stage = state.status
    Object.assign(state, { status: 'error', error: failureText(error) })
    track({ phase: 'failed', stage, ...errorClass(error) })
  }

  /** Each version once, or as long as nothing else works. */
  async function offer(isWanted = false): Promise<void> {
    const isNews = is('ready') && offered !== state.version
    if (!state.required && !isNews) return
    // A dialog that can't be shown comes again with the next check.
    await flights('offer', () => ask(isWanted)).catch(() => (offered = null))
  }

  async function ask(isWanted: boolean): Promise<void> {
    const isUnderWay = () => is('checking', 'downloading')
    if (isUnderWay()) await prompt(downloadingQuestion)
    // The download may have come to its end under the message.
    if (is('ready')) await askToRestart(isWanted)
    else if (!isUnderWay()) await offerDownloadPage()
  }

  async function offerDownloadPage(): Promise<void> {
    const answer = await prompt(failureQuestion(state, downloadUrl))
    if (downloadUrl && answer === 0) await parts.openDownloadPage(downloadUrl)
  }

  async function askToRestart(isWanted: boolean): Promise<void> {
    const { version } = state
    offered = version
    const running = busy()
    const agrees = (await prompt(installQuestion(state, running, isWanted))) === 0
    track({ phase: 'choice', version, action: agrees ? 'restart' : 'later', busy: running > 0 })
    if (!agrees) return
    const runningNow = busy()
    const isSure =
      runningNow <= running || (await prompt(moreTasksQuestion(runningNow, '停止本机执行'))) === 0
    if (isSure && (await parts.mayLeavePages())) await install()
  }

  /** True when the client now ends for its successor. */
  async function install(): Promise<boolean> {
    if (!found || !is('ready')) return false
    track({ phase: 'install', version: found.version })
    installsAtEnd = false
    try {
      if (await found.install()) {
        parts.restart()
        return true
      }
    } catch (error) {
      fail(error)
      await offerDownloadPage()
    }
    installsAtEnd = true
    return false
  }

  return {
    state: state as Readonly<InstallerState>,
    downloadUrl,
    check,
    /** A new installation brings the new workbench along. */
    async restartForWorkbench(): Promise<void> {
      if (!(await parts.mayLeavePages()) || (await install())) return
      installsAtEnd = false
      parts.restart()
    },
    start(): void {
      if (!source || timer) return
      timer = setInterval(() => void check('scheduled'), CHECK_EVERY_MS).unref()
      void check('startup')
    },
    /** The window has come to the front. */
    focused(): void {
      if (timer && now() - lastCheck >= FOCUS_CHECK_MS) void check('foreground')
    },
    /** The server has refused this version, as it will refuse every request from now on. */
    async required(): Promise<void> {
      state.required = true
      if (now() - lastRequired < REQUIRED_PROMPT_MS) return
      lastRequired = now()
      if (!is('ready', 'downloading')) {
        await check()
        // A failure has told of itself, and so has a download that was there at once.
        if (is('error', 'ready')) return
      }
      await offer()
    },
    async offerAgain(): Promise<void> {
      if (!is('ready')) return
      offered = null
      await offer(true)
    },
    /** The client ends. */
    stop(): void {
      clearInterval(timer)
      if (is('ready') && installsAtEnd) found?.installAfterEnd()
    },
  }
}
export type InstallerUpdater = ReturnType<typeof createAppUpdater>
