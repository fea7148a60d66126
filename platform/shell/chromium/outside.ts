import { spawn } from 'node:child_process'
import { setTimeout as sleep } from 'node:timers/promises'

const OPENERS: Partial<Record<NodeJS.Platform, [string, ...string[]]>> = {
  darwin: ['open'],
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
}

/** Some openers stay for as long as the browser that they have started. */
const FAILS_WITHIN_MS = 5000

/** Hands an address to the program that the user has for it. */
export async function openOutside(url: string): Promise<void> {
  const { protocol, href } = new URL(url)
  if (!['http:', 'https:', 'mailto:'].includes(protocol)) {
    throw new Error('只能在系统浏览器中打开网页或邮件地址')
  }
  const [program, ...args] = OPENERS[process.platform] ?? ['xdg-open']
  const opener = spawn(program, [...args, href], { stdio: 'ignore', detached: true })
  opener.unref()
  const hasFailed = new Promise<boolean>((resolve) => {
    opener.once('error', () => resolve(true))
    opener.once('exit', (status) => resolve(status !== 0))
  })
  if (await Promise.race([hasFailed, sleep(FAILS_WITHIN_MS, false, { ref: false })])) {
    throw new Error('系统中没有可用的浏览器')
  }
}
