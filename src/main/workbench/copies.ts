import { readFileSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import type { Signer } from '@/src/releases'
import { BRIDGE, isFetchedOnUse, MANIFEST, sha256Of, type WorkbenchManifest } from './manifest'
import { readPublished } from './release'

/** A workbench on this computer: the installer's or a downloaded one. */
export interface WorkbenchCopy {
  root: string
  manifest: WorkbenchManifest
}

/** Below the cache folder, beside the copies: single files by their hash. */
export const SINGLE_FILES = 'files'

const UNKNOWN: WorkbenchManifest = { version: 'bundled', builtAt: '', bridge: 0, files: [] }

export interface CopyPlaces {
  /** The copy that came with the installer. It is trusted as the client's own code is. */
  bundledRoot: string
  /** Holds downloaded copies. */
  cacheRoot: string
  /** Whose copies count; null where none was installed. */
  signer: Signer | null
  minimumBridge: number
}

/** The copies this client can show, the latest first. */
export function installedCopies(places: CopyPlaces): WorkbenchCopy[] {
  const { bundledRoot, cacheRoot, signer, minimumBridge } = places
  const bundled = { root: bundledRoot, manifest: readManifest(bundledRoot, null) ?? UNKNOWN }
  const downloaded = namesIn(cacheRoot).flatMap((name) => {
    const root = join(cacheRoot, name)
    const manifest = name === SINGLE_FILES ? null : readManifest(root, signer)
    return manifest?.version === name ? [{ root, manifest }] : []
  })
  return [bundled, ...downloaded]
    .filter(({ manifest: { bridge } }) => bridge <= BRIDGE && bridge >= minimumBridge)
    .toSorted((one, other) => compare(other.manifest.builtAt, one.manifest.builtAt))
}

/** The latest copy that is as its maker left it. */
export const newestOf = (copies: readonly WorkbenchCopy[], { bundledRoot }: CopyPlaces) =>
  copies.find((copy) => copy.root === bundledRoot || isWhole(copy))

/** Whether a copy holds its listed files, byte for byte, and nothing else. */
function isWhole({ root, manifest: { files } }: WorkbenchCopy): boolean {
  const listed = new Map(files.map(({ path, sha256 }) => [join(root, path), sha256]))
  try {
    const here = readdirSync(root, { recursive: true, withFileTypes: true })
      .filter((entry) => !entry.isDirectory())
      .map((entry) => ({ place: join(entry.parentPath, entry.name), isFile: entry.isFile() }))
      .filter(({ place }) => place !== join(root, MANIFEST))
    const places = new Set(here.map(({ place }) => place))
    return (
      files.every(({ path }) => isFetchedOnUse(path) || places.has(join(root, path))) &&
      here.every(
        ({ place, isFile }) => isFile && sha256Of(readFileSync(place)) === listed.get(place),
      )
    )
  } catch {
    return false
  }
}

const compare = (one: string, other: string) => (one < other ? -1 : one > other ? 1 : 0)

function readManifest(root: string, signer: Signer | null): WorkbenchManifest | null {
  try {
    return readPublished(JSON.parse(readFileSync(join(root, MANIFEST), 'utf8')), signer)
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
