import { siteLogoPath, siteTitle, type Settings } from '@/web/core/settings'
import { findGuideClusterOfChild } from './guide-clusters'
import type { PublicPageText } from './page-text'
import type { PublicPage } from './public-pages'

type Node = Record<string, unknown>

export type SiteFacts = Pick<
  Settings,
  'publicSiteOrigin' | 'siteOperatorName' | 'siteDescription' | 'productNameRomanised'
>

const website = (origin: string): Node => ({
  '@type': 'WebSite',
  '@id': `${origin}/#website`,
  name: siteTitle,
  url: `${origin}/`,
  inLanguage: 'zh-CN',
})

const organisation = (site: SiteFacts): Node => ({
  '@type': 'Organization',
  '@id': `${site.publicSiteOrigin}/#organization`,
  name: siteTitle,
  alternateName: site.productNameRomanised,
  legalName: site.siteOperatorName,
  description: site.siteDescription,
  url: `${site.publicSiteOrigin}/about`,
  logo: `${site.publicSiteOrigin}${siteLogoPath}`,
})

function pageType({ path, kind }: PublicPage): string {
  if (path === '/about') return 'AboutPage'
  if (kind === 'guide') return 'Article'
  return kind === 'directory' ? 'CollectionPage' : 'WebPage'
}

function pageNode(page: PublicPage, origin: string): Node {
  const { editorial } = page
  return {
    '@type': pageType(page),
    name: page.title,
    headline: page.heading,
    description: page.description,
    url: origin + page.path,
    inLanguage: 'zh-CN',
    ...(editorial && {
      author: { '@type': 'Organization', name: editorial.author, url: `${origin}/about` },
      dateCreated: editorial.createdAt,
      datePublished: editorial.publishedAt,
      dateModified: editorial.updatedAt,
    }),
    ...(page.path === '/about' && { about: { '@id': `${origin}/#organization` } }),
  }
}

function crumbs(page: PublicPage, origin: string): Node {
  const cluster = findGuideClusterOfChild(page.path)
  const steps = [
    { name: '首页', path: '/' },
    ...(page.kind === 'guide' ? [{ name: '求职指南', path: '/guides' }] : []),
    ...(cluster ? [{ name: cluster.label, path: cluster.path }] : []),
    { name: page.label, path: page.path },
  ]
  return {
    '@type': 'BreadcrumbList',
    itemListElement: steps.map(({ name, path }, i) => ({
      '@type': 'ListItem',
      position: i + 1,
      name,
      item: origin + path,
    })),
  }
}

const application = (page: PublicPage, text: PublicPageText | undefined, origin: string): Node => ({
  '@type': 'SoftwareApplication',
  name: `${siteTitle} · ${page.label}`,
  applicationCategory: 'BusinessApplication',
  operatingSystem: 'Web',
  description: text?.answer?.text ?? page.description,
  url: origin + page.path,
  publisher: { '@type': 'Organization', name: siteTitle, url: `${origin}/` },
})

function questions(text: PublicPageText | undefined): Node[] {
  const answer = text?.answer && { question: text.answer.question, answer: text.answer.text }
  const all = [...(answer ? [answer] : []), ...(text?.faqs ?? [])]
  if (all.length === 0) return []
  const mainEntity = all.map((item) => ({
    '@type': 'Question',
    name: item.question,
    acceptedAnswer: { '@type': 'Answer', text: item.answer },
  }))
  return [{ '@type': 'FAQPage', mainEntity }]
}

/** The schema.org graph of the home page (no `page`) or of a public page. */
export function siteGraph(site: SiteFacts, page?: PublicPage, text?: PublicPageText): Node[] {
  const origin = site.publicSiteOrigin
  if (!page) return [website(origin), organisation(site)]
  return [
    organisation(site),
    pageNode(page, origin),
    crumbs(page, origin),
    ...(page.kind === 'feature' ? [application(page, text, origin)] : []),
    ...questions(text),
  ]
}

/** As the text of a script element, which no text of the graph can close. */
export const graphText = (graph: Node[]): string =>
  JSON.stringify({ '@context': 'https://schema.org', '@graph': graph }).replaceAll('<', '\\u003c')
