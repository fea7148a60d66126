import { z } from 'zod'
import { Channel, Sha256, sha256, signedPayload } from './envelope'

const LARGEST = 32 * 1024 * 1024
const MOST_FILES = 200

/** Programs that every snapshot brings, by their place in its folder. */
const REQUIRED_FILES = ['worker.js', 'material-reader.worker.js', 'package.json', 'shell/main.js']
const topLevel = new Set([...REQUIRED_FILES, 'page-recorder.js'])
const inFolder =
  /^(agent-plugins\/[a-z0-9][a-z0-9._-]*\.(js|mjs|cjs|json)|shell\/[a-z0-9][a-z0-9._-]*\.(js|mjs|html|css|svg|png))$/

export const SnapshotFile = z.object({
  path: z.string().refine((path) => topLevel.has(path) || inFolder.test(path)),
  sha256: Sha256,
  size: z.int().min(1).max(LARGEST),
})
export type SnapshotFile = z.infer<typeof SnapshotFile>

const files = z
  .array(SnapshotFile)
  .max(MOST_FILES)
  .refine((list) => new Set(list.map(({ path }) => path)).size === list.length)
  .refine((list) => list.reduce((sum, { size }) => sum + size, 0) <= LARGEST)
  .refine((list) => REQUIRED_FILES.every((path) => list.some((file) => file.path === path)))

/** One build of the agent with the main process's code that belongs to it. */
export const SnapshotManifest = z.object({
  schema: z.literal(2),
  channel: Channel,
  /** The digest of `files` as they are written: it names the snapshot. */
  version: Sha256,
  /** The installed programs and libraries that it was built for. */
  runtime: Sha256,
  revision: z.string().regex(/^[0-9a-f]{40}$/),
  /** Compared as text. */
  builtAt: z
    .string()
    .regex(/^\d{4}-\d{2}-\d{2}T/)
    .refine((time) => !Number.isNaN(Date.parse(time))),
  files,
})
export type SnapshotManifest = z.infer<typeof SnapshotManifest>

/** The manifest in an envelope of this channel, signed with the other half of the key. */
export function readEnvelope(envelope: unknown, channel: Channel, key: string): SnapshotManifest {
  const payload = signedPayload(envelope, key)
  if (payload === null) throw new Error('Agent update signature invalid')
  const manifest = parseManifest(payload)
  if (manifest?.channel !== channel) throw new Error('Agent update manifest invalid')
  return manifest
}

function parseManifest(payload: string): SnapshotManifest | null {
  try {
    const manifest = JSON.parse(payload) as SnapshotManifest
    const isSound =
      SnapshotManifest.safeParse(manifest).success &&
      sha256(JSON.stringify(manifest.files)) === manifest.version
    // As it came: digests are taken over the order in which its members were written.
    return isSound ? manifest : null
  } catch {
    return null
  }
}

/** Names the main process's code in a snapshot: equal ones can replace each other while it runs. */
export function shellVersion({ files: list }: { files?: readonly SnapshotFile[] | undefined }) {
  return list ? sha256(JSON.stringify(list.filter(({ path }) => path.startsWith('shell/')))) : null
}
