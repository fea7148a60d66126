import { spawnSync } from 'node:child_process'
import { existsSync, mkdirSync, readFileSync, statSync, symlinkSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { delimiter, join } from 'node:path'
import { DRAWN_WITHIN } from '@/platform/chromium/needless-features'
import { findChromium, runChromium, type Browser } from '@/platform/chromium/run-chromium'

/** A reason why no window can be shown that the user can do something about. */
export class CannotStart extends Error {
  override name = 'CannotStart'
}

const INSTALL =
  '请安装 Chromium 140 或更高版本（例如运行 sudo apt install chromium chromium-l10n）后再启动，也可以用环境变量 VANDU_CHROMIUM 指定它的路径。'

export function findProgram(): string {
  const found = findChromium(process.env.VANDU_CHROMIUM)
  if (found === undefined)
    throw new CannotStart(`没有找到客户端显示页面所需的 Chromium，${INSTALL}`)
  return found
}

export function missingElement(version: string): CannotStart {
  return new CannotStart(`已安装的 Chromium（${version}）缺少客户端所需的受控页面功能，${INSTALL}`)
}

/** Asking the program takes a third of a second, so its answer is kept while the file is the same. */
export function programVersion(program: string, dataDir: string): string {
  const note = join(dataDir, 'engine-version')
  const { mtimeMs, size } = statSync(program)
  const stamp = `${program} ${mtimeMs} ${size} `
  const known = existsSync(note) ? readFileSync(note, 'utf8') : ''
  if (known.startsWith(stamp)) return known.slice(stamp.length)
  const { stdout } = spawnSync(program, ['--version'], { encoding: 'utf8' })
  const version = /\d+(\.\d+)+/.exec(stdout ?? '')?.[0]
  if (version === undefined) throw new CannotStart(`${program} 无法运行，${INSTALL}`)
  mkdirSync(dataDir, { recursive: true, mode: 0o700 })
  writeFileSync(note, stamp + version)
  return version
}

export interface LaunchOptions {
  program: string
  dataDir: string
  headless: boolean
  args: string[]
}

const FLAGS = [
  '--hide-crash-restore-bubble',
  // Otherwise each installation's windows have a class of their own, and no dock knows the menu entry.
  '--class=lanzhou',
  `--enable-features=${[
    'IsolatedWebApps',
    'IsolatedWebAppDevMode',
    'ControlledFrame',
    // Lets a window's page know when the window is minimised.
    'DesktopPWAsAdditionalWindowingControls',
    // The browser waits for its own threads to write the newest cookies, but not for another process.
    'NetworkServiceInProcess2',
  ].join()}`,
]

/** Only tests have windows that nobody sees. What moves there is drawn for no gain. */
const UNSEEN = [DRAWN_WITHIN, '--force-prefers-reduced-motion']

const NEEDLESS = [
  'MediaRouter',
  'OptimizationHints',
  // It wakes every process again and again, to report to the browser's makers.
  'EnableHangWatcher',
  // A browser that ends doesn't wait for it either: on a busy computer the newest cookies were lost.
  'NetworkServiceDedicatedThread',
]

export function launch({ program, dataDir, headless, args }: LaunchOptions): Browser {
  if (!headless && !hasDesktop()) {
    throw new CannotStart('没有可用的图形桌面，请在桌面环境中启动客户端。')
  }
  writePreferences(dataDir)
  return runChromium({
    program,
    dataDir,
    headless,
    without: NEEDLESS,
    args: [...FLAGS, ...(headless ? UNSEEN : []), ...args],
    env: {
      XDG_DATA_HOME: ownDataHome(dataDir),
      PATH: `${withoutLaunchers(dataDir)}${delimiter}${process.env.PATH ?? ''}`,
    },
  })
}

function hasDesktop(): boolean {
  const { DISPLAY, WAYLAND_DISPLAY } = process.env
  return process.platform !== 'linux' || Boolean(DISPLAY || WAYLAND_DISPLAY)
}

/** The browser's own offers, to translate or to keep passwords, are no part of the client. */
function writePreferences(dataDir: string): void {
  const folder = join(dataDir, 'Default')
  if (existsSync(join(folder, 'Preferences'))) return
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  const preferences = { translate: { enabled: false }, credentials_enable_service: false }
  writeFileSync(join(folder, 'Preferences'), JSON.stringify(preferences))
}

/**
 * The browser registers its apps with the desktop through these programs. The client is started by its
 * own entry, not by one that opens a window page without it; and a dozen icons that no desktop finds
 * would take seconds of each first start.
 */
function withoutLaunchers(dataDir: string): string {
  const folder = join(dataDir, 'own-programs')
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  for (const program of ['xdg-desktop-menu', 'xdg-icon-resource']) {
    writeFileSync(join(folder, program), '#!/bin/sh\n', { mode: 0o700 })
  }
  return folder
}

/** Chromium keeps the icons of its apps there; the user's fonts must still be found. */
function ownDataHome(dataDir: string): string {
  const own = join(dataDir, 'data-home')
  const fonts = join(process.env.XDG_DATA_HOME || join(homedir(), '.local/share'), 'fonts')
  mkdirSync(own, { recursive: true, mode: 0o700 })
  if (existsSync(fonts) && !existsSync(join(own, 'fonts'))) symlinkSync(fonts, join(own, 'fonts'))
  return own
}
