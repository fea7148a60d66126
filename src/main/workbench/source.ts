import { basename, dirname, join } from 'node:path'
import { writeOwnFile } from '@/src/files'
import { createFlights } from '@/web/model/single-flight'
import { isSecureOrLoopback } from './addresses'
import {
  type CopyPlaces,
  installedCopies,
  newestOf,
  SINGLE_FILES,
  type WorkbenchCopy,
} from './copies'
import { downloadCopy, filesHere, pruneCopies } from './download'
import {
  createWorkbenchFeed,
  LARGE_FILE_MS,
  type PublishedWorkbench,
  type WorkbenchFeed,
} from './feed'
import { BRIDGE, MANIFEST } from './manifest'

export interface WorkbenchSourceOptions extends CopyPlaces {
  /** The feed's address without a trailing slash; without one nothing is downloaded. */
  remote?: string | undefined
  fetch?: typeof fetch
}

export type RefreshResult =
  | { status: 'disabled' }
  | { status: 'needs-app-update' | 'current' | 'downloaded'; version: string }

export interface WorkbenchSource {
  /** The copy in use, the same for the whole launch. */
  readonly root: string
  readonly version: string
  /** Looks for a newer copy and downloads it for the next launch. */
  refresh(): Promise<RefreshResult>
  /** The local path of a file that the copy in use lists but does not hold. */
  missing(relative: string): Promise<string | null>
}

export function createWorkbenchSource(options: WorkbenchSourceOptions): WorkbenchSource {
  const { cacheRoot, remote, signer, minimumBridge, fetch: request = fetch } = options
  // Whoever stands on the way could hold an update back, or change what nobody has signed.
  if (remote && !isSecureOrLoopback(remote)) throw new Error('界面更新地址必须使用 HTTPS')
  const installed = () => installedCopies(options)
  const inUse = newestOf(installed(), options)
  if (!inUse) throw new Error('客户端界面资源不兼容，请重新安装最新客户端')
  const feed = remote ? createWorkbenchFeed(remote, signer, request) : null

  const download = async (): Promise<RefreshResult> => {
    if (!feed) return { status: 'disabled' }
    const published = await feed.published()
    const { version, bridge, builtAt } = published.manifest
    if (bridge > BRIDGE) return { status: 'needs-app-update', version }
    const copies = installed()
    const newest = (newestOf(copies, options) ?? inUse).manifest
    if (bridge < minimumBridge || version === newest.version || builtAt <= newest.builtAt) {
      return { status: 'current', version: newest.version }
    }
    if (join(cacheRoot, version) === inUse.root) return renew(inUse, published)
    await downloadCopy(published, cacheRoot, copies, feed)
    await pruneCopies(cacheRoot, [version, ...nameInCache(inUse, cacheRoot)])
    return { status: 'downloaded', version }
  }

  const downloads = createFlights()
  return {
    root: inUse.root,
    version: inUse.manifest.version,
    refresh: () => downloads('workbench', download),
    async missing(relative) {
      const listed = inUse.manifest.files.find(({ path }) => path === relative)
      if (!listed) return null
      const { sha256 } = listed
      const here = filesHere(cacheRoot, installed()).get(sha256)
      if (here || !feed) return here ?? null
      return downloads(sha256, () => fetchSingle(sha256, join(cacheRoot, SINGLE_FILES), feed))
    },
  }
}

const nameInCache = ({ root }: WorkbenchCopy, cacheRoot: string) =>
  dirname(root) === cacheRoot ? [basename(root)] : []

/**
 * The copy in use was published again after a newer one. Its files stay untouched under the running
 * page; the later build time alone makes the next launch choose it.
 */
async function renew(
  inUse: WorkbenchCopy,
  { manifest, envelope }: PublishedWorkbench,
): Promise<RefreshResult> {
  if (JSON.stringify(manifest.files) !== JSON.stringify(inUse.manifest.files)) {
    throw new Error('工作台清单格式不对')
  }
  await writeOwnFile(join(inUse.root, MANIFEST), JSON.stringify(envelope))
  return { status: 'current', version: manifest.version }
}

async function fetchSingle(
  sha256: string,
  folder: string,
  feed: WorkbenchFeed,
): Promise<string | null> {
  const { bytes } = await feed.file(sha256, LARGE_FILE_MS)
  if (!bytes) return null
  const kept = join(folder, sha256)
  await writeOwnFile(kept, bytes)
  return kept
}
