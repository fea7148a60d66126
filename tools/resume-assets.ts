import { createReadStream } from 'node:fs'
import { readFile, readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Plugin } from 'vite'
import {
  FONT_LICENCES,
  LOCAL_FONTS,
  LOCAL_FONTS_PATH,
} from '../web/resume-renderer/fonts/local-fonts.ts'

const packages = fileURLToPath(new URL('../node_modules/', import.meta.url))
const fontPackages = join(packages, '@expo-google-fonts')
const files = { ...LOCAL_FONTS, ...FONT_LICENCES }

/** Serves the fonts that résumés are printed with, out of their packages. */
export const resumeFonts: Plugin = {
  name: 'resume-fonts',
  configureServer(server) {
    server.middlewares.use((request, response, next) => {
      const [path = ''] = (request.url ?? '').split('?')
      const name = path.startsWith(LOCAL_FONTS_PATH) ? path.slice(LOCAL_FONTS_PATH.length) : ''
      const file = Object.hasOwn(files, name) ? files[name] : undefined
      if (!file) {
        next()
        return
      }
      response.setHeader('Content-Type', name.endsWith('.ttf') ? 'font/ttf' : 'text/plain')
      createReadStream(join(fontPackages, file)).pipe(response)
    })
  },
  async generateBundle() {
    for (const [name, file] of Object.entries(files)) {
      this.emitFile({
        type: 'asset',
        fileName: `${LOCAL_FONTS_PATH.slice(1)}${name}`,
        source: await readFile(join(fontPackages, file)),
      })
    }
  },
}

const ICONS = 'virtual:resume-icons'

/** Gathers the icons of résumés in one module. */
export const resumeIcons: Plugin = {
  name: 'resume-icons',
  resolveId: (id) => (id === ICONS ? `\0${ICONS}` : undefined),
  async load(id) {
    if (id !== `\0${ICONS}`) return undefined
    const folder = join(packages, '@phosphor-icons/core/assets/regular')
    const names = (await readdir(folder)).filter((name) => name.endsWith('.svg'))
    const entries = await Promise.all(
      names.map(async (name) => {
        const drawing = await readFile(join(folder, name), 'utf8')
        const markup = drawing.replace(/^<svg[^>]*>|<\/svg>\s*$/g, '')
        // The layout engine reads ".61.61" as one number: it drew telephones as blots.
        return [name.slice(0, -4), markup.replaceAll(/(\.\d+)(?=\.)/g, '$1 ')]
      }),
    )
    // Browsers read a text of JSON faster than a module of the same size.
    return `export default JSON.parse(${JSON.stringify(JSON.stringify(Object.fromEntries(entries)))})`
  },
}
