import { spawn, type ChildProcess } from 'node:child_process'
import { accessSync, constants, statSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import type { Readable, Writable } from 'node:stream'
import { needlessFeatures } from './needless-features'
import { Connection } from './protocol'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome']
const PLACES = [
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
]

/** The system's Chromium. One that is `named` is taken, or none. */
export function findChromium(named?: string): string | undefined {
  const folders = (process.env.PATH ?? '').split(delimiter)
  const candidates = named
    ? [named]
    : [...NAMES.flatMap((name) => folders.map((folder) => join(folder, name))), ...PLACES]
  return candidates.find(isProgram)
}

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK)
    return statSync(path).isFile()
  } catch {
    return false
  }
}

export interface ChromiumOptions {
  program: string
  /** Nobody else may use it at the same time. */
  dataDir: string
  /** The data is of no use after this run. */
  isThrowaway?: boolean
  headless: boolean
  /** Features of the browser that it does without, beside those that nobody here needs. */
  without?: string[]
  args?: string[]
  env?: NodeJS.ProcessEnv
}

export interface Browser {
  process: ChildProcess
  connection: Connection
  /** Ends all its processes at once; what they were writing is lost. */
  kill: () => void
}

const FLAGS = [
  '--remote-debugging-pipe',
  '--no-startup-window',
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--disable-default-apps',
  '--disable-breakpad',
  '--password-store=basic',
  '--use-mock-keychain',
  '--disable-background-timer-throttling',
  '--disable-backgrounding-occluded-windows',
  '--disable-renderer-backgrounding',
  '--lang=zh-CN',
  '--accept-lang=zh-CN,zh',
]

const HEADLESS = [
  '--headless=new',
  '--screen-info={1920x1200}',
  // Every picture is read back, which a graphics card only makes slower, and an imitated one more so.
  '--disable-gpu',
]

/** What a killed browser leaves among the system's temporary files goes with its data instead. */
const litterIn = (folder: string) => (process.platform === 'linux' ? { TMPDIR: folder } : {})

/** Starts a browser without a window, to be spoken with over a pipe. It ends with this process. */
export function runChromium({
  program,
  dataDir,
  isThrowaway = false,
  headless,
  without = [],
  args = [],
  env,
}: ChromiumOptions): Browser {
  const isRoot = process.getuid?.() === 0
  const child = spawn(
    program,
    [
      ...FLAGS,
      ...(headless ? HEADLESS : []),
      `--disable-features=${[...needlessFeatures(headless), ...without].join()}`,
      // Chromium refuses its sandbox to root; the second flag keeps its warning off the window.
      ...(isRoot ? ['--no-sandbox', '--test-type'] : []),
      `--user-data-dir=${dataDir}`,
      ...args,
    ],
    {
      // A terminal's Ctrl+C is for this process, which then ends the browser in order.
      detached: process.platform !== 'win32',
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
      // On Linux this, not the option, decides in which language the browser speaks.
      env: { ...process.env, LANGUAGE: 'zh_CN', ...(isThrowaway && litterIn(dataDir)), ...env },
    },
  )
  if (process.platform !== 'win32') guard(child, isThrowaway ? dataDir : '')
  const [, , , output, input] = child.stdio as unknown as [0, 0, 0, Writable, Readable]
  const connection = new Connection(output, input)
  const gone = () => connection.end(new Error('The browser has ended'))
  child.on('exit', gone)
  child.on('error', gone)
  const kill = () => {
    if (process.platform === 'win32' || child.pid === undefined) child.kill('SIGKILL')
    else killGroup(child.pid)
  }
  return { process: child, connection, kill }
}

function killGroup(pid: number): void {
  try {
    process.kill(-pid, 'SIGKILL')
  } catch {
    // Nothing of it is left.
  }
}

/**
 * The browser ends when its pipe does, except when it is just opening a window. So a small process
 * waits for the end of this one, which closes its input, and then ends a browser that stayed.
 */
function guard(child: ChildProcess, litter: string): void {
  if (child.pid === undefined) return
  const script = 'read -r _; sleep 2; kill -KILL "-$0"; [ -z "$1" ] || rm -rf -- "$1"'
  const watcher = spawn('sh', ['-c', script, String(child.pid), litter], {
    detached: true,
    stdio: ['pipe', 'ignore', 'ignore'],
  })
  watcher.on('error', () => {})
  watcher.unref()
  child.once('exit', () => watcher.kill())
}
