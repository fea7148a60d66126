import { spawn } from 'node:child_process'
import { existsSync, statSync } from 'node:fs'
import type { PackageInstaller } from '@/platform/shell/port'

const ASKS_FOR_RIGHTS = '/usr/bin/pkexec'
const SYSTEM = 0
/** What the program above ends with when its user closes the question, … */
const REFUSED = 126
/** … and when nobody could be asked, or may allow it. */
const NOT_GRANTED = 127

/** Null where this client did not come with a package of the system. */
export function findPackageInstaller(program: string): PackageInstaller | null {
  const isSystem = process.getuid?.() === SYSTEM
  if (!isOfSystem(program) || (!isSystem && !existsSync(ASKS_FOR_RIGHTS))) return null
  const command = (release: string): [string, ...string[]] =>
    isSystem
      ? [process.execPath, program, release]
      : [ASKS_FOR_RIGHTS, process.execPath, program, release]

  return {
    install: (release) => run(command(release)),
    installAfterEnd(release) {
      // It asks on behalf of a living parent only, and this client is about to end.
      const args = ['-c', '"$@"; exit $?', 'sh', ...command(release)]
      spawn('/bin/sh', args, { detached: true, stdio: 'ignore' }).unref()
    },
  }
}

/** Nobody else could have changed it, so it may run with the system's rights. */
function isOfSystem(program: string): boolean {
  const found = statSync(program, { throwIfNoEntry: false })
  const others = 0o022
  return process.platform === 'linux' && found?.uid === SYSTEM && (found.mode & others) === 0
}

function run([program, ...args]: [string, ...string[]]): Promise<boolean> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, args, { stdio: ['ignore', 'ignore', 'pipe'] })
    let said = ''
    child.stderr.setEncoding('utf8').on('data', (text: string) => (said += text))
    child.on('error', reject)
    child.on('close', (status) => {
      if (status === 0 || status === REFUSED) resolve(status === 0)
      else if (status === NOT_GRANTED) reject(new Error('没有得到安装所需的系统授权'))
      else reject(new Error(said.trim().split('\n').at(-1) || `安装程序以 ${status} 结束`))
    })
  })
}
