import { settings, siteTitle } from '@/web/core/settings'
import { findPageText } from './page-text'
import { findPublicPage, homePageDescription } from './public-pages'
import { homePageTitle } from './public-routes'
import { graphText, siteGraph, type SiteFacts } from './structured-data'

function writeMeta(
  head: HTMLHeadElement,
  by: 'name' | 'property',
  key: string,
  content: string | undefined,
): void {
  const found = head.querySelector(`meta[${by}="${key}"]`)
  if (!content) {
    found?.remove()
    return
  }
  const meta = found ?? head.appendChild(head.ownerDocument.createElement('meta'))
  meta.setAttribute(by, key)
  meta.setAttribute('content', content)
}

function writeCanonical(head: HTMLHeadElement, href: string | undefined): void {
  const found = head.querySelector('link[rel="canonical"]')
  if (!href) {
    found?.remove()
    return
  }
  const link = found ?? head.appendChild(head.ownerDocument.createElement('link'))
  link.setAttribute('rel', 'canonical')
  link.setAttribute('href', href)
}

/** Replaces the element of this id, or only removes it. */
function replaceElement(
  head: HTMLHeadElement,
  id: string,
  tag: 'link' | 'script',
  attributes: Record<string, string> | undefined,
  text = '',
): void {
  head.querySelector(`#${id}`)?.remove()
  if (!attributes) return
  const element = head.ownerDocument.createElement(tag)
  element.id = id
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, value)
  element.textContent = text
  head.append(element)
}

/** No copy of a shared application may outlive its link. */
const robotsFor = (path: string) =>
  path.startsWith('/apply-share/') ? 'noindex, nofollow, noarchive' : 'noindex, nofollow'

/** Makes the document head that of the given route path; nothing of an earlier page survives. */
export function updateDocumentHead(
  routePath: string,
  target: Document = document,
  site: SiteFacts = settings,
): void {
  const { head } = target
  const path = routePath === '/' ? '/' : routePath.replace(/\/$/, '')
  const page = findPublicPage(path)
  const isHome = path === '/'
  const title = isHome ? homePageTitle : page?.title
  const description = isHome ? homePageDescription : page?.description
  const origin = site.publicSiteOrigin
  const canonical = (isHome || page) && origin ? origin + path : undefined

  if (title) target.title = title
  writeMeta(head, 'name', 'description', description)
  writeMeta(head, 'property', 'og:site_name', siteTitle)
  writeMeta(head, 'property', 'og:title', title)
  writeMeta(head, 'property', 'og:description', description)
  writeMeta(head, 'name', 'robots', canonical ? undefined : robotsFor(path))
  writeMeta(head, 'property', 'og:type', page?.kind === 'guide' ? 'article' : 'website')

  const markdown = canonical &&
    page && {
      rel: 'alternate',
      type: 'text/markdown',
      href: `${canonical}.md`,
      title: page.title,
    }
  const index = canonical && {
    rel: 'help',
    type: 'text/plain',
    href: `${origin}/llms.txt`,
    title: 'AI 内容索引',
  }
  replaceElement(head, 'llms-index', 'link', index || undefined)
  replaceElement(head, 'public-markdown', 'link', markdown || undefined)
  writeMeta(head, 'property', 'og:url', canonical)
  writeCanonical(head, canonical)

  const graph = canonical && graphText(siteGraph(site, page, findPageText(path)))
  const kind = graph ? { type: 'application/ld+json' } : undefined
  replaceElement(head, 'site-schema', 'script', kind, graph)
}
