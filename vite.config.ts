import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import tailwindcss from '@tailwindcss/vite'
import vue from '@vitejs/plugin-vue'
import type { Plugin } from 'vite'
import { configDefaults, defineConfig } from 'vitest/config'
import { MANIFEST, workbenchManifest } from './src/main/workbench/manifest.ts'
import { entryPage } from './tools/entry-page.ts'
import { printFirstLoads } from './tools/first-load.mjs'
import { inPageScripts } from './tools/in-page-scripts.mjs'
import { leanSchemas } from './tools/lean-schemas.ts'
import { pageChunks } from './tools/page-chunks.ts'
import { privacyPage } from './tools/privacy-page.ts'
import { replayPlayer } from './tools/replay-player.ts'
import { resumeFonts, resumeIcons } from './tools/resume-assets.ts'
import { sectionTitles } from './tools/section-titles.ts'
import { settledModules } from './tools/settled-modules.ts'
import { BrowsersFirst } from './tools/test-order.ts'

const root = fileURLToPath(new URL('.', import.meta.url))
const at = (path: string) => `${root}${path}`

/** The desktop client serves copies of this build and tells them apart by their manifest. */
const manifest: Plugin = {
  name: 'workbench-manifest',
  apply: 'build',
  async writeBundle({ dir = at('dist/web') }) {
    await writeFile(join(dir, MANIFEST), JSON.stringify(await workbenchManifest(dir)))
  },
}

const firstLoad: Plugin = {
  name: 'first-load',
  apply: 'build',
  writeBundle({ dir = at('dist/web') }, bundle) {
    printFirstLoads(dir, bundle)
  },
}

export default defineConfig({
  root: at('web'),
  resolve: { alias: { '@': root.replace(/\/$/, '') } },
  plugins: [
    vue(),
    tailwindcss(),
    leanSchemas(),
    settledModules(),
    sectionTitles,
    entryPage(),
    privacyPage(),
    resumeFonts,
    resumeIcons,
    replayPlayer,
    inPageScripts,
    manifest,
    firstLoad,
  ],
  // The résumé renderer: what it draws with must be named here, too.
  worker: { format: 'es', plugins: () => [resumeIcons] },
  // Without the worker here, `npm run dev` would reload the page when it first starts.
  optimizeDeps: { entries: ['index.html', 'resume-renderer/worker.ts'] },
  build: {
    outDir: at('dist/web'),
    emptyOutDir: true,
    target: 'es2022',
    manifest: true,
    rolldownOptions: {
      output: {
        codeSplitting: pageChunks,
        // The entry names them all: each letter counts for every page.
        chunkFileNames: 'assets/[name]-[hash:7].js',
        assetFileNames: 'assets/[name]-[hash:7][extname]',
      },
    },
  },
  test: {
    root,
    isolate: false,
    sequence: { sequencer: BrowsersFirst },
    setupFiles: at('tools/test-setup.ts'),
    // Only what hangs takes this long: a busy machine may need seconds for what else is done at once.
    testTimeout: 60_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 30_000 } },
    // Some drive a real browser, which a busy machine can starve for seconds.
    retry: process.env.CI ? 1 : 0,
    projects: [
      {
        extends: true,
        resolve: {
          alias: [{ find: /^(\.|@\/web\/ui)\/floats$/, replacement: at('web/ui/fake-floats.ts') }],
        },
        test: {
          name: 'pages',
          environment: 'happy-dom',
          setupFiles: [at('tools/test-setup.ts'), at('tools/test-pages.ts')],
          include: ['web/{app,core,ui,features}/**/*.test.ts', 'src/pages/**/*.test.ts'],
        },
      },
      {
        extends: true,
        test: {
          name: 'programs',
          environment: 'node',
          // The layout engine keeps its memory in its module: each file begins with an engine of its own.
          server: { deps: { inline: [/@formepdf\/core/] } },
          include: [
            'web/{model,resume-renderer}/**/*.test.{ts,tsx}',
            'src/{launcher,package-installer,files,releases,main,agent-worker}/**/*.test.ts',
            'platform/**/*.test.ts',
          ],
          exclude: [...configDefaults.exclude, '**/*.browser.test.ts'],
        },
      },
      {
        extends: true,
        test: {
          name: 'browsers',
          environment: 'node',
          // What a browser still says after its end reaches no other file.
          isolate: true,
          include: [
            '{src,platform}/**/*.browser.test.ts',
            // `npm run package -- --check`: they need what it makes.
            ...(process.env.PACKAGED ? ['tools/packaging/*.test.ts'] : []),
          ],
        },
      },
    ],
  },
})
