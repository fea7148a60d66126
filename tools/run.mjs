import { spawn } from 'node:child_process'
import { constants, setPriority } from 'node:os'
import { join } from 'node:path'
import { root } from './environment.mjs'

/** The program a package brings, run by this Node.js. */
const programs = {
  oxfmt: 'oxfmt/bin/oxfmt',
  oxlint: 'oxlint/bin/oxlint',
  'render-site': '../tools/render-site.mjs',
  playwright: '@playwright/test/cli.js',
  tsc: 'typescript-7/bin/tsc',
  'vue-types': '../tools/vue-types.mjs',
  vite: 'vite/bin/vite.js',
  vitest: 'vitest/vitest.mjs',
}

/**
 * @typedef {{ name: string, program: keyof typeof programs, args: string[], env?: Record<string, string>, yields?: boolean }} Step
 * @typedef {{ name: string, ok: boolean, seconds: number, output: string }} Outcome
 */

/**
 * Runs a step and keeps what it prints. One that yields lets all others go first.
 * @param {Step} step
 * @returns {Promise<Outcome>}
 */
export function run({ name, program, args, env = {}, yields = false }) {
  const started = performance.now()
  const path = join(root, 'node_modules', programs[program])
  const child = spawn(process.execPath, [path, ...args], {
    cwd: root,
    env: { ...process.env, ...env },
    stdio: ['ignore', 'pipe', 'pipe'],
  })
  if (yields && child.pid) setPriority(child.pid, constants.priority.PRIORITY_BELOW_NORMAL)
  /** @type {Buffer[]} */
  const printed = []
  child.stdout.on('data', (part) => printed.push(part))
  child.stderr.on('data', (part) => printed.push(part))
  return new Promise((resolve) => {
    child.on('close', (status) => {
      const seconds = (performance.now() - started) / 1000
      resolve({ name, ok: status === 0, seconds, output: Buffer.concat(printed).toString() })
    })
  })
}
