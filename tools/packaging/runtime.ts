import { spawnSync } from 'node:child_process'
import { cpSync, existsSync, mkdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { sha256 } from '@/src/releases'
import { giveUp, root } from '../environment.mjs'
import { AGENT, packed } from './places'

const NODE = '20.20.2'

/** What the agent reads PDF files with: too large for one file, or no script at all. */
const parts: Record<string, readonly string[]> = {
  'pdfjs-dist': [
    'package.json',
    'LICENSE',
    'legacy/build/pdf.mjs',
    'legacy/build/pdf.worker.mjs',
    'cmaps',
    'standard_fonts',
  ],
  '@napi-rs/canvas': [''],
  [`@napi-rs/canvas-${process.platform}-${process.arch}-gnu`]: [''],
}
export const libraries = ['pdfjs-dist', '@napi-rs/canvas']

const installed = (name: string) => join(root, 'node_modules', name)

export function packLibraries(): void {
  for (const [name, paths] of Object.entries(parts)) {
    for (const path of paths) {
      cpSync(join(installed(name), path), join(packed, AGENT, 'node_modules', name, path), {
        recursive: true,
      })
    }
  }
}

/** The Node.js that runs the client, fetched once. As a dependency it would run npm's scripts, too. */
export function packNode(): void {
  const name = `node-${process.platform}-${process.arch}`
  const folder = join(root, '.cache', 'packaging', NODE)
  const program = join(folder, 'node_modules', name, 'bin', 'node')
  if (!existsSync(program)) {
    mkdirSync(folder, { recursive: true })
    console.log(`正在下载 Node.js ${NODE}…`)
    const words = ['install', '--no-save', '--ignore-scripts', '--loglevel=error', '--prefix']
    const npm = spawnSync('npm', [...words, folder, `${name}@${NODE}`], { stdio: 'inherit' })
    if (npm.status !== 0) giveUp('Node.js 下载失败：请检查网络后重试。')
  }
  cpSync(program, join(packed, 'bin', 'node'))
}

/**
 * Names what a release finds on a computer: Node.js, the libraries, and the launcher's and the window
 * system's side of their borders. Another one needs another installer.
 */
export function runtimeId(): string {
  const versions = Object.keys(parts).map(
    (name) => JSON.parse(readFileSync(join(installed(name), 'package.json'), 'utf8')).version,
  )
  const borders = [
    'src/boot-record.ts',
    'platform/shell/port.ts',
    'platform/chromium/events.ts',
    'platform/chromium/page-access.ts',
  ].map((path) => readFileSync(join(root, path), 'utf8'))
  return sha256(JSON.stringify([NODE, versions, borders]))
}
