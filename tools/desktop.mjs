// Opens the desktop client from the workspace, with the local server behind it unless one is named.
import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { giveUp, installPackages, requireChromium, requireNode, root } from './environment.mjs'

requireNode()
installPackages()
const chromium = requireChromium()

const { findRunningServer, prepareLocalData } = await import('./local-data.mjs')
const { build } = await import('./build.mjs')
const { report } = await import('./report.mjs')
if (!report(await build())) process.exit(1)

const program = (/** @type {string} */ name) => join(root, 'dist', 'programs', name)

/** The one that `npm start` runs, or one that lives as long as the client. */
async function startServer() {
  await prepareLocalData()
  console.log(`\n  示例招聘网站：${process.env.LANZHOU_RECRUITING_SITE}`)
  const running = await findRunningServer()
  if (running) {
    console.log(`  正在使用 ${running} 的数据，登录验证码显示在它的终端里。`)
    return running
  }
  const server = spawn(process.execPath, [program('server/main.js'), ...process.argv.slice(2)], {
    env: { ...process.env, LANZHOU_PORT: '0', LANZHOU_WEB: join(root, 'dist', 'web') },
    stdio: ['ignore', 'pipe', 'inherit'],
    // The terminal's Ctrl+C is for the client, which still needs the server while it ends.
    detached: true,
  })
  process.on('exit', () => server.kill())
  // Login codes appear among what it prints.
  server.stdout.pipe(process.stdout)
  let printed = ''
  return new Promise((resolve) => {
    server.stdout.on('data', (part) => {
      printed += part
      const [address] = /http:\/\/127\.0\.0\.1:\d+(?=\s)/.exec(printed) ?? []
      if (address) resolve(address)
    })
    server.on('exit', () => giveUp('本地服务已经停止，客户端无法继续。'))
  })
}

const api = process.env.VANDU_DESKTOP_API_BASE || (await startServer())

/** A client that wants to be started anew says so before it ends. */
function startClient() {
  const client = spawn(
    process.execPath,
    [program('desktop/run.js'), program('desktop/launcher.js')],
    {
      env: { ...process.env, VANDU_CHROMIUM: chromium, VANDU_DESKTOP_API_BASE: api },
      stdio: ['inherit', 'inherit', 'inherit', 'ipc'],
    },
  )
  const end = () => client.kill('SIGTERM')
  let startsAgain = false
  client.on('message', (said) => (startsAgain ||= said === 'relaunch'))
  client.on('exit', (status) => {
    process.off('SIGTERM', end)
    if (startsAgain) startClient()
    else process.exit(status ?? 1)
  })
  process.on('SIGTERM', end)
}

// The client saves before it ends; the terminal's own signals have reached it already.
for (const signal of ['SIGINT', 'SIGHUP']) process.on(signal, () => {})
startClient()
