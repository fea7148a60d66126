import { randomUUID } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, readdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { z } from 'zod'
import type { InstallActivation } from '@/src/boot-record'
import { writeOwnFile } from '@/src/files'

/** What is known of this installation since its first start. */
const InstallRecord = z.object({
  schema: z.literal(1),
  /** "existing" was there before clients kept this record. */
  origin: z.enum(['fresh', 'existing']),
  /** The same for every attempt: the server counts it once. */
  eventId: z.string().regex(/^[0-9a-f-]{36}$/),
  firstVersion: z.string(),
  firstSeenAt: z.string(),
  /** The server has counted it. */
  delivered: z.boolean(),
})
type InstallRecord = z.infer<typeof InstallRecord>

export interface InstallActivationParts {
  /** The client's data folder, which nobody has made or written to yet when this is a new installation. */
  root: string
  /** Only installed clients count. */
  enabled: boolean
  version: string
}

/** Counts a new installation once its workbench has opened. Nothing depends on it. */
export function createInstallActivation(parts: InstallActivationParts): InstallActivation {
  const path = join(parts.root, 'install-activation.json')
  let record = parts.enabled ? findRecord(path, parts) : null
  let underWay: Promise<boolean> | null = null

  const deliver: InstallActivation['report'] = async (track) => {
    if (record?.origin !== 'fresh' || record.delivered) return false
    const { eventId, firstVersion, firstSeenAt } = record
    const details = {
      installationOrigin: 'fresh',
      firstVersion,
      firstSeenAt,
      activationStage: 'workbench_document_loaded',
    }
    try {
      const options = { eventId, anonymous: true }
      if (!(await track('desktop_install_activated', details, options))) return false
      const delivered = { ...record, delivered: true }
      await writeOwnFile(path, JSON.stringify(delivered))
      record = delivered
      return true
    } catch {
      return false
    }
  }
  return {
    report: (track) => (underWay ??= deliver(track).finally(() => (underWay = null))),
  }
}

function findRecord(path: string, { root, version }: InstallActivationParts): InstallRecord | null {
  try {
    if (!existsSync(path)) makeRecord(path, root, version)
    return InstallRecord.parse(JSON.parse(readFileSync(path, 'utf8')))
  } catch {
    return null
  }
}

function makeRecord(path: string, root: string, firstVersion: string): void {
  const isUsed = existsSync(root) && readdirSync(root).length > 0
  mkdirSync(root, { recursive: true, mode: 0o700 })
  const record: InstallRecord = {
    schema: 1,
    origin: isUsed ? 'existing' : 'fresh',
    eventId: randomUUID(),
    firstVersion,
    firstSeenAt: new Date().toISOString(),
    delivered: false,
  }
  try {
    writeFileSync(path, JSON.stringify(record), { mode: 0o600, flag: 'wx' })
  } catch (error) {
    // Another start was faster, and its record holds for both.
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error
  }
}
