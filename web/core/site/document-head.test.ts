import { beforeEach, expect, test } from 'vitest'
import { updateDocumentHead } from './document-head'
import { rememberPageText } from './page-text'

const site = {
  publicSiteOrigin: 'https://site.example',
  siteOperatorName: '示例公司',
  siteDescription: '说明 </script>',
  productNameRomanised: 'Lanzhou',
}

interface GraphNode {
  '@type': string
  mainEntity?: { name: string }[]
  itemListElement?: { position: number; name: string; item: string }[]
}

const content = (selector: string) => document.head.querySelector(selector)?.getAttribute('content')
const href = (selector: string) => document.head.querySelector(selector)?.getAttribute('href')
const graph = (): GraphNode[] =>
  JSON.parse(document.querySelector('#site-schema')?.textContent ?? '{"@graph":[]}')['@graph']
const types = () => graph().map((node) => node['@type'])
const crumbs = () =>
  graph()
    .find((node) => node['@type'] === 'BreadcrumbList')
    ?.itemListElement?.map((item) => `${item.position} ${item.name} ${item.item}`)

beforeEach(() => {
  document.head.innerHTML =
    '<meta name="robots" content="noindex, nofollow"><script id="site-schema" type="application/ld+json">{}</script>'
})

test('a guide has its address and crumbs in the head, and leaving it removes them', () => {
  updateDocumentHead('/guides/ai-job-resume', document, site)
  updateDocumentHead('/guides/ai-job-resume/', document, site)

  const address = 'https://site.example/guides/ai-job-resume'
  expect(document.title).toContain('算法与 AI 岗位简历准备')
  expect(document.querySelectorAll('link[rel="canonical"]')).toHaveLength(1)
  expect(href('link[rel="canonical"]')).toBe(address)
  expect(href('#public-markdown')).toBe(`${address}.md`)
  expect(href('#llms-index')).toBe('https://site.example/llms.txt')
  expect(content('meta[name="robots"]')).toBeUndefined()
  expect(content('meta[property="og:type"]')).toBe('article')
  expect(types()).toEqual(['Organization', 'Article', 'BreadcrumbList'])
  expect(crumbs()).toEqual([
    '1 首页 https://site.example/',
    '2 求职指南 https://site.example/guides',
    '3 校招简历准备 https://site.example/guides/resume-preparation',
    `4 算法与 AI 岗位简历准备 ${address}`,
  ])

  document.title = '岗位大厅 | 岚舟求职'
  updateDocumentHead('/dashboard/jobs', document, site)

  expect(document.title).toBe('岗位大厅 | 岚舟求职')
  expect(content('meta[name="robots"]')).toBe('noindex, nofollow')
  expect(content('meta[property="og:type"]')).toBe('website')
  const left = 'link, script, [name="description"], [property="og:title"], [property="og:url"]'
  expect(document.head.querySelectorAll(left)).toHaveLength(0)
})

test.each([
  ['/', ['WebSite', 'Organization'], undefined],
  ['/guides', ['Organization', 'CollectionPage', 'BreadcrumbList'], 2],
  ['/guides/resume-preparation', ['Organization', 'Article', 'BreadcrumbList'], 3],
  ['/about', ['Organization', 'AboutPage', 'BreadcrumbList'], 2],
  ['/job-match', ['Organization', 'WebPage', 'BreadcrumbList', 'SoftwareApplication'], 2],
])('structured data of %s', (path, expected, steps) => {
  updateDocumentHead(path, document, site)
  expect(types()).toEqual(expected)
  expect(crumbs()?.length).toBe(steps)
  expect(document.querySelector('#site-schema')?.textContent).not.toContain('<')
})

test('questions join the head once the text of the page has arrived', () => {
  rememberPageText('/job-match', {
    answer: { question: '怎么匹配？', text: '逐项对照。' },
    faqs: [{ question: '收费吗？', answer: '不收。' }],
    sections: [],
    related: [],
  })
  updateDocumentHead('/job-match', document, site)
  const asked = graph().find((node) => node['@type'] === 'FAQPage')?.mainEntity
  expect(asked?.map((question) => question.name)).toEqual(['怎么匹配？', '收费吗？'])
})

test('without a public origin nothing is indexed, but titles are written', () => {
  updateDocumentHead('/about', document, { ...site, publicSiteOrigin: '' })
  expect(content('meta[property="og:title"]')).toContain('关于岚舟')
  expect(content('meta[name="robots"]')).toBe('noindex, nofollow')
  expect(document.head.querySelectorAll('link, script')).toHaveLength(0)
})
