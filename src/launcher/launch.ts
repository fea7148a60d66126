import { existsSync, mkdirSync, readFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { z } from 'zod'
import type { App, Shell } from '@/platform/shell'
import type { AppConfig, BootRecord, SnapshotEvent, SnapshotSource } from '@/src/boot-record'
import { createInstallActivation } from './install-activation'
import { createAgentSource } from './snapshots'

const AppConfigFile = z.looseObject({
  channel: z.string().optional(),
  agentRemote: z.string().optional(),
  webUrl: z.string().optional(),
  apiBase: z.string().optional(),
  workbenchRemote: z.string().optional(),
  updateUrl: z.string().optional(),
  downloadUrl: z.string().optional(),
})

type Environment = Readonly<Record<string, string | undefined>>

export interface LaunchParts {
  installDir: string
  env: Environment
  /** Tells of faults that nobody handles, and of the end. */
  process: Pick<NodeJS.Process, 'once'>
  /** Loads the main process's code from this folder and starts it. */
  start: (shellRoot: string) => Promise<void>
}

export async function launch(shell: Shell, parts: LaunchParts): Promise<void> {
  const { app } = shell
  const { installDir, env } = parts
  const appConfig = readAppConfig(app.resourcesDir)
  const places = findPlaces(app, parts)
  // Before anybody makes the folder, or a new installation would be taken for an old one.
  const installActivation = createInstallActivation({
    root: places.dataRoot,
    enabled: app.packaged && places.standalone,
    version: app.version,
  })
  mkdirSync(places.dataRoot, { recursive: true, mode: 0o700 })
  // The lock guards the browser data, so their place comes first.
  app.setBrowserDataDir(join(places.dataRoot, 'browser-data'))
  app.name = '岚舟求职'
  // Before the snapshots: a second client must not take the first one's start for a failed one.
  if (!app.requestSingleInstanceLock()) {
    app.exit(0)
    return
  }
  let track = (_event: SnapshotEvent) => {}
  const releaseKey = readReleaseKey(installDir)
  const agentSource = createAgentSource({
    builtAgent: places.builtAgent,
    cacheRoot: join(places.dataRoot, 'agent-updates'),
    remote: agentRemote(appConfig, env),
    channel: appConfig.channel ?? 'stable',
    key: releaseKey,
    track: (event) => track(event),
  })
  chooseSnapshot(agentSource)
  const { shellRoot: released, shellVersion } = agentSource
  const shellRoot = released ?? installDir
  const trial = watchTrial(shell, parts.process, agentSource)
  globalThis.__vanduBoot = Object.freeze({
    shell,
    appConfig,
    ...places,
    shellRoot,
    shellVersion,
    releaseKey,
    agentSource,
    installActivation,
    setTrack: (next: typeof track) => void (track = next),
  })
  try {
    await parts.start(shellRoot)
  } catch (error) {
    if (released === null) throw error
    console.error(error)
    trial.fail()
    agentSource.rollback()
    app.relaunch()
    app.exit(0)
  }
}

/** Each snapshot that can't be used is given up for the next one, and at last for the installer's. */
function chooseSnapshot(source: SnapshotSource): void {
  while (source.shellRoot !== null) {
    try {
      source.beginBoot()
      return
    } catch {
      source.rollback()
    }
  }
}

/**
 * A snapshot is on trial until its agent is ready. Only a client that ends in order before that
 * leaves it a candidate; any other end counts against it at the next start.
 */
function watchTrial({ app }: Shell, process: LaunchParts['process'], source: SnapshotSource) {
  let hasFailed = false
  let isReady = false
  const fail = () => void (hasFailed = true)
  app.whenReady().then(
    () => (isReady = true),
    () => {},
  )
  process.once('uncaughtExceptionMonitor', fail)
  process.once('exit', (status) => {
    // Without a browser or a screen no snapshot could have started.
    if (!hasFailed && (status === 0 || !isReady)) source.abandonBoot()
  })
  return { fail }
}

function agentRemote({ agentRemote: configured }: AppConfig, env: Environment) {
  const { VANDU_DESKTOP_AGENT_REMOTE: named, VANDU_DESKTOP_TEST: test } = env
  return named ?? (test === '1' ? undefined : configured)
}

/** The operator's, which came with the installer. */
function readReleaseKey(installDir: string): string | null {
  const path = join(installDir, 'release-key.pem')
  return existsSync(path) ? readFileSync(path, 'utf8') : null
}

export function readAppConfig(resourcesDir: string): AppConfig {
  const path = join(resourcesDir, 'app-config.json')
  return existsSync(path) ? AppConfigFile.parse(JSON.parse(readFileSync(path, 'utf8'))) : {}
}

type Places = Pick<BootRecord, 'installDir' | 'builtAgent' | 'standalone' | 'repoRoot' | 'dataRoot'>

function findPlaces(
  { resourcesDir, userDataRoot }: Pick<App, 'resourcesDir' | 'userDataRoot'>,
  { installDir, env }: Pick<LaunchParts, 'installDir' | 'env'>,
): Places {
  const builtAgent = env.VANDU_DESKTOP_AGENT_DIR || join(resourcesDir, 'agent')
  const standalone = existsSync(join(builtAgent, 'worker.js'))
  const repoRoot = env.VANDU_DESKTOP_REPO_ROOT || resolve(installDir, '../../..')
  const dataRoot =
    env.VANDU_DESKTOP_DATA_DIR ||
    (standalone ? join(userDataRoot, 'vandu-desktop') : join(repoRoot, '.runtime', 'desktop-trial'))
  return { installDir, builtAgent, standalone, repoRoot, dataRoot: resolve(dataRoot) }
}
