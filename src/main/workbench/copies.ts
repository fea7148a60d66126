import { readFileSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { BRIDGE, MANIFEST, WorkbenchManifest } from './manifest'

/** A workbench on this computer: the installer's or a downloaded one. */
export interface WorkbenchCopy {
  root: string
  manifest: WorkbenchManifest
}

/** Below the cache folder, beside the copies: single files by their hash. */
export const SINGLE_FILES = 'files'

const UNKNOWN: WorkbenchManifest = { version: 'bundled', builtAt: '', bridge: 0, files: [] }

/** The copies this client can show, the latest first. */
export function installedCopies(
  bundledRoot: string,
  cacheRoot: string,
  minimumBridge: number,
): WorkbenchCopy[] {
  const bundled = { root: bundledRoot, manifest: readManifest(bundledRoot) ?? UNKNOWN }
  const downloaded = namesIn(cacheRoot).flatMap((name) => {
    const root = join(cacheRoot, name)
    const manifest = name === SINGLE_FILES ? null : readManifest(root)
    return manifest?.version === name ? [{ root, manifest }] : []
  })
  return [bundled, ...downloaded]
    .filter(({ manifest: { bridge } }) => bridge <= BRIDGE && bridge >= minimumBridge)
    .toSorted((one, other) => compare(other.manifest.builtAt, one.manifest.builtAt))
}

const compare = (one: string, other: string) => (one < other ? -1 : one > other ? 1 : 0)

function readManifest(root: string): WorkbenchManifest | null {
  try {
    return WorkbenchManifest.parse(JSON.parse(readFileSync(join(root, MANIFEST), 'utf8')))
  } catch {
    return null
  }
}

export function namesIn(folder: string): string[] {
  try {
    return readdirSync(folder)
  } catch {
    return []
  }
}
