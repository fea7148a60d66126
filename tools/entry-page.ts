import { execFileSync } from 'node:child_process'
import type { HtmlTagDescriptor, Plugin } from 'vite'
// The build's own configuration is loaded before '@/' means anything.
import { readSettings, type Settings, siteLogoPath, siteTitle } from '../web/core/settings.ts'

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
  ]
}
