import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { z } from 'zod'
import { writeOwnFileSync } from '@/src/files'
import { Sha256 } from '@/src/releases'

const version = Sha256.nullable().catch(null)

/** What earlier starts have found out about the snapshots on this computer. */
const SnapshotState = z.object({
  /** Never chosen again. */
  rejected: z
    .array(z.unknown())
    .catch([])
    .transform((list) => list.filter((one) => Sha256.safeParse(one).success) as string[]),
  /** The last ones whose agent became ready. */
  confirmed: version,
  previousConfirmed: version,
  /** Starting, and not known to work yet. */
  pendingBoot: version,
  downloaded: version,
  /** The latest build time seen in the feed. */
  newest: z.string().catch(''),
})
export type SnapshotState = z.infer<typeof SnapshotState>

const fileIn = (folder: string) => join(folder, 'state.json')

export function readState(folder: string): SnapshotState {
  const read = SnapshotState.safeParse(readJson(fileIn(folder)))
  return read.success ? read.data : SnapshotState.parse({})
}

export const saveState = (folder: string, state: SnapshotState): void =>
  writeOwnFileSync(fileIn(folder), JSON.stringify(state))

function readJson(path: string): unknown {
  try {
    return JSON.parse(readFileSync(path, 'utf8'))
  } catch {
    return null
  }
}
