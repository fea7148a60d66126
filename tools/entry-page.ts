import { execFileSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import type { HtmlTagDescriptor, Plugin } from 'vite'
// The build's own configuration is loaded before '@/' means anything.
import {
  baiduOrigin,
  readSettings,
  type Settings,
  siteLogoPath,
  siteTitle,
} from '../web/core/settings.ts'

/** What search engines read of the site before the page manages its own head. */
function siteSchema({ siteOrigin, siteOperatorName, siteDescription }: Settings): string {
  const graph = [
    { '@type': 'WebSite', name: siteTitle, url: `${siteOrigin}/`, inLanguage: 'zh-CN' },
    {
      '@type': 'Organization',
      name: siteTitle,
      legalName: siteOperatorName,
      description: siteDescription,
      url: `${siteOrigin}/about`,
      logo: `${siteOrigin}${siteLogoPath}`,
    },
  ]
  const text = JSON.stringify({ '@context': 'https://schema.org', '@graph': graph })
  return `<script id="site-schema" type="application/ld+json">${text.replaceAll('<', '\\u003c')}</script>`
}

const attribute = (text: string) => text.replaceAll('&', '&amp;').replaceAll('"', '&quot;')

/** The page reports its views itself, so the service's own counting is off. */
function analytics({ analyticsSiteKey: key, analyticsScriptUrl: url }: Settings): string {
  if (!key) return ''
  return `<script id="ahrefs-analytics" async src="${attribute(url)}" data-key="${attribute(key)}" data-no-pageview-auto></script>`
}

/** Until the page knows that it may be indexed. */
const robots: HtmlTagDescriptor = {
  tag: 'meta',
  attrs: { name: 'robots', content: 'noindex, nofollow' },
  injectTo: 'head',
}

const digestOf = (text: string) => createHash('sha256').update(text).digest('base64')

/**
 * Scripts come from the site's own files only: one that got into a page by a text of somebody else's
 * doesn't run. Workers follow the same rule; WebAssembly lays out résumés.
 */
function withPolicy(html: string, site: Settings): string {
  const { analyticsSiteKey, analyticsScriptUrl, baiduSiteId } = site
  const own = [...html.matchAll(/<script>(.*?)<\/script>/gs)].map(([, text = '']) => text)
  const sources = [
    "'self'",
    "'wasm-unsafe-eval'",
    ...own.map((text) => `'sha256-${digestOf(text)}'`),
    ...(analyticsSiteKey ? [new URL(analyticsScriptUrl).origin] : []),
    ...(baiduSiteId ? [baiduOrigin] : []),
  ]
  const policy = `script-src ${sources.join(' ')}; object-src 'none'; base-uri 'none'`
  const meta = `<meta http-equiv="Content-Security-Policy" content="${policy}" />`
  return html.replace('<head>', `<head>\n    ${meta}`)
}

function commit(): string {
  try {
    const id = execFileSync('git', ['rev-parse', '--short=12', 'HEAD'], { stdio: 'pipe' })
    return id.toString().trim().slice(0, 12)
  } catch {
    return ''
  }
}

/** Writes the site's settings into the one page that every address is served with. */
export function entryPage(): Plugin[] {
  let settings = readSettings()
  return [
    {
      name: 'entry-page',
      config() {
        process.env['VITE_WEB_VERSION'] ??= commit()
      },
      configResolved({ env }) {
        settings = readSettings(env)
      },
      transformIndexHtml: {
        order: 'pre',
        handler: (html) =>
          html
            .replace('<!-- site-schema -->', () => siteSchema(settings))
            .replace('<!-- analytics -->', () => analytics(settings)),
      },
    },
    { name: 'entry-page-end', transformIndexHtml: { order: 'post', handler: () => [robots] } },
    {
      name: 'entry-page-policy',
      // The development server puts scripts of its own into the page.
      apply: 'build',
      enforce: 'post',
      transformIndexHtml: { order: 'post', handler: (html) => withPolicy(html, settings) },
    },
  ]
}
