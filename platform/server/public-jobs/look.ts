import { html, raw } from 'hono/html'
import { type PublicSite, siteFoot, siteHead, siteTitle } from './site-frame'
import style from './look.css?raw'

export type Markup = ReturnType<typeof html>

export interface PublicPage {
  title: string
  description: string
  /** What the browser and search engines call it, where the heading alone is the title of many. */
  name?: string
  /** Below the heading, in place of the description. */
  lead?: Markup
  /** Its one address; none for pages that nobody should find. */
  address?: string
  /** Earlier steps of the way to this page. */
  path?: { href: string; label: string }[]
  content: Markup
}

/** Search engines come only where the site is published. */
const forSearchEngines = ({ origin }: PublicSite, address?: string) =>
  origin && address !== undefined
    ? html`<link rel="canonical" href="${new URL(address, origin).href}" />`
    : html`<meta name="robots" content="noindex, nofollow" />`

/** The frame of the public job pages: complete without scripts, with the site's head and foot. */
export const publicPage = (
  site: PublicSite,
  { title, description, name = title, lead, address, path = [], content }: PublicPage,
) =>
  html`<!doctype html>
    <html lang="zh-CN">
      <head>
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width, initial-scale=1" />
        ${forSearchEngines(site, address)}
        <meta name="description" content="${description}" />
        <title>${name} - ${siteTitle}</title>
        <link rel="icon" href="/images/logo/logo.svg" />
        <style>
          ${raw(style)}
        </style>
      </head>
      <body>
        ${siteHead}
        <main>
          <nav class="path" aria-label="面包屑">
            <a href="/">首页</a
            >${path.map((step) => html`<a href="${step.href}">${step.label}</a>`)}
          </nav>
          <h1>${title}</h1>
          <p class="soft">${lead ?? description}</p>
          ${content}
        </main>
        ${siteFoot(site)}
      </body>
    </html>`
