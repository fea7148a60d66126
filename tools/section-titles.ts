import { readFile } from 'node:fs/promises'
import type { Plugin } from 'vite'

const QUERY = '?titles'

/** A guide's text, asked for with `?titles`, gives the titles of its sections only. */
export const sectionTitles: Plugin = {
  name: 'section-titles',
  enforce: 'pre',
  async load(id) {
    if (!id.endsWith(QUERY)) return undefined
    const text = await readFile(id.slice(0, -QUERY.length), 'utf8')
    const titles = Array.from(text.matchAll(/^ {6}title: '(.*)',$/gm), ([, title]) => title)
    return `export default ${JSON.stringify(titles)}`
  },
}
