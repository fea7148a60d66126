import { existsSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { findChromium } from '@/platform/chromium/run-chromium'
import { createLocalServer } from './local-server'
import { realModelFrom } from './model/real-model'
import { readInThread } from './resumes/read-in-thread'
import { emptyFolder } from './store'
import { launchProgram } from './task-agent/agent-program'

const {
  LANZHOU_PORT,
  PORT,
  LANZHOU_WEB = 'dist/web',
  LANZHOU_API,
  LANZHOU_DATA,
  LANZHOU_MAIL,
  LANZHOU_RECRUITING_SITE,
  LANZHOU_TEST_CONTROLS,
  CHROMIUM,
} = process.env
/** Built beside this program. */
const agent = join(import.meta.dirname, '../agent-worker/main.js')
const port = Number(LANZHOU_PORT ?? PORT ?? 5180)
/** Without a folder, what people enter is gone with the process. */
const data = LANZHOU_DATA && !LANZHOU_API ? resolve(LANZHOU_DATA) : undefined

function reasonOf(error: unknown) {
  const { code, syscall } = error instanceof Error ? (error as NodeJS.ErrnoException) : {}
  if (code === 'EADDRINUSE') {
    return `端口 ${port} 已被占用，请关闭占用它的程序，或用 LANZHOU_PORT=其他端口 重新启动。`
  }
  if (code === 'EACCES' && syscall === 'listen') {
    return `没有权限使用端口 ${port}，请用 LANZHOU_PORT 换一个大于 1024 的端口。`
  }
  if (data && ['EACCES', 'EPERM', 'EROFS', 'EEXIST', 'ENOTDIR'].includes(String(code))) {
    return `无法在 ${data} 中保存数据，请检查它的权限，或用 LANZHOU_DATA 换一个目录。`
  }
  if (data && String(code).startsWith('SQLITE_')) {
    return `无法读取 ${data} 中的数据。请备份这个目录，再用 npm start -- --fresh 重新开始（会清空数据）。`
  }
  return `本地服务无法启动：${error instanceof Error ? error.message : String(error)}`
}

async function run() {
  if (!Number.isInteger(port) || port < 0 || port > 65535) {
    throw new Error('端口必须是 0 到 65535 的整数')
  }
  if (data && process.argv.includes('--fresh')) emptyFolder(data)
  const server = createLocalServer({
    data,
    web: resolve(LANZHOU_WEB),
    upstream: LANZHOU_API,
    sendsMail: LANZHOU_MAIL === 'send',
    realModel: realModelFrom(process.env),
    recruitingSite: LANZHOU_RECRUITING_SITE,
    chromium: findChromium(CHROMIUM),
    readResume: readInThread(join(import.meta.dirname, 'resume-reader.js')),
    launchAgent: existsSync(agent) ? launchProgram(agent) : undefined,
    testControls: LANZHOU_TEST_CONTROLS === '1',
    log: (line) => console.log(line),
  })
  const address = await server.listen(port)
  console.log(`\n  岚舟求职已就绪：${address}`)
  if (LANZHOU_API) console.log(`  数据来自：${LANZHOU_API}\n`)
  else console.log('  示例账号：13800138000，点「获取验证码」后，验证码会显示在这个终端里。\n')
  const mails = server.mailsAddress()
  if (mails) console.log(`  邮件不会真的寄出，在这里查看：${mails}\n`)
  else if (!LANZHOU_API) console.log('  邮件会从用户自己的邮箱真实寄出。\n')
  const wechat = server.wechatAddress()
  if (wechat) console.log(`  微信是模拟的，服务号在这里：${wechat}\n`)
  const partner = server.partnerAddress()
  if (partner) console.log(`  合作伙伴的推广数据（用示例账号的手机号登录）：${partner}\n`)
  if (data) console.log(`  数据保存在：${data}\n  清空并重新开始：npm start -- --fresh\n`)

  const stop = () => void server.close().then(() => process.exit(0))
  process.once('SIGINT', stop)
  process.once('SIGTERM', stop)
}

run().catch((error: unknown) => {
  console.error(reasonOf(error))
  process.exit(1)
})
