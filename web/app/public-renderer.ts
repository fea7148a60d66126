import { createPinia } from 'pinia'
import { createSSRApp } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { renderToString } from 'vue/server-renderer'
import { settings, siteTitle } from '@/web/core/settings'
import { updateDocumentHead } from '@/web/core/site/document-head'
import { pageMarkdown } from '@/web/core/site/page-markdown'
import { homePageDescription, publicPages } from '@/web/core/site/public-pages'
import { publicSitePages } from '@/web/features/public-site/routes'
import App from './App.vue'
import { buildRoutes } from './routes/route-table'

/** Pages lead to the login, which is not rendered. */
const login = () => Promise.reject(new Error('Only public pages are rendered'))

export const publicPaths = ['/', ...publicPages.map(({ path }) => path)]

const NOWHERE = '/404'

/** The patterns of all addresses that lead to a page. */
export function knownPaths(): string[] {
  const anyPage = new Proxy({}, { get: () => login })
  const routes = buildRoutes(anyPage)
  const paths = createRouter({ history: createMemoryHistory(), routes })
    .getRoutes()
    .map(({ path }) => path)
  return paths.filter((path) => path !== NOWHERE && !path.includes('('))
}

/** Fills a copy of the entry page with a public page, as it stands before any script has run. */
export async function renderInto(entry: Document, path: string): Promise<void> {
  const router = createRouter({
    history: createMemoryHistory(),
    routes: buildRoutes({ ...publicSitePages, login }),
  })
  await router.push(path)
  const app = createSSRApp(App)
  app.use(createPinia()).use(router)
  app.config.throwUnhandledErrorInProduction = true
  entry.querySelector('#app')!.innerHTML = await renderToString(app)
  updateDocumentHead(path, entry)
}

/** What programs read of the site, by file. Search engines come only where it is published. */
export function textFiles(): Record<string, string> {
  const { publicSiteOrigin: origin } = settings
  if (!origin) return { 'robots.txt': 'User-agent: *\nDisallow: /\n' }
  const closed = ['/dashboard', '/auth', '/onboarding', '/apply-share', '/api', '/partner']
  const list = publicPages.map(
    ({ path, title, description }) => `- [${title}](${origin}${path}.md): ${description}`,
  )
  return {
    'robots.txt': `User-agent: *\n${closed.map((path) => `Disallow: ${path}\n`).join('')}\nSitemap: ${origin}/sitemap.xml\n`,
    // The server's sitemap names it beside that of the jobs.
    'sitemap-pages.xml': `<?xml version="1.0" encoding="UTF-8"?>\n<urlset xmlns="http://www.sitemaps.org/schemas/sitemap/0.9">\n${publicPaths.map((path) => `<url><loc>${origin}${path}</loc></url>\n`).join('')}</urlset>\n`,
    'llms.txt': `# ${siteTitle}\n\n> ${homePageDescription}\n\n${list.join('\n')}\n`,
    ...Object.fromEntries(
      publicPages.map((page) => [`${page.path.slice(1)}.md`, pageMarkdown(page)]),
    ),
  }
}
