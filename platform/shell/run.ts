import { existsSync, readFileSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { CannotStart } from './chromium/program'
import { ChromiumShell } from './chromium/shell'
import { Desktop } from './desktop'
import type { Shell } from './port'

/** What the program of a client exports: it is handed the window system. */
export type Program = (shell: Shell) => unknown

/** Starts the client whose program is named on the command line. */
async function run(path: string): Promise<void> {
  const program = resolve(path)
  const { name, version } = describe(dirname(program))
  const shell = new ChromiumShell({
    name,
    version,
    packaged: process.env.VANDU_SHELL_PACKAGED === '1',
    installProgram: join(dirname(program), 'install-package.js'),
    resourcesDir: process.env.VANDU_SHELL_RESOURCES ?? dirname(dirname(program)),
    headless: process.env.VANDU_SHELL_HEADLESS === '1',
    menuEntry: process.env.VANDU_SHELL_MENU_ENTRY,
    onFailure: (error) => void fail(error, shell.app.name),
  })
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
    process.on(signal, () => shell.app.quit())
  }
  try {
    const { default: start } = (await import(pathToFileURL(program).href)) as { default: Program }
    await start(shell)
    await shell.begin()
  } catch (error) {
    await fail(error, shell.app.name)
  }
}

/** The nearest package description above the program. */
function describe(folder: string): { name: string; version: string } {
  const file = join(folder, 'package.json')
  if (existsSync(file)) return JSON.parse(readFileSync(file, 'utf8'))
  const parent = dirname(folder)
  return parent === folder ? { name: 'desktop', version: '0.0.0' } : describe(parent)
}

let hasFailed = false

async function fail(error: unknown, name = '客户端'): Promise<void> {
  // Whatever fails because of it has nothing to add.
  if (hasFailed) return
  hasFailed = true
  const isKnown = error instanceof CannotStart
  console.error(isKnown ? error.message : error)
  const { VANDU_SHELL_MENU_ENTRY: entry } = process.env
  if (entry) {
    // Who has pressed an entry of their desktop's menu reads no terminal.
    const body = isKnown ? error.message : String(error)
    await new Desktop(entry).notify(name, { title: `${name}无法启动`, body })
  }
  process.exit(1)
}

const [, , path] = process.argv
if (path === undefined) void fail(new CannotStart('请给出客户端程序的路径。'))
else run(path).catch(fail)
