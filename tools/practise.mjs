// Lets the agent's hands fill in every practice form, also those made of component libraries.
import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { giveUp, installPackages, requireChromium, requireNode, root } from './environment.mjs'

requireNode()
installPackages()
const chromium = requireChromium()

const folder = join(root, 'e2e', 'practice-forms')
if (!existsSync(join(folder, 'node_modules'))) {
  console.log('正在安装练习用的组件库（npm ci）…')
  const npm = process.platform === 'win32' ? 'npm.cmd' : 'npm'
  const words = ['ci', '--ignore-scripts', '--loglevel=error']
  const shell = process.platform === 'win32'
  const install = spawnSync(npm, words, { cwd: folder, stdio: 'inherit', shell })
  if (install.status !== 0) giveUp('组件库安装失败：请检查网络后重试。')
}

const vitest = join(root, 'node_modules', 'vitest', 'vitest.mjs')
const { status } = spawnSync(
  process.execPath,
  [vitest, 'run', 'src/agent-worker/page/forms.browser.test.ts', ...process.argv.slice(2)],
  { cwd: root, stdio: 'inherit', env: { ...process.env, CHROMIUM: chromium, PRACTISE: '1' } },
)
process.exit(status ?? 1)
