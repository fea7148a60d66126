import { askFeed } from '@/src/releases'
import { WorkbenchManifest, sha256Of } from './manifest'

/** A font may have 15 MB, and a page is waiting for it. */
export const LARGE_FILE_MS = 600_000

/** Where new workbench copies are published: one manifest, and every file under its hash. */
export interface WorkbenchFeed {
  manifest(): Promise<WorkbenchManifest>
  /** The bytes with this hash, or why there are none. */
  file(sha256: string, timeLimit?: number): Promise<FeedFile>
}

export type FeedFile =
  | { bytes: Uint8Array; failure?: undefined }
  | { bytes?: undefined; failure: string }

export function createWorkbenchFeed(remote: string, request: typeof fetch): WorkbenchFeed {
  const get = (path: string, timeLimit?: number) => askFeed(request, `${remote}/${path}`, timeLimit)
  return {
    async manifest() {
      const answer = await get(`manifest.json?t=${Date.now()}`)
      if (!answer.ok) throw new Error(`工作台清单 HTTP ${answer.status}`)
      const manifest = WorkbenchManifest.safeParse(await answer.json())
      if (!manifest.success) throw new Error('工作台清单格式不对')
      return manifest.data
    },
    async file(sha256, timeLimit) {
      const answer = await get(`files/${sha256}`, timeLimit)
      if (!answer.ok) return { failure: `HTTP ${answer.status}` }
      const bytes = new Uint8Array(await answer.arrayBuffer())
      return sha256Of(bytes) === sha256 ? { bytes } : { failure: '校验不符' }
    },
  }
}
