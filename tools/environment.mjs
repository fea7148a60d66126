// What the product's own commands need before they can do anything. Node's own modules only:
// this runs before anything is installed.
import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))

const OLDEST_NODE = [20, 19]
const INSTALLED = join(root, 'node_modules', '.installed-from')
const BROWSERS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
const BROWSER_PACKAGES = ['chromium', 'fonts-noto-cjk']

/**
 * Ends the command with one sentence for the person at the terminal.
 * @param {string} sentence
 * @returns {never}
 */
export function giveUp(sentence) {
  console.error(`\n${sentence}`)
  process.exit(1)
}

export function requireNode() {
  const [major = 0, minor = 0] = process.versions.node.split('.').map(Number)
  const [oldestMajor = 0, oldestMinor = 0] = OLDEST_NODE
  if (major > oldestMajor || (major === oldestMajor && minor >= oldestMinor)) return
  giveUp(`需要 Node.js ${OLDEST_NODE.join('.')} 或更新版本，当前为 ${process.versions.node}。`)
}

/** Installs the packages when the lock file has changed since the last time. */
export function installPackages() {
  const wanted = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex')
  if (existsSync(INSTALLED) && readFileSync(INSTALLED, 'utf8') === wanted) return
  console.log('正在安装依赖（npm ci）…')
  const npm = process.platform === 'win32' ? 'npm.cmd' : 'npm'
  const install = spawnSync(npm, ['ci', '--loglevel=error'], {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
  })
  if (install.status !== 0) giveUp('依赖安装失败：请检查网络后重试，或手动运行 npm ci。')
  writeFileSync(INSTALLED, wanted)
}

/** The Chromium that journeys and the desktop client run in. */
export function findChromium() {
  const named = process.env.CHROMIUM
  if (named) return named
  const folders = (process.env.PATH ?? '').split(delimiter)
  return BROWSERS.flatMap((name) => folders.map((folder) => join(folder, name))).find((path) =>
    existsSync(path),
  )
}

export function requireChromium() {
  const found = findChromium() ?? installChromium()
  if (found) return found
  return giveUp(
    `没有找到 Chromium：请运行 sudo apt-get install ${BROWSER_PACKAGES.join(' ')}，` +
      '或用环境变量 CHROMIUM 指定它的路径。',
  )
}

function installChromium() {
  if (process.getuid?.() !== 0 || !existsSync('/usr/bin/apt-get')) return undefined
  console.log('正在安装 Chromium（apt-get）…')
  const apt = (/** @type {string[]} */ ...words) =>
    spawnSync('apt-get', ['-qq', ...words], {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    }).status === 0
  return apt('update') && apt('install', '-y', ...BROWSER_PACKAGES) ? findChromium() : undefined
}
