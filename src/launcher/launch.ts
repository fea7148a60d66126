import { existsSync, mkdirSync, readFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { z } from 'zod'
import type { App, Shell } from '@/platform/shell'
import type { AppConfig, BootRecord } from '@/src/boot-record'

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
  /** Loads the main process's code from this folder and starts it. */
  start: (shellRoot: string) => Promise<void>
}

export async function launch(shell: Shell, parts: LaunchParts): Promise<void> {
  const { app } = shell
  const appConfig = readAppConfig(app.resourcesDir)
  const places = findPlaces(app, parts)
  mkdirSync(places.dataRoot, { recursive: true, mode: 0o700 })
  // The lock guards the browser data, so their place comes first.
  app.setBrowserDataDir(join(places.dataRoot, 'browser-data'))
  app.name = '岚舟求职'
  if (!app.requestSingleInstanceLock()) {
    app.exit(0)
    return
  }
  const shellRoot = parts.installDir
  globalThis.__vanduBoot = Object.freeze({ shell, appConfig, ...places, shellRoot })
  await parts.start(shellRoot)
}

function readAppConfig(resourcesDir: string): AppConfig {
  const path = join(resourcesDir, 'app-config.json')
  return existsSync(path) ? AppConfigFile.parse(JSON.parse(readFileSync(path, 'utf8'))) : {}
}

type Places = Pick<BootRecord, 'installDir' | 'builtAgent' | 'standalone' | 'repoRoot' | 'dataRoot'>

export function findPlaces(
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
