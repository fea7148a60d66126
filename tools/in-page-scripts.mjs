import { build } from 'vite'
import { root } from './environment.mjs'

const MARK = '?in-page'

/**
 * `import script from './main.js?in-page'`: the module with all that it imports, as an expression.
 * @type {import('vite').Plugin}
 */
export const inPageScripts = {
  name: 'in-page-scripts',
  enforce: 'pre',
  async load(id) {
    if (!id.endsWith(MARK)) return undefined
    const outputs = await build({
      configFile: false,
      logLevel: 'warn',
      resolve: { alias: { '@': root.replace(/\/$/, '') } },
      build: {
        write: false,
        minify: false,
        target: 'es2023',
        lib: { entry: id.slice(0, -MARK.length), formats: ['iife'], name: 'made' },
      },
    })
    const [chunk] = Array.isArray(outputs) ? (outputs[0]?.output ?? []) : []
    if (!chunk) throw new Error(`${id} came out empty`)
    for (const file of chunk.moduleIds) this.addWatchFile(file)
    return `export default ${JSON.stringify(`(() => {${chunk.code}; return made})()`)}`
  },
}
