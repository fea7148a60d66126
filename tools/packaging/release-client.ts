import { cpSync, existsSync, readFileSync, statSync } from 'node:fs'
import { basename, join, resolve } from 'node:path'
import { WorkbenchRelease } from '@/src/main/workbench/release'
import { InstallerRelease, sha256 } from '@/src/releases'
import { giveUp, root } from '../environment.mjs'
import { writeFeed } from './feed'
import { packageClient } from './package-client'
import { built } from './places'
import { runtimeId } from './runtime'
import { privateKey, signInPlace, signRelease } from './signing'

/** Writes the three feeds that clients take their updates from. */
export async function releaseClient(folder: string): Promise<void> {
  const key = privateKey()
  refuseUnreachable(resolve(folder))
  const { version, installer, snapshot, sources } = await packageClient()
  const placeOf = new Map(sources.map(({ path, place }) => [path, place]))
  writeFeed(
    resolve(folder, 'agent'),
    signRelease(snapshot, key),
    snapshot.files.map((file) => ({ sha256: file.sha256, place: placeOf.get(file.path)! })),
  )

  const workbench = WorkbenchRelease.parse({
    kind: 'workbench',
    channel: snapshot.channel,
    ...JSON.parse(readFileSync(built('web', 'manifest.json'), 'utf8')),
  })
  writeFeed(
    resolve(folder, 'workbench'),
    signInPlace(workbench, key),
    workbench.files.map(({ path, sha256: digest }) => ({
      sha256: digest,
      place: built('web', path),
    })),
  )

  const name = basename(installer)
  const digest = sha256(readFileSync(installer))
  const release = InstallerRelease.parse({
    kind: 'installer',
    channel: snapshot.channel,
    version,
    builtAt: snapshot.builtAt,
    packages: [
      {
        platform: process.platform,
        arch: process.arch,
        name,
        sha256: digest,
        size: statSync(installer).size,
      },
    ],
  })
  const installers = resolve(folder, 'installer')
  writeFeed(installers, signRelease(release, key), [{ sha256: digest, place: installer }])
  // For people who download it themselves.
  cpSync(installer, join(installers, name))
}

/** Installed clients with another runtime would neither get this release nor a client that can have it. */
function refuseUnreachable(folder: string): void {
  const published = (feed: string) => {
    const path = join(folder, feed, 'manifest.json')
    return existsSync(path) ? JSON.parse(JSON.parse(readFileSync(path, 'utf8')).payload) : null
  }
  const { version } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'))
  const isSame = published('agent')?.runtime === runtimeId()
  if (!isSame && published('installer')?.version === version) {
    giveUp(
      `已安装的客户端需要新的安装包才能用这次发布：请先提高 package.json 里的 version（现为 ${version}）。`,
    )
  }
}
