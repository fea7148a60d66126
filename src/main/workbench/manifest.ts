import { createHash } from 'node:crypto'
import { readFile, readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { z } from 'zod'

// The web build imports this file by its path: it may import packages and Node's modules only.

/**
 * What a workbench may ask of the client through its bridge. Raised whenever the web front-end
 * starts to rely on something new there.
 */
export const BRIDGE = 3

export const MANIFEST = 'manifest.json'

/** The fonts of résumés weigh more than all the rest: each is fetched when a page first asks for it. */
export const isFetchedOnUse = (path: string) => path.startsWith('resume-fonts/')

/**
 * Without ":" no path names a drive or a file's hidden stream on Windows, where "C:x" is not even
 * absolute.
 */
export function safePath(relative: string): boolean {
  return (
    !/[:\0]/.test(relative) &&
    relative.split(/[/\\]/).every((segment) => segment !== '' && !/^\.{1,2}$/.test(segment))
  )
}

const Sha256 = z.string().regex(/^[0-9a-f]{64}$/)

export const WorkbenchManifest = z.object({
  version: z.string().regex(/^[0-9a-f]{16,64}$/),
  builtAt: z.string(),
  bridge: z.number().int(),
  files: z.array(z.object({ path: z.string().refine(safePath), sha256: Sha256 })),
})
export type WorkbenchManifest = z.infer<typeof WorkbenchManifest>

export const sha256Of = (bytes: Uint8Array | string) =>
  createHash('sha256').update(bytes).digest('hex')

const rootCollation = new Intl.Collator('en')

/** Of the built workbench in this folder. The same files give the same version. */
export async function workbenchManifest(
  dir: string,
  { builtAt = new Date().toISOString() }: { builtAt?: string } = {},
): Promise<WorkbenchManifest> {
  const paths = (await filesBelow(dir, '')).toSorted(rootCollation.compare)
  const files = await Promise.all(
    paths.map(async (path) => ({ path, sha256: sha256Of(await readFile(join(dir, path))) })),
  )
  const version = sha256Of(JSON.stringify([BRIDGE, files])).slice(0, 16)
  return { version, builtAt, bridge: BRIDGE, files }
}

async function filesBelow(dir: string, parent: string): Promise<string[]> {
  const entries = await readdir(join(dir, parent), { withFileTypes: true })
  const found = entries.map(async (entry) => {
    const path = parent === '' ? entry.name : `${parent}/${entry.name}`
    if (entry.isDirectory()) return filesBelow(dir, path)
    return entry.isFile() && path !== MANIFEST ? [path] : []
  })
  return (await Promise.all(found)).flat()
}
