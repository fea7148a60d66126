// What the product's own commands need before they can do anything. Node's own modules only:
// this runs before anything is installed.
import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))

const OLDEST_NODE = [20, 19]
const BROWSERS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
const BROWSER_PACKAGES = ['chromium', 'chromium-l10n', 'fonts-noto-cjk']
const HEADLESS_SHELL = 'chromium-headless-shell'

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

/** @param {string} path */
function lockedPackages(path) {
  if (!existsSync(path)) return {}
  /** @type {{ packages: Record<string, { version?: string, optional?: boolean }> }} */
  const lock = JSON.parse(readFileSync(path, 'utf8'))
  return lock.packages
}

/** npm keeps its own record of what lies in node_modules: the lock file's packages must be there. */
function packagesInstalled() {
  const installed = lockedPackages(join(root, 'node_modules', '.package-lock.json'))
  return Object.entries(lockedPackages(join(root, 'package-lock.json'))).every(
    ([name, { version, optional }]) =>
      name === '' || optional || installed[name]?.version === version,
  )
}

export function installPackages() {
  if (packagesInstalled()) return
  console.log('正在安装依赖（npm ci）…')
  const npm = process.platform === 'win32' ? 'npm.cmd' : 'npm'
  const install = spawnSync(npm, ['ci', '--loglevel=error'], {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
    // An npm that doesn't know `allowScripts` would let it fetch libraries for graphics cards.
    env: { ...process.env, ONNXRUNTIME_NODE_INSTALL: 'skip' },
  })
  if (install.status !== 0) giveUp('依赖安装失败：请检查网络后重试，或手动运行 npm ci。')
}

/** @param {string[]} names */
function findOnPath(names) {
  const folders = (process.env.PATH ?? '').split(delimiter)
  return names
    .flatMap((name) => folders.map((folder) => join(folder, name)))
    .find((path) => existsSync(path))
}

/** The Chromium that the server and the desktop client run in. */
export const findChromium = () => process.env.CHROMIUM || findOnPath(BROWSERS)

/** Chromium without windows of its own: journeys take a fifth less processor time in it. */
export const findHeadlessShell = () => findOnPath([HEADLESS_SHELL])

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
  if (!apt('update') || !apt('install', '-y', ...BROWSER_PACKAGES)) return undefined
  // Not every system has this one.
  apt('install', '-y', HEADLESS_SHELL)
  return findChromium()
}
