// Within a minute: format, lint, types, and all tests that need no browser.
import { checks } from './checks.mjs'
import { installPackages, requireNode } from './environment.mjs'

requireNode()
installPackages()

const { report } = await import('./report.mjs')
const { run } = await import('./run.mjs')

let isFine = true
for (const check of checks) isFine = report([await run(check)]) && isFine
const args = ['run', '--project', 'pages', '--project', 'programs']
isFine = report([await run({ name: 'tests without a browser', program: 'vitest', args })]) && isFine
// Whoever reads this through a pipe gets all of it.
process.exitCode = isFine ? 0 : 1
