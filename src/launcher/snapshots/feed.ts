import { askFeed, type SnapshotFile, sha256 } from '@/src/releases'

const LARGEST_MANIFEST = 300_000

/** Where new snapshots are published: one manifest, and every file under its digest. */
export function createSnapshotFeed(remote: string, request: typeof fetch) {
  async function get(path: string, limit: number): Promise<Buffer> {
    const answer = await askFeed(request, `${remote}/${path}`)
    const announced = Number(answer.headers.get('content-length') ?? 0)
    if (!answer.ok || announced > limit) {
      await answer.body?.cancel()
      throw new Error(`Agent download HTTP ${answer.status}`)
    }
    return readAtMost(answer, limit)
  }
  return {
    async envelope(): Promise<unknown> {
      const text = await get(`manifest.json?t=${Date.now()}`, LARGEST_MANIFEST)
      return JSON.parse(text.toString())
    },
    async file({ sha256: digest, size }: SnapshotFile): Promise<Buffer> {
      const bytes = await get(`files/${digest}`, size)
      if (bytes.length === size && sha256(bytes) === digest) return bytes
      throw new Error('Agent download checksum invalid')
    },
  }
}
export type SnapshotFeed = ReturnType<typeof createSnapshotFeed>

async function readAtMost({ body }: Response, limit: number): Promise<Buffer> {
  const parts: Uint8Array[] = []
  let length = 0
  // Leaving the loop cancels the rest.
  for await (const part of body ?? []) {
    length += part.length
    if (length > limit) throw new Error('Agent download too large')
    parts.push(part)
  }
  return Buffer.concat(parts)
}
