import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vite'
import { sectionTitles } from './tools/section-titles.ts'

const root = fileURLToPath(new URL('.', import.meta.url))

/** The program that renders the public pages once they are built (`tools/render-site.mjs`). */
export default defineConfig({
  root: `${root}web`,
  resolve: { alias: { '@': root.replace(/\/$/, '') } },
  plugins: [vue(), sectionTitles],
  publicDir: false,
  ssr: { noExternal: true },
  build: {
    ssr: 'app/public-renderer.ts',
    outDir: `${root}dist/site-renderer`,
    emptyOutDir: true,
    target: 'node20',
  },
})
