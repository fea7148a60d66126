import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import type { Plugin } from 'vite'

const PLAYER = 'virtual:replay-player'
const folder = fileURLToPath(new URL('../node_modules/rrweb-player/', import.meta.url))
const { version } = JSON.parse(readFileSync(`${folder}package.json`, 'utf8')) as { version: string }

/** Their maps are not served. */
const read = (name: string) =>
  readFileSync(`${folder}dist/${name}`, 'utf8').replace(/\n\/[/*]# sourceMappingURL=.*\s*$/, '\n')

const files = {
  script: {
    path: `replay-player/${version}/player.js`,
    type: 'text/javascript',
    source: read('rrweb-player.umd.min.cjs'),
  },
  style: {
    path: `replay-player/${version}/player.css`,
    type: 'text/css',
    source: read('style.min.css'),
  },
}

const digest = (source: string) => `sha384-${createHash('sha384').update(source).digest('base64')}`
const named = Object.entries(files).map(([name, { path, source }]) => [
  name,
  { path, integrity: digest(source) },
])

/** Serves the player of recordings among the site's own files, and tells pages its digests. */
export const replayPlayer: Plugin = {
  name: 'replay-player',
  resolveId: (id) => (id === PLAYER ? `\0${PLAYER}` : undefined),
  load: (id) =>
    id === `\0${PLAYER}`
      ? `export const playerFiles = ${JSON.stringify(Object.fromEntries(named))}`
      : undefined,
  configureServer(server) {
    server.middlewares.use((request, response, next) => {
      const [path = ''] = (request.url ?? '').split('?')
      const file = Object.values(files).find((one) => path === `/${one.path}`)
      if (!file) {
        next()
        return
      }
      response.setHeader('Content-Type', file.type)
      response.end(file.source)
    })
  },
  generateBundle() {
    for (const { path, source } of Object.values(files)) {
      this.emitFile({ type: 'asset', fileName: path, source })
    }
  },
}
