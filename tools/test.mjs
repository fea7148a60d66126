// The one gate: what `npm test` runs is what CI runs.
import { existsSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { checks } from './checks.mjs'
import {
  findHeadlessShell,
  installPackages,
  requireChromium,
  requireNode,
  root,
} from './environment.mjs'

requireNode()
installPackages()
const chromium = requireChromium()

const { build } = await import('./build.mjs')
const { printFirstLoads } = await import('./first-load.mjs')
const { report } = await import('./report.mjs')
const { run } = await import('./run.mjs')

const results = join(root, 'test-results')
rmSync(results, { recursive: true, force: true })

/** One after the other, and only with what the tests leave of the processor. */
async function runChecks() {
  let fine = true
  for (const check of checks) fine = report([await run({ ...check, yields: true })]) && fine
  return fine
}

// Journeys wait for the unit tests: side by side they take as long, and starved browsers fail.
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
    env: {
      CHROMIUM: chromium,
      JOURNEY_BROWSER: findHeadlessShell() ?? chromium,
      PLAYWRIGHT_JSON_OUTPUT_FILE: `${results}/journeys.json`,
    },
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
process.exitCode = lanes.every(Boolean) && failed === 0 ? 0 : 1
