import { spawnSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { installPackage } from './install-package'

/** Beside it lies what came with the installed client, and nobody without its rights can change. */
const here = dirname(fileURLToPath(import.meta.url))
const read = (...path: string[]) => readFileSync(join(here, ...path), 'utf8')

function install(path: string): void {
  const { status, stderr } = spawnSync('dpkg', ['--install', path], {
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    encoding: 'utf8',
  })
  if (status !== 0) throw new Error(stderr?.trim() || '系统的安装程序没有运行')
}

const [, , folder] = process.argv
try {
  if (!folder) throw new Error('请给出下载了新版本的文件夹')
  const { version } = JSON.parse(read('..', 'package.json'))
  const { channel = 'stable' } = JSON.parse(read('..', 'app-config.json'))
  installPackage(folder, { version, channel, key: read('release-key.pem') }, install)
} catch (error) {
  // The client shows the last line.
  console.error((error as Error).message)
  process.exitCode = 1
}
