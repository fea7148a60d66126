import { dirname, join } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import type { Shell } from '@/platform/shell'
import { launch } from './launch'

/** The window system loads this file first and hands itself over. */
export default (shell: Shell): Promise<void> =>
  launch(shell, {
    installDir: dirname(fileURLToPath(import.meta.url)),
    env: process.env,
    process,
    async start(shellRoot) {
      const entry = pathToFileURL(join(shellRoot, 'main.js')).href
      const program = (await import(/* @vite-ignore */ entry)) as { default: () => void }
      program.default()
    },
  })
