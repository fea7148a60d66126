import { fileURLToPath } from 'node:url'
import tailwindcss from '@tailwindcss/vite'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vite'

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url))

// A release of the client has one folder for all this, with names in small letters.
const named = (name = '') => `page-${name.toLowerCase()}`

/** The desktop client's own pages. They lie beside the main process's code, which shows them. */
export default defineConfig({
  root: at('src/pages'),
  base: './',
  resolve: { alias: { '@': at('.').replace(/\/$/, '') } },
  plugins: [vue(), tailwindcss()],
  build: {
    target: 'es2022',
    outDir: at('dist/programs/desktop'),
    emptyOutDir: false,
    rolldownOptions: {
      input: at('src/pages/shell.html'),
      output: {
        entryFileNames: ({ name }) => `${named(name)}.js`,
        chunkFileNames: ({ name }) => `${named(name)}.js`,
        assetFileNames: ({ names: [name] }) => named(name),
      },
    },
  },
})
