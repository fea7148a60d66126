import { existsSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { findChromium } from '@/platform/chromium/run-chromium'
import { createLocalServer, type LocalServer } from './local-server'
import { realModelFrom } from './model/real-model'
import { readInProcess } from './resumes/read-in-process'
import { emptyFolder } from './store'
import { launchProgram } from './task-agent/agent-program'

/** Built in folders side by side. */
const program = (path: string) => join(import.meta.dirname, '..', path)
const agent = program('agent-worker/main.js')

/** What the user's settings ask for. */
export function readSettings(env: NodeJS.ProcessEnv) {
  const { LANZHOU_PORT, PORT, LANZHOU_API, LANZHOU_DATA } = env
  return {
    port: Number(LANZHOU_PORT ?? PORT ?? 5180),
    /** Without a folder, what people enter is gone with the process. */
    data: LANZHOU_DATA && !LANZHOU_API ? resolve(LANZHOU_DATA) : undefined,
  }
}

/** Tests have their sites anywhere; people name theirs. */
function ownSitesIn({
  LANZHOU_OWN_SITES,
  LANZHOU_RECRUITING_SITE,
  LANZHOU_TEST_CONTROLS,
}: NodeJS.ProcessEnv) {
  if (LANZHOU_TEST_CONTROLS === '1') return undefined
  const named = (LANZHOU_OWN_SITES ?? '').split(',').map((site) => site.trim())
  const sample = LANZHOU_RECRUITING_SITE ? new URL(LANZHOU_RECRUITING_SITE).host : ''
  return [...named, sample].filter(Boolean)
}

/** Runs the server as the settings ask for it, and tells whoever sits at the terminal what is where. */
export async function runServer(
  env: NodeJS.ProcessEnv,
  log: (line: string) => void,
): Promise<LocalServer> {
  const { LANZHOU_WEB = 'dist/web', LANZHOU_API } = env
  const { port, data } = readSettings(env)
  if (!Number.isInteger(port) || port < 0 || port > 65535) {
    throw new Error('端口必须是 0 到 65535 的整数')
  }
  if (data && process.argv.includes('--fresh')) emptyFolder(data)
  const server = createLocalServer({
    data,
    web: resolve(LANZHOU_WEB),
    upstream: LANZHOU_API,
    // The site's own settings: its build reads them, too.
    published: {
      origin: env.VITE_PUBLIC_SITE_ORIGIN?.trim().replace(/\/$/, '') ?? '',
      operator: env.VITE_SITE_OPERATOR_NAME?.trim() ?? '示例运营公司',
      recordNumber: env.VITE_SITE_RECORD_NUMBER?.trim() ?? '',
    },
    sendsMail: env.LANZHOU_MAIL === 'send',
    realModel: realModelFrom(env),
    recruitingSite: env.LANZHOU_RECRUITING_SITE,
    ownSites: ownSitesIn(env),
    chromium: findChromium(env.CHROMIUM),
    readResume: readInProcess(program('server/resume-process.js')),
    launchAgent: existsSync(agent) ? launchProgram(agent) : undefined,
    testControls: env.LANZHOU_TEST_CONTROLS === '1',
    isStrict: env.LANZHOU_STRICT === '1',
    log,
  })
  const address = await server.listen(port)
  log(`\n  岚舟求职已就绪：${address}`)
  if (LANZHOU_API) log(`  数据来自：${LANZHOU_API}\n`)
  else log('  示例账号：13800138000，点「获取验证码」后，验证码会显示在这个终端里。\n')
  const mails = server.mailsAddress()
  if (mails) log(`  邮件不会真的寄出，在这里查看：${mails}\n`)
  else if (!LANZHOU_API) log('  邮件会从用户自己的邮箱真实寄出。\n')
  const wechat = server.wechatAddress()
  if (wechat) log(`  微信是模拟的，服务号在这里：${wechat}\n`)
  const partner = server.partnerAddress()
  if (partner) log(`  合作伙伴的推广数据（用示例账号的手机号登录）：${partner}\n`)
  if (data) log(`  数据保存在：${data}\n  清空并重新开始：npm start -- --fresh\n`)
  return server
}
