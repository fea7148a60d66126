import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { root } from './environment.mjs'

/** The program a package brings, run by this Node.js. */
const programs = {
  oxfmt: 'oxfmt/bin/oxfmt',
  oxlint: 'oxlint/bin/oxlint',
  'render-site': '../tools/render-site.mjs',
  playwright: '@playwright/test/cli.js',
  // Several times faster than the one that vue-tsc builds on; it reads no components.
  tsc: 'typescript-7/bin/tsc',
  'vue-tsc': 'vue-tsc/bin/vue-tsc.js',
  vite: 'vite/bin/vite.js',
  vitest: 'vitest/vitest.mjs',
}

/**
 * @typedef {{ name: string, program: keyof typeof programs, args: string[], env?: Record<string, string> }} Step
 * @typedef {{ name: string, ok: boolean, seconds: number, output: string }} Outcome
 */

/**
 * Runs a step and keeps what it prints.
 * @param {Step} step
 * @returns {Promise<Outcome>}
 */
export function run({ name, program, args, env = {} }) {
  const started = performance.now()
  const path = join(root, 'node_modules', programs[program])
  const child = spawn(process.execPath, [path, ...args], {
    cwd: root,
    env: { ...process.env, ...env },
    stdio: ['ignore', 'pipe', 'pipe'],
  })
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
