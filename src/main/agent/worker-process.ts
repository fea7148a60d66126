import { type ChildProcess, fork } from 'node:child_process'
import { once } from 'node:events'
import { existsSync } from 'node:fs'
import { dirname, join } from 'node:path'

const END_MS = 6000

export interface WorkerProgram {
  path: string
  /** Runs the program; the client's own executable can. */
  runtime: string
  env: Readonly<Record<string, string | undefined>>
}

/** The agent of the workspace as `npm run desktop` builds it; null before that. */
export function workspaceAgent(repoRoot: string): string | null {
  const path = join(repoRoot, 'dist', 'programs', 'agent-worker', 'main.js')
  return existsSync(path) ? path : null
}

/** Whether the installation still has the libraries that its agents borrow. */
export const hasLibraries = (builtAgent: string) =>
  existsSync(join(builtAgent, 'node_modules', 'pdfjs-dist', 'package.json'))

export const packagedAgent = (folder: string) => join(folder, 'worker.js')

/** What the program prints is nobody's business: it may quote pages and messages. */
export function startProcess({ path, runtime, env }: WorkerProgram): ChildProcess {
  const child = fork(path, [], {
    cwd: dirname(path),
    execPath: runtime,
    execArgv: [],
    env,
    stdio: ['ignore', 'ignore', 'pipe', 'ipc'],
  })
  child.stderr?.resume()
  return child
}

export const hasEnded = ({ exitCode, signalCode, pid }: ChildProcess) =>
  exitCode !== null || signalCode !== null || pid === undefined

/** Closing the channel asks the worker to end; one that does not is killed. */
export async function endProcess(child: ChildProcess): Promise<void> {
  if (hasEnded(child)) return
  const ended = once(child, 'exit')
  if (child.connected) child.disconnect()
  else child.kill()
  const timer = setTimeout(() => child.kill('SIGKILL'), END_MS)
  await ended
  clearTimeout(timer)
}
