import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { sha256, type SnapshotFile, SnapshotManifest } from '@/src/releases'

/** A file of a release: its path there, and where it lies. */
export interface Source {
  path: string
  place: string
}

export interface SnapshotFacts {
  channel: string
  runtime: string
  revision: string
  builtAt: string
}

/** Every file directly in this folder. */
export const filesOf = (folder: string, prefix = ''): Source[] =>
  readdirSync(folder, { withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map(({ name }) => ({ path: prefix + name, place: join(folder, name) }))

/** Fails on files that no client would take. */
export function snapshotManifest(sources: readonly Source[], facts: SnapshotFacts) {
  const files = sources.map(({ path, place }): SnapshotFile => {
    const bytes = readFileSync(place)
    return { path, sha256: sha256(bytes), size: bytes.length }
  })
  return SnapshotManifest.parse({
    schema: 2,
    ...facts,
    version: sha256(JSON.stringify(files)),
    files,
  })
}
