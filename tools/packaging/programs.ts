import { cpSync, readdirSync } from 'node:fs'
import { dirname, basename, join } from 'node:path'
import { build } from 'vite'
import { root } from '../environment.mjs'
import { inPageScripts } from '../in-page-scripts.mjs'
import { AGENT, built, CLIENT, packed } from './places'

/** What only an installer replaces; everything else comes with releases, too. */
const installed = {
  'run.js': 'platform/shell/run.ts',
  'launcher.js': 'src/launcher/main.ts',
  'install-package.js': 'src/package-installer/main.ts',
}
export const isReleased = (name: string) => !Object.hasOwn(installed, name)

const programs = {
  ...Object.fromEntries(
    Object.entries(installed).map(([name, source]) => [`${CLIENT}/${name}`, source]),
  ),
  [`${CLIENT}/main.js`]: 'src/main/start.ts',
  [`${AGENT}/worker.js`]: 'src/agent-worker/main.ts',
  [`${AGENT}/material-reader.worker.js`]: 'src/agent-worker/material-reader.worker.ts',
}

/** Builds each program as one file with all that it needs but the agent's libraries. */
export async function packPrograms(libraries: readonly string[]): Promise<void> {
  await Promise.all(
    Object.entries(programs).map(([place, source]) =>
      build({
        configFile: false,
        logLevel: 'error',
        root,
        resolve: { alias: { '@': root.replace(/\/$/, '') } },
        plugins: [inPageScripts],
        publicDir: false,
        ssr: { noExternal: true, external: [...libraries] },
        build: {
          ssr: source,
          target: 'node20',
          outDir: join(packed, dirname(place)),
          emptyOutDir: false,
          rolldownOptions: { output: { entryFileNames: basename(place), codeSplitting: false } },
        },
      }),
    ),
  )
  const isPage = (name: string) => !/\.js(\.map)?$/.test(name) || name.startsWith('page-')
  for (const name of readdirSync(built('programs/desktop')).filter(isPage)) {
    cpSync(built('programs/desktop', name), join(packed, CLIENT, name))
  }
}
