import { readFile, readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Plugin } from 'vite'
import { plainPath } from '../web/resume-renderer/drawing/plain-path.ts'
import { commonCharacters } from '../web/resume-renderer/fonts/common-characters.ts'
import { createFontCutter } from '../web/resume-renderer/fonts/cut-font.ts'
import {
  COMMON_FONTS,
  FONT_LICENCES,
  LOCAL_FONTS,
  LOCAL_FONTS_PATH,
} from '../web/resume-renderer/fonts/local-fonts.ts'

const packages = fileURLToPath(new URL('../node_modules/', import.meta.url))
const fontPackages = join(packages, '@expo-google-fonts')
const files = { ...LOCAL_FONTS, ...COMMON_FONTS, ...FONT_LICENCES }

async function readServed(name: string): Promise<Uint8Array> {
  const file = await readFile(join(fontPackages, files[name] ?? ''))
  if (!Object.hasOwn(COMMON_FONTS, name)) return file
  const module = await readFile(join(packages, 'harfbuzzjs/dist/harfbuzz-subset.wasm'))
  return createFontCutter(await WebAssembly.compile(module))
    .open(file)
    .cut(commonCharacters())
}

/** Serves the fonts that résumés are printed with, out of their packages. */
export const resumeFonts: Plugin = {
  name: 'resume-fonts',
  configureServer(server) {
    server.middlewares.use((request, response, next) => {
      const [path = ''] = (request.url ?? '').split('?')
      const name = path.startsWith(LOCAL_FONTS_PATH) ? path.slice(LOCAL_FONTS_PATH.length) : ''
      if (!Object.hasOwn(files, name)) {
        next()
        return
      }
      response.setHeader('Content-Type', name.endsWith('.ttf') ? 'font/ttf' : 'text/plain')
      readServed(name).then((file) => response.end(file), next)
    })
  },
  async generateBundle() {
    for (const name of Object.keys(files)) {
      this.emitFile({
        type: 'asset',
        fileName: `${LOCAL_FONTS_PATH.slice(1)}${name}`,
        source: await readServed(name),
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
        const plain = markup.replaceAll(
          / d="([^"]*)"/g,
          (_, path: string) => ` d="${plainPath(path)}"`,
        )
        return [name.slice(0, -4), plain]
      }),
    )
    // Browsers read a text of JSON faster than a module of the same size.
    return `export default JSON.parse(${JSON.stringify(JSON.stringify(Object.fromEntries(entries)))})`
  },
}
