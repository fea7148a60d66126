import { spawnSync } from 'node:child_process'
import {
  chmodSync,
  cpSync,
  mkdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { basename, join, relative } from 'node:path'
import type { AppConfig } from '@/src/boot-record'
import { readAppConfig } from '@/src/launcher/launch'
import { createAgentSource } from '@/src/launcher/snapshots'
import { isFetchedOnUse } from '@/src/main/workbench/manifest'
import type { SnapshotManifest } from '@/src/releases'
import { build } from '../build.mjs'
import { giveUp, root } from '../environment.mjs'
import { report } from '../report.mjs'
import { packDebian } from './debian'
import { AGENT, built, CLIENT, KEY, packed } from './places'
import { isReleased, packPrograms } from './programs'
import { libraries, packLibraries, packNode, runtimeId } from './runtime'
import { publicKey } from './signing'
import { filesOf, snapshotManifest, type Source } from './snapshot'

const startScript = `#!/bin/sh
here=$(dirname "$(readlink -f "$0")")
export VANDU_SHELL_PACKAGED=1 VANDU_SHELL_RESOURCES="$here" VANDU_SHELL_MENU_ENTRY=lanzhou
exec "$here/bin/node" "$here/${CLIENT}/run.js" "$here/${CLIENT}/launcher.js" "$@"
`

/** A client that can be installed, and what a release of it consists of. */
export interface PackedClient {
  version: string
  installer: string
  snapshot: SnapshotManifest
  sources: Source[]
}

export async function packageClient(): Promise<PackedClient> {
  const config = readAppConfig(root)
  const key = publicKey()
  if (key === null && (config.agentRemote || config.workbenchRemote || config.updateUrl)) {
    giveUp(
      'app-config.json 里写了更新地址，但没有发布密钥：请用环境变量 LANZHOU_RELEASE_KEY 指定它。',
    )
  }
  if (!report(await build())) process.exit(1)
  const { name, version } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'))
  rmSync(built('package'), { recursive: true, force: true })
  mkdirSync(join(packed, CLIENT), { recursive: true })
  const write = (path: string, content: object | string) =>
    writeFileSync(
      join(packed, path),
      typeof content === 'string' ? content : `${JSON.stringify(content, null, 2)}\n`,
    )

  await packPrograms(libraries)
  packNode()
  packLibraries()
  packWorkbench(config)
  write('package.json', { name, version, type: 'module' })
  write(join(AGENT, 'package.json'), { type: 'module' })
  write('app-config.json', config)
  write('lanzhou', startScript)
  chmodSync(join(packed, 'lanzhou'), 0o755)
  const sources = [
    ...filesOf(join(packed, AGENT)),
    ...filesOf(join(packed, CLIENT), 'shell/').filter(({ place }) => isReleased(basename(place))),
  ]
  const snapshot = snapshotManifest(sources, {
    channel: config.channel ?? 'stable',
    runtime: runtimeId(),
    revision: revision(),
    builtAt: new Date().toISOString(),
  })
  const { runtime, builtAt, files } = snapshot
  write(join(AGENT, 'hot-baseline.json'), { version: snapshot.version, runtime, builtAt, files })
  // Downloads take what they have in common with the installed files from there.
  symlinkSync(join('..', CLIENT), join(packed, AGENT, 'shell'))
  if (key) write(join(CLIENT, KEY), key)
  checkConfig(config, key)
  return { version, installer: packDebian(version), snapshot, sources }
}

/** Without a feed everything has to be there from the start. */
function packWorkbench({ workbenchRemote }: AppConfig): void {
  const isPacked = (path: string) =>
    !workbenchRemote || !isFetchedOnUse(`${relative(built('web'), path)}/`)
  cpSync(built('web'), join(packed, 'web'), { recursive: true, filter: isPacked })
}

/** What would keep the client from starting is told here rather than on its users' computers. */
function checkConfig({ agentRemote, channel = 'stable' }: AppConfig, key: string | null): void {
  const agent = { builtAgent: join(packed, AGENT), cacheRoot: built('package', 'none') }
  try {
    createAgentSource({ ...agent, remote: agentRemote, channel, key })
  } catch (error) {
    giveUp(`app-config.json 有误：${(error as Error).message}`)
  }
}

/** Only told along with reports; forty zeros outside a repository. */
function revision(): string {
  const { stdout } = spawnSync('git', ['rev-parse', 'HEAD'], { cwd: root, encoding: 'utf8' })
  return stdout?.trim() || '0'.repeat(40)
}
