// Makes a package that the desktop client is installed from, and a folder that runs from anywhere.
import { spawnSync } from 'node:child_process'
import { join } from 'node:path'
import { requireChromium, root } from './environment.mjs'
import { load } from './packaging/load.mjs'

const { packageClient } = await load('package-client')
const { installer } = await packageClient()
console.log(`\n  安装包：${installer}`)
console.log('  免安装：dist/package/lanzhou，运行其中的 lanzhou')

if (process.argv.includes('--check')) {
  const vitest = join(root, 'node_modules', 'vitest', 'vitest.mjs')
  const { status } = spawnSync(process.execPath, [vitest, 'run', 'tools/packaging'], {
    cwd: root,
    stdio: 'inherit',
    env: { ...process.env, CHROMIUM: requireChromium(), PACKAGED: '1' },
  })
  process.exit(status ?? 1)
}
