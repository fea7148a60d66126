import type { Plugin } from 'vite'

/**
 * The remote desktop's library waits for an answer of the browser while it loads. One such module is
 * enough for the bundler to give up its order of chunks, and every page's first load grows by a tenth.
 */
export const settledModules = (): Plugin => ({
  name: 'settled-modules',
  apply: 'build',
  transform: {
    filter: { id: /@novnc[/\\]novnc[/\\]core[/\\]util[/\\]browser\.js$/ },
    handler(code) {
      const settled = code.replace(
        /^(\w+) = await (\w+\(\));$/m,
        '$2.then((answer) => { $1 = answer })',
      )
      if (settled === code) throw new Error('The remote desktop library loads in another way now')
      return { code: settled, map: null }
    },
  },
})
