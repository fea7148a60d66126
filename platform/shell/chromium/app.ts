import { spawn } from 'node:child_process'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { Emitter, isPrevented } from '@/platform/chromium/events'
import type { App, AppEvents } from '@/platform/shell/port'
import { type Lock, takeLock } from './lock'
import { findProgram, programVersion } from './program'

export interface AppOptions {
  name: string
  version: string
  packaged: boolean
  resourcesDir: string
}

export interface AppParts {
  /** The data folder is this client's alone now. */
  onLocked: () => void
  whenReady: () => Promise<void>
  /** Ends the browser in order. */
  end: () => Promise<void>
  setBadge: (count: number) => void
}

export class ChromiumApp extends Emitter<AppEvents> implements App {
  name: string
  readonly version: string
  readonly packaged: boolean
  readonly resourcesDir: string
  readonly executablePath = process.execPath
  readonly scriptEngineVersion = process.versions.v8
  readonly userDataRoot = userDataRoot()
  readonly schemes = new Set<string>()
  browserDataDir: string
  #program = ''
  #userAgent = ''
  #isEnding = false
  #lock: Lock | null = null

  constructor(
    options: AppOptions,
    readonly parts: AppParts,
  ) {
    super()
    this.name = options.name
    this.version = options.version
    this.packaged = options.packaged
    this.resourcesDir = options.resourcesDir
    this.browserDataDir = join(this.userDataRoot, options.name)
  }

  /** Looked for when it is first needed, so that a client which only turns away never fails on it. */
  get program(): string {
    return (this.#program ||= findProgram())
  }

  get engineVersion(): string {
    return programVersion(this.program, this.browserDataDir)
  }

  get defaultUserAgent(): string {
    return this.#userAgent || builtInUserAgent(this.engineVersion)
  }
  set defaultUserAgent(text: string) {
    this.#userAgent = text
  }

  get hasOwnUserAgent(): boolean {
    return this.#userAgent !== '' && this.#userAgent !== builtInUserAgent(this.engineVersion)
  }

  setBrowserDataDir(path: string): void {
    this.browserDataDir = path
  }

  requestSingleInstanceLock(): boolean {
    this.#lock = takeLock(this.browserDataDir, () => this.emit('secondInstance'))
    if (this.#lock) this.parts.onLocked()
    return this.#lock !== null
  }

  registerPrivilegedScheme(name: string): void {
    this.schemes.add(name)
  }

  whenReady(): Promise<void> {
    return this.parts.whenReady()
  }

  quit(): void {
    if (this.#isEnding) return
    if (isPrevented((request) => this.emit('quitRequested', request))) return
    this.#isEnding = true
    void this.parts.end().finally(() => this.exit(0))
  }

  exit(status: number): void {
    process.exit(status)
  }

  relaunch(): void {
    // Whoever started the client with a channel to it wants to keep it as a child.
    if (process.send) {
      process.send('relaunch')
      return
    }
    process.once('exit', () => {
      // On a busy machine the new client may be there before this process is gone.
      this.#lock?.close()
      const args = [...process.execArgv, ...process.argv.slice(1)]
      spawn(process.execPath, args, { detached: true, stdio: 'inherit' }).unref()
    })
  }

  setBadge(count: number): void {
    this.parts.setBadge(count)
  }
}

function userDataRoot(): string {
  const home = homedir()
  if (process.platform === 'win32') return process.env.APPDATA ?? join(home, 'AppData/Roaming')
  if (process.platform === 'darwin') return join(home, 'Library/Application Support')
  return process.env.XDG_CONFIG_HOME || join(home, '.config')
}

/** Browsers tell sites the main version alone. */
function builtInUserAgent(version: string): string {
  const systems: Partial<Record<NodeJS.Platform, string>> = {
    darwin: 'Macintosh; Intel Mac OS X 10_15_7',
    win32: 'Windows NT 10.0; Win64; x64',
  }
  const system = systems[process.platform] ?? 'X11; Linux x86_64'
  const [main] = version.split('.')
  return `Mozilla/5.0 (${system}) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/${main}.0.0.0 Safari/537.36`
}
