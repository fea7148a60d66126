import { randomBytes, timingSafeEqual } from 'node:crypto'
import type { MiddlewareHandler } from 'hono'
import { getCookie, setCookie } from 'hono/cookie'
import { html } from 'hono/html'

type Markup = ReturnType<typeof html>

/** A page of what this server simulates: somebody's phone, the mail that would have gone out. */
export const terminalPage = (title: string, content: Markup, note: string) =>
  html`<!doctype html>
    <html lang="zh-CN">
      <head>
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width" />
        <meta name="referrer" content="same-origin" />
        <title>${title}</title>
        <style>
          body {
            margin: 0;
            background: #e8ecf1;
            font:
              16px/1.6 system-ui,
              sans-serif;
            color: #1c2733;
          }
          main {
            max-width: 22rem;
            margin: 8vh auto;
            padding: 2rem;
            border-radius: 2rem;
            background: #fff;
          }
          main:has(article, table) {
            max-width: 48rem;
            border-radius: 0.75rem;
          }
          h1 {
            margin: 0 0 0.5rem;
            font-size: 1.25rem;
          }
          h2 {
            margin: 2rem 0 0;
            font-size: 1rem;
          }
          button,
          input,
          .button {
            box-sizing: border-box;
            display: block;
            width: 100%;
            margin-top: 0.75rem;
            padding: 0.75rem;
            border: 1px solid #c6ced8;
            border-radius: 0.75rem;
            background: #fff;
            color: inherit;
            font: inherit;
            text-align: center;
            text-decoration: none;
            cursor: pointer;
          }
          button.main {
            border-color: #07834b;
            background: #07834b;
            color: #fff;
          }
          table {
            width: 100%;
            border-collapse: collapse;
          }
          td {
            padding: 0.5rem 1rem 0.5rem 0;
            border-top: 1px solid #e1e6ec;
            overflow-wrap: anywhere;
          }
          pre {
            font: inherit;
            white-space: pre-wrap;
            overflow-wrap: anywhere;
          }
          small {
            color: #5b6875;
          }
        </style>
      </head>
      <body>
        <main>
          <h1>${title}</h1>
          ${content}
          <p><small>${note}</small></p>
        </main>
      </body>
    </html>`

const COOKIE = 'lanzhou-terminal'

/**
 * Keeps pages for whoever sees the terminal: their addresses carry a key, and are printed there. A
 * page that is asked for without it is printed, too, so that links to it lead on. A browser that has
 * shown the key once is led on by itself: any page may send it here, so looking must change nothing.
 */
export function createTerminalKey(log: (line: string) => void) {
  const key = randomBytes(12).toString('base64url')

  const fits = (given: string) =>
    given.length === key.length && timingSafeEqual(Buffer.from(given), Buffer.from(key))
  function withKey(page: string): string {
    const url = new URL(page)
    url.searchParams.set('key', key)
    return url.href
  }

  const guard =
    (name: string): MiddlewareHandler =>
    async (c, next) => {
      if (fits(c.req.query('key') ?? '')) {
        setCookie(c, COOKIE, key, { httpOnly: true, sameSite: 'Strict' })
        return next()
      }
      const isLooking = c.req.method === 'GET'
      if (isLooking && fits(getCookie(c, COOKIE) ?? '')) return c.redirect(withKey(c.req.url))
      if (isLooking) log(`  ${name}：${withKey(c.req.url)}`)
      const hint = html`<p>${name}的地址已显示在启动岚舟的终端里，请从那里打开。</p>`
      return c.html(terminalPage('请看终端', hint, '只有看得到终端的人可以打开'), 403)
    }

  return { withKey, guard }
}

export type TerminalKey = ReturnType<typeof createTerminalKey>
