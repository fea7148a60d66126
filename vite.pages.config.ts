import { fileURLToPath } from 'node:url'
import tailwindcss from '@tailwindcss/vite'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vite'

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/** The desktop client's own pages. They travel with the main process's code, which shows them. */
export default defineConfig({
  root: at('src/pages'),
  base: './',
  resolve: { alias: { '@': at('.').replace(/\/$/, '') } },
  plugins: [vue(), tailwindcss()],
  build: {
    target: 'es2022',
    outDir: at('dist/programs/desktop/pages'),
    emptyOutDir: true,
    rolldownOptions: { input: at('src/pages/shell.html') },
  },
})
