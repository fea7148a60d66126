import {
  lstatSync,
  readFileSync,
  readdirSync,
  readlinkSync,
  realpathSync,
  rmSync,
  rmdirSync,
  symlinkSync,
  unlinkSync,
} from 'node:fs'
import { join } from 'node:path'
import { type SnapshotFile, sha256 } from '@/src/releases'

export const MANIFEST = 'manifest.json'
/** The installer's libraries, which every snapshot borrows through a link of this name. */
const LIBRARIES = 'node_modules'

const folders = ['agent-plugins', 'shell']

export const isThere = (path: string) => lstatSync(path, { throwIfNoEntry: false }) !== undefined

const isLink = (path: string) =>
  lstatSync(path, { throwIfNoEntry: false })?.isSymbolicLink() === true

export function refuseLink(root: string): void {
  if (isLink(root)) throw new Error('Agent cache directory is a symlink')
}

/** A snapshot's folder holds its files, byte for byte, and nothing else. */
export function checkFiles(root: string, files: readonly SnapshotFile[]): void {
  for (const file of files) {
    if (!readListed(root, file)) throw new Error('Agent snapshot checksum invalid')
  }
  const listed = new Set([...files.map(({ path }) => path), ...folders, MANIFEST, LIBRARIES])
  if (readdirSync(root).some((name) => !listed.has(name))) {
    throw new Error('Unexpected Agent cache file')
  }
  for (const folder of folders.filter((name) => isThere(join(root, name)))) {
    const isOwn =
      !isLink(join(root, folder)) &&
      readdirSync(join(root, folder)).every((name) => listed.has(`${folder}/${name}`))
    if (!isOwn) throw new Error(`Unexpected Agent ${folder} file`)
  }
}

/** The file's bytes, when they are those that the manifest lists. */
export function readListed(root: string, { path, size, sha256: digest }: SnapshotFile) {
  const place = join(root, path)
  const found = lstatSync(place, { throwIfNoEntry: false })
  if (!found?.isFile() || found.size !== size) return null
  const bytes = readFileSync(place)
  return sha256(bytes) === digest ? bytes : null
}

/** Lets the snapshot use the libraries of this installation. */
export function linkLibraries(root: string, installedAgent: string): void {
  const target = realpathSync(join(installedAgent, LIBRARIES))
  const link = join(root, LIBRARIES)
  if (isThere(link)) {
    if (!isLink(link)) throw new Error('Agent runtime link is not a link')
    if (readlinkSync(link) === target) return
    removeLink(link)
  }
  symlinkSync(target, link, process.platform === 'win32' ? 'junction' : 'dir')
}

/** Removes a snapshot, but never through its link: those libraries are the installation's own. */
export function removeSnapshot(root: string): void {
  const link = isLink(root) ? root : join(root, LIBRARIES)
  try {
    if (isLink(link)) removeLink(link)
  } catch {
    return
  }
  rmSync(root, { recursive: true, force: true })
}

function removeLink(link: string): void {
  try {
    unlinkSync(link)
  } catch (error) {
    if (process.platform !== 'win32') throw error
    // There a link to a folder is removed as an empty folder.
    rmdirSync(link)
  }
}
