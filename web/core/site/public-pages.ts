import { publicPageTexts } from './public-page-texts'
import { findPublicRoute, type PublicRoute, publicRoutes } from './public-routes'

export type GuideCategory = 'resume' | 'application' | 'interview' | 'campus'

/** What menus, routes and the document head need of a public page; its long text is loaded with it. */
export interface PublicPage extends Omit<PublicRoute, 'path'> {
  path: string
  label: string
  heading: string
  description: string
  /** Feature pages only. */
  tagline?: string
  cta: { label: string; path: string; intent: string }
  /** Guides only; dates as YYYY-MM-DD. */
  editorial?: {
    category: GuideCategory
    author: string
    createdAt?: string
    updatedAt?: string
    publishedAt?: string
  }
}

export const homePageDescription =
  '岚舟求职是面向应届生和校招求职者的 AI 网申助手，无需安装浏览器插件。它帮你查找官网校招与实习岗位，在你选定岗位后于云端同时填写多份网申，并管理投递进度。'

export const publicPages: readonly PublicPage[] = publicRoutes.map((route) => ({
  ...route,
  ...publicPageTexts[route.path],
}))

const featureOrder = [
  '/job-match',
  '/resume-builder',
  '/auto-apply',
  '/application-tracker',
  '/interview-prep',
]

function featureRank(path: string): number {
  const position = featureOrder.indexOf(path)
  return position < 0 ? 99 : position + 1
}

export const orderFeatures = (pages: readonly PublicPage[]): PublicPage[] =>
  pages
    .filter((page) => page.kind === 'feature')
    .toSorted((a, b) => featureRank(a.path) - featureRank(b.path))

export const featurePages: readonly PublicPage[] = orderFeatures(publicPages)
export const guidePages: readonly PublicPage[] = publicPages.filter((page) => page.kind === 'guide')

/** The entry of a route path, with or without one trailing slash. The home page is none. */
export function findPublicPage(path: string): PublicPage | undefined {
  const found = findPublicRoute(path)?.path
  return publicPages.find((page) => page.path === found)
}

/** The workbench link behind every call to action of the page. */
export function publicPageCtaPath({ path, cta }: PublicPage): string {
  const [base, query = ''] = cta.path.split('?')
  const search = new URLSearchParams(query)
  search.set('from', 'seo')
  search.set('entry', path)
  search.set('intent', cta.intent)
  return `${base}?${search}`
}
