import { expect, test } from 'vitest'
import { findGuideCluster, findGuideClusterOfChild, guideClusters } from './guide-clusters'
import {
  featurePages,
  findPublicPage,
  guidePages,
  orderFeatures,
  publicPageCtaPath,
  publicPages,
} from './public-pages'
import { publicPagePaths } from './public-routes'

test('finds a page with at most one trailing slash, and never the home page', () => {
  expect(findPublicPage('/guides/')?.path).toBe('/guides')
  expect(findPublicPage('/guides//')).toBeUndefined()
  expect(findPublicPage('/')).toBeUndefined()
  expect(publicPagePaths.size).toBe(23)
})

test('every guide belongs to exactly one cluster, and clusters name only pages that exist', () => {
  const members = guideClusters.flatMap((cluster) => [cluster.path, ...cluster.children])
  expect(members.toSorted()).toEqual(guidePages.map((page) => page.path).toSorted())
  for (const tool of guideClusters.flatMap((cluster) => cluster.tools)) {
    expect(findPublicPage(tool)?.kind).toBe('feature')
  }
  expect(guidePages.every((page) => page.editorial)).toBe(true)
})

test('a hub is in its cluster but no child of it', () => {
  expect(findGuideCluster('/guides/resume-preparation')?.id).toBe('resume')
  expect(findGuideClusterOfChild('/guides/resume-preparation')).toBeUndefined()
  expect(findGuideClusterOfChild('/guides/autumn-recruitment-follow-up')?.id).toBe('application')
})

test('features keep their own order; unknown ones follow', () => {
  expect(featurePages.map((page) => page.path)).toEqual([
    '/job-match',
    '/resume-builder',
    '/auto-apply',
    '/application-tracker',
    '/interview-prep',
  ])
  const added = { ...featurePages[0]!, path: '/new-feature' }
  expect(orderFeatures([added, ...publicPages]).at(-1)?.path).toBe('/new-feature')
})

test('a call to action keeps its own query and says where the visitor came from', () => {
  const page = findPublicPage('/job-match')!
  expect(publicPageCtaPath(page)).toBe(
    `/dashboard/jobs?tab=recommend&from=seo&entry=%2Fjob-match&intent=${encodeURIComponent('根据档案查看岗位推荐')}`,
  )
  const cta = { ...page.cta, path: '/dashboard/jobs?from=x&tab=all&from=y', intent: 'a b' }
  expect(publicPageCtaPath({ ...page, cta })).toBe(
    '/dashboard/jobs?from=seo&tab=all&entry=%2Fjob-match&intent=a+b',
  )
})
