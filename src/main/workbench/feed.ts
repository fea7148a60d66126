import { askFeed, type Signer } from '@/src/releases'
import { type WorkbenchManifest, sha256Of } from './manifest'
import { readPublished } from './release'

/** A font may have 15 MB, and a page is waiting for it. */
export const LARGE_FILE_MS = 600_000

export interface PublishedWorkbench {
  manifest: WorkbenchManifest
  /** As it came, to be proven again before each use. */
  envelope: unknown
}

/** Where new workbench copies are published: one manifest, and every file under its hash. */
export interface WorkbenchFeed {
  published(): Promise<PublishedWorkbench>
  /** The bytes with this hash, or why there are none. */
  file(sha256: string, timeLimit?: number): Promise<FeedFile>
}

export type FeedFile =
  | { bytes: Uint8Array; failure?: undefined }
  | { bytes?: undefined; failure: string }

export function createWorkbenchFeed(
  remote: string,
  signer: Signer | null,
  request: typeof fetch,
): WorkbenchFeed {
  const get = (path: string, timeLimit?: number) => askFeed(request, `${remote}/${path}`, timeLimit)
  return {
    async published() {
      const answer = await get(`manifest.json?t=${Date.now()}`)
      if (!answer.ok) throw new Error(`工作台清单 HTTP ${answer.status}`)
      const envelope: unknown = await answer.json()
      const manifest = readPublished(envelope, signer)
      if (!manifest) throw new Error(signer ? '工作台清单的签名无效' : '工作台清单格式不对')
      return { manifest, envelope }
    },
    async file(sha256, timeLimit) {
      const answer = await get(`files/${sha256}`, timeLimit)
      if (!answer.ok) return { failure: `HTTP ${answer.status}` }
      const bytes = new Uint8Array(await answer.arrayBuffer())
      return sha256Of(bytes) === sha256 ? { bytes } : { failure: '校验不符' }
    },
  }
}
