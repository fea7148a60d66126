import { spawn } from 'node:child_process'

const OPENERS: Partial<Record<NodeJS.Platform, [string, ...string[]]>> = {
  darwin: ['open'],
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
}

/** Hands an address to the program that the user has for it. */
export function openOutside(url: string): Promise<void> {
  const { protocol, href } = new URL(url)
  if (!['http:', 'https:', 'mailto:'].includes(protocol)) {
    return Promise.reject(new Error('只能在系统浏览器中打开网页或邮件地址'))
  }
  const [program, ...args] = OPENERS[process.platform] ?? ['xdg-open']
  return new Promise((resolve, reject) => {
    const opener = spawn(program, [...args, href], { stdio: 'ignore', detached: true })
    opener.once('error', () => reject(new Error('系统中没有可用的浏览器')))
    opener.once('spawn', () => {
      opener.unref()
      resolve()
    })
  })
}
