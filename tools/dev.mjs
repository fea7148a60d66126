// Pages reload as their files change; the local server restarts when its own do.
import { join } from 'node:path'
import { findChromium, giveUp, installPackages, requireNode, root } from './environment.mjs'

requireNode()
installPackages()

const { prepareLocalData } = await import('./local-data.mjs')
const { createServer } = await import('vite')
const { inPageScripts } = await import('./in-page-scripts.mjs')
if (!process.env.LANZHOU_API) await prepareLocalData()
const port = Number(process.env.LANZHOU_PORT ?? 5180)

const modules = await createServer({
  configFile: false,
  root,
  appType: 'custom',
  logLevel: 'warn',
  plugins: [inPageScripts],
  resolve: { alias: { '@': root.replace(/\/$/, '') } },
  server: { middlewareMode: true, hmr: false, ws: false },
  optimizeDeps: { noDiscovery: true },
})

async function startServer(at = 0) {
  const load = (/** @type {string} */ path) => modules.ssrLoadModule(join(root, path))
  const { createLocalServer } = await load('platform/server/index.ts')
  const { launchInProcess } = await load('src/agent-worker/in-process.ts')
  const server = createLocalServer({
    upstream: process.env.LANZHOU_API,
    sendsMail: process.env.LANZHOU_MAIL === 'send',
    data: process.env.LANZHOU_DATA,
    recruitingSite: process.env.LANZHOU_RECRUITING_SITE,
    chromium: findChromium(),
    launchAgent: launchInProcess,
    log: (/** @type {string} */ line) => console.log(line),
  })
  const address = await server.listen(at)
  return {
    address,
    mails: server.mailsAddress(),
    wechat: server.wechatAddress(),
    close: () => server.close(),
  }
}

let server = await startServer()
const apiPort = Number(new URL(server.address).port)
async function restartServer() {
  await server.close()
  server = await startServer(apiPort)
  console.log('  本地服务已重新启动。')
}

const serverFolders = ['platform/server', 'web/model'].map((folder) => join(root, folder))
let restarting = Promise.resolve()
modules.watcher.on('change', (path) => {
  if (!serverFolders.some((folder) => path.startsWith(folder))) return
  restarting = restarting.then(restartServer).catch((error) => console.error(error))
})

// The simulated phone lives on the local server, not where the pages come from.
process.env.VITE_WECHAT_SIMULATOR_ORIGIN ??= server.address

const pages = await createServer({
  configFile: join(root, 'vite.config.ts'),
  server: {
    port,
    strictPort: true,
    host: '127.0.0.1',
    proxy: {
      '/api': { target: server.address, ws: true },
      // Its links lead into the pages.
      '/__local/wechat': server.address,
    },
  },
})
try {
  await pages.listen()
} catch (error) {
  giveUp(error instanceof Error ? error.message : String(error))
}
console.log(`\n  岚舟求职（开发）：http://127.0.0.1:${port}`)
console.log('  示例账号：13800138000，验证码会显示在这个终端里。')
if (server.mails) console.log(`  邮件不会真的寄出，在这里查看：${server.mails}`)
if (server.wechat) {
  const { pathname, search } = new URL(server.wechat)
  console.log(`  微信是模拟的，服务号在这里：http://127.0.0.1:${port}${pathname}${search}`)
}
if (!process.env.LANZHOU_API) console.log(`  数据保存在：${process.env.LANZHOU_DATA}\n`)
