// The one gate: what `npm test` runs is what CI runs.
import { existsSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { installPackages, requireChromium, requireNode, root } from './environment.mjs'

requireNode()
installPackages()
const chromium = requireChromium()

const { build } = await import('./build.mjs')
const { printFirstLoads } = await import('./first-load.mjs')
const { report } = await import('./report.mjs')
const { run } = await import('./run.mjs')

const results = join(root, 'test-results')
rmSync(results, { recursive: true, force: true })

/** @param {'tsc' | 'vue-tsc'} program */
const typesWith = (program) => (/** @type {string} */ project) => ({
  name: `types of ${project}`,
  program,
  args: ['--noEmit', '-p', project],
})

const checks = [
  { name: 'format', program: /** @type {const} */ ('oxfmt'), args: ['--check'] },
  { name: 'lint', program: /** @type {const} */ ('oxlint'), args: ['--deny-warnings'] },
  ...['web', 'src/pages'].map(typesWith('vue-tsc')),
  ...[
    'src',
    'src/agent-worker',
    'src/agent-worker/page/in-page',
    'platform/server',
    'platform/shell',
    'tsconfig.json',
  ].map(typesWith('tsc')),
]

/** Two at a time: the build and the tests run beside them. */
async function runChecks() {
  const waiting = [...checks]
  let fine = true
  const worker = async () => {
    for (let check = waiting.shift(); check; check = waiting.shift()) {
      fine = report([await run(check)]) && fine
    }
  }
  await Promise.all([worker(), worker()])
  return fine
}

// Journeys wait for the unit tests: both drive browsers, and a starved browser fails by the clock.
async function runTests() {
  const built = report(await build())
  const isLight = built && printFirstLoads(join(root, 'dist/web'))
  const sound = report([await unitTests()])
  return built && report([await journeys()]) && sound && isLight
}

const unitTests = () =>
  run({
    name: 'unit tests',
    program: 'vitest',
    args: [
      'run',
      '--reporter=default',
      '--reporter=json',
      `--outputFile.json=${results}/unit.json`,
    ],
    env: { CHROMIUM: chromium },
  })
const journeys = () =>
  run({
    name: 'journeys',
    program: 'playwright',
    args: ['test', '--config', 'e2e/playwright.config.ts', '--reporter=list,json'],
    env: { CHROMIUM: chromium, PLAYWRIGHT_JSON_OUTPUT_FILE: `${results}/journeys.json` },
  })

const lanes = await Promise.all([runChecks(), runTests()])

/** @param {string} file */
function read(file) {
  const path = join(results, file)
  return existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')) : {}
}
const unit = read('unit.json')
const { expected = 0, flaky = 0, unexpected = 0 } = read('journeys.json').stats ?? {}
const passed = (unit.numPassedTests ?? 0) + expected + flaky
const failed = (unit.numFailedTests ?? 0) + unexpected
console.log(`\n${passed} passed, ${failed} failed`)
process.exit(lanes.every(Boolean) && failed === 0 ? 0 : 1)
