import { fileURLToPath } from 'node:url'
import tailwindcss from '@tailwindcss/vite'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'

const root = fileURLToPath(new URL('.', import.meta.url))
const at = (path: string) => `${root}${path}`

export default defineConfig({
  root: at('web'),
  resolve: { alias: { '@': root.replace(/\/$/, '') } },
  plugins: [vue(), tailwindcss()],
  build: { outDir: at('dist/web'), emptyOutDir: true, target: 'es2022' },
  test: {
    root,
    projects: [
      {
        extends: true,
        test: {
          name: 'pages',
          environment: 'happy-dom',
          include: ['web/{app,core,ui,features}/**/*.test.ts', 'src/pages/**/*.test.ts'],
        },
      },
      {
        extends: true,
        test: {
          name: 'programs',
          environment: 'node',
          include: [
            'web/{model,resume-renderer}/**/*.test.ts',
            'src/{launcher,files,main,agent-worker}/**/*.test.ts',
            'platform/**/*.test.ts',
          ],
        },
      },
    ],
  },
})
