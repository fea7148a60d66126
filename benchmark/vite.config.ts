import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vite'
import { resumeFonts, resumeIcons } from '../tools/resume-assets.ts'

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url))

export default defineConfig({
  root: at('.'),
  resolve: { alias: { '@': at('..') }, dedupe: ['react'] },
  plugins: [resumeFonts, resumeIcons],
  worker: { format: 'es', plugins: () => [resumeIcons] },
  build: { outDir: at('../dist/benchmark'), emptyOutDir: true, target: 'es2022' },
})
