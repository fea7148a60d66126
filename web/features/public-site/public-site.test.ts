import { expect, it } from 'vitest'
import { findPageText, type PageSection } from '@/web/core/site/page-text'
import { findPublicPage, type PublicPage, publicPages } from '@/web/core/site/public-pages'
import { resolveDetailGroups } from './about/detail-groups'
import { readPublicLink } from './frame/links'
import { guidePageDate, searchGuides } from './guides'
import { sectionTitles } from './guides/section-titles'
import { heroHeading } from './landing/slogans'
import about from './texts/about'
import { loadPageText } from './use-public-page'

const isServed = (path: string) => /^\/(jobs|qiuzhao)/.test(path)

/** Links that lead nowhere, torn tables and titles that stand twice. */
function faultsOf({ path }: PublicPage): string[] {
  const { sections, related } = findPageText(path)!
  const titles = sections.map(({ title }) => title)
  const hrefs = sections.flatMap(({ links = [] }) => links.map(({ href }) => href))
  const leads = (href: string) => {
    const [goal = '', section] = href.split('#section-')
    if (section) return findPageText(goal)?.sections[Number(section)] !== undefined
    return isServed(goal) || findPublicPage(goal) !== undefined
  }
  const isTorn = ({ headers, rows }: NonNullable<PageSection['table']>) =>
    rows.some((row) => row.length !== headers.length)
  return [
    ...titles.filter((title, at) => titles.indexOf(title) !== at),
    ...[...related, ...hrefs].filter((href) => href === path || !leads(href)),
    ...sections.flatMap(({ table, title }) => (table && isTorn(table) ? [title] : [])),
  ].map((fault) => `${path}: ${fault}`)
}

it('brings each page a text whose links and tables hold together', async () => {
  await Promise.all(publicPages.map(loadPageText))
  expect(publicPages.flatMap(faultsOf)).toEqual([])
})

it.each([
  [{ query: '  自我介绍   追问 ' }, ['/guides/interview-self-introduction']],
  [{ category: 'campus' }, ['/guides/autumn-recruitment-follow-up']],
  [{ category: 'nothing' }, []],
  [{ query: '量子力学期末考试' }, []],
  [
    { query: '没有实习怎么办？' },
    ['/guides/resume-without-internship', '/guides/product-manager-interview'],
  ],
])('finds guides by words and category: %o', (search, paths) => {
  expect(searchGuides(search, sectionTitles).map(({ path }) => path)).toEqual(paths)
})

it('puts the guides changed last first when asked to, and never lists a hub', () => {
  const found = searchGuides({ sort: 'updated' })
  const dates = found.map((page) => guidePageDate(page) ?? '')
  expect(found).toHaveLength(12)
  expect(dates).toEqual(dates.toSorted().toReversed())
})

it('leaves no section of the about page out', () => {
  const places = resolveDetailGroups(about.sections).flatMap(({ sections }) => sections)
  expect(places).toHaveLength(8)
  const extra = [...about.sections, { title: '新的一节' }, { title: '又一节' }]
  expect(() => resolveDetailGroups(extra)).toThrow('新的一节、又一节')
  expect(() => resolveDetailGroups(about.sections.slice(1))).toThrow('「公司简介」')
})

it.each([
  ['<a href="/dashboard?x=1">', { isCta: true, href: '/dashboard?x=1', placement: 'content' }],
  ['<header><a href="/guides/a#b">', { isCta: false, href: '/guides/a#b', placement: 'header' }],
  ['<footer><a href="/jobs">', { isCta: false, href: '/jobs', placement: 'footer' }],
  ['<a href="/jobsearch">', undefined],
  ['<a href="https://campus.example/jobs">', undefined],
  ['<a href="/dashboard" data-public-cta="hero">', undefined],
])('reads where a click on %s leads', (markup, link) => {
  document.body.innerHTML = markup
  const target = document.querySelector('a')!
  target.append(document.createElement('b'))
  expect(readPublicLink(target.firstElementChild)).toEqual(link)
})

it.each([
  [{}, undefined, '选好心仪岗位，', '帮你批量自动网申'],
  [{}, '2', '网申不用逐个填，', '批量交给AI'],
  [{}, ['2', '3'], '选好心仪岗位，', '帮你批量自动网申'],
  [{ accent: '一次投完' }, '2', '选好心仪岗位，', '一次投完'],
])('heads the home page by rule %o and slogan %s', (rule, asked, lead, rest) => {
  const heading = heroHeading(rule, asked)
  expect([heading.lead, heading.bridge + heading.accent]).toEqual([lead, rest])
})
