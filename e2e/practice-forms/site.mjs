import { readFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import { extname } from 'node:path'
import { text } from 'node:stream/consumers'
import { setTimeout as sleep } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'

const here = (/** @type {string} */ path) => fileURLToPath(new URL(path, import.meta.url))
/** @type {{ [ending: string]: string }} */
const types = { '.js': 'text/javascript', '.css': 'text/css', '.html': 'text/html' }

const react = ['react/umd/react.production.min.js', 'react-dom/umd/react-dom.production.min.js']

/** What the forms of each component library load; the others load nothing. */
/** @type {{ [form: string]: string[] }} */
const libraries = {
  element: [
    'vue/dist/vue.global.prod.js',
    'element-plus/dist/index.css',
    'element-plus/dist/index.full.js',
    'element-plus/dist/locale/zh-cn.js',
  ],
  ant: [
    'vue/dist/vue.global.prod.js',
    'dayjs/dayjs.min.js',
    ...[
      'customParseFormat',
      'weekday',
      'localeData',
      'weekOfYear',
      'weekYear',
      'advancedFormat',
      'quarterOfYear',
    ].map((name) => `dayjs/plugin/${name}.js`),
    'ant-design-vue/dist/reset.css',
    'ant-design-vue/dist/antd-with-locales.min.js',
  ],
  arco: [
    'vue/dist/vue.global.prod.js',
    '@arco-design/web-vue/dist/arco.css',
    '@arco-design/web-vue/dist/arco-vue.js',
  ],
  naive: ['vue/dist/vue.global.prod.js', 'naive-ui/dist/index.prod.js'],
  tdesign: [
    'vue/dist/vue.global.prod.js',
    'tdesign-vue-next/dist/tdesign.min.css',
    'tdesign-vue-next/dist/tdesign.min.js',
  ],
  vant: ['vue/dist/vue.global.prod.js', 'vant/lib/index.css', 'vant/lib/vant.min.js'],
  quasar: [
    'vue/dist/vue.global.prod.js',
    'quasar/dist/quasar.prod.css',
    'quasar/dist/quasar.umd.prod.js',
    'quasar/dist/lang/zh-CN.umd.prod.js',
  ],
  semi: [
    ...react,
    '@douyinfe/semi-ui/dist/css/semi.min.css',
    '@douyinfe/semi-ui/dist/umd/semi-ui.min.js',
  ],
  fusion: [
    ...react,
    'moment/min/moment-with-locales.min.js',
    '@alifd/next/dist/next.min.css',
    '@alifd/next/dist/next-with-locales.min.js',
  ],
}

const load = (/** @type {string} */ path) =>
  path.endsWith('.css')
    ? `<link rel="stylesheet" href="/packages/${path}" />`
    : `<script src="/packages/${path}"></script>`

/**
 * Forms keep what is filled in, each in one of these ways, and the site reads it again.
 * @type {{ save: string, read: (body: string) => string }[]}
 */
const ways = [
  { save: `fetch('/answers', { method: 'POST', body: all })`, read: String },
  {
    save: `fetch('/gateway.do', { method: 'POST', body: new URLSearchParams({ api: 'r.u', data: all }) })`,
    read: (body) => new URLSearchParams(body).get('data') ?? '',
  },
  {
    save: `fetch('/graphql', { method: 'POST', body: JSON.stringify({ query: 'mutation Set($a: Json) { set(a: $a) }', variables: { a: all } }) })`,
    read: (body) => JSON.parse(body).variables.a,
  },
  {
    save: `fetch('/p', { method: 'POST', body: btoa(encodeURIComponent(all)) })`,
    read: (body) => decodeURIComponent(atob(body)),
  },
  { save: `fetch('/api/applications/771', { method: 'PUT', body: all })`, read: String },
]
function wayOf(/** @type {string} */ form) {
  const way = ways[(form.length + form.charCodeAt(0)) % ways.length]
  if (!way) throw new Error('No way')
  return way
}

const saver = (/** @type {typeof ways[0]} */ { save }) => `<script>{
  let last = '{}'
  setInterval(() => {
    const all = JSON.stringify(answers())
    if (all === last) return
    last = all
    ${save}.catch(() => (wasRefused = true))
  }, 250)
}</script>`

const page = (/** @type {string} */ form) => `<!doctype html>
<html lang="zh-CN">
  <head>
    <meta charset="utf-8" />
    <meta name="viewport" content="width=device-width, initial-scale=1" />
    <title>${form}</title>
  </head>
  <body><div id="app"></div>${(libraries[form] ?? []).map(load).join('\n    ')}<script src="/forms/${form}.js"></script>${saver(wayOf(form))}</body>
</html>`

/** Serves every form of the folder at its name. */
export async function startPracticeSite({ port = 0 } = {}) {
  /** @type {{ [form: string]: unknown }} */
  const kept = {}
  const server = createServer(async (request, response) => {
    const { pathname, searchParams } = new URL(request.url ?? '/', 'http://site')
    await sleep(Number(searchParams.get('wait')))
    if (request.method !== 'GET') {
      const form = (request.headers.referer ?? '').split('/').at(-1) ?? ''
      kept[form] = JSON.parse(wayOf(form).read(await text(request)))
      response.end('{}')
      return
    }
    const path = pathname.replace(/^\/packages\//, '/node_modules/')
    const isFile = /^\/(forms|node_modules)\/[\w@./-]+$/.test(path) && !path.includes('..')
    const body = await (
      isFile
        ? readFile(here(`.${path}`))
        : readFile(here(`forms${path}.html`)).catch(() => page(path.slice(1)))
    ).catch(() => null)
    const type = types[isFile ? extname(path) : '.html'] ?? 'text/plain'
    response.writeHead(body === null ? 404 : 200, { 'content-type': `${type}; charset=utf-8` })
    response.end(body)
  })
  await new Promise((resolve) => void server.listen(port, '127.0.0.1', () => resolve(undefined)))
  const bound = server.address()
  return {
    kept,
    address: `http://127.0.0.1:${typeof bound === 'object' ? bound?.port : port}`,
    stop() {
      server.closeAllConnections()
      server.close()
    },
  }
}
