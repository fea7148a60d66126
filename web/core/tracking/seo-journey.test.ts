import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settings } from '@/web/core/settings'
import { readSeoContinuation, startJourney } from './seo-continuation'
import { parseSeoEmbedFlow, seoJobSelection } from './seo-embed'
import { isTrackablePublicPath, readSeoHallEntry } from './seo-entry'

beforeEach(() => {
  sessionStorage.clear()
  vi.useFakeTimers()
})
afterEach(() => vi.useRealTimers())

const click = (destination: string, entry = '/jobs/123') => ({ entry, destination, name: 'hero' })

test.each([
  ['/dashboard/apply-job/42?from=seo', 'job'],
  ['/dashboard/jobs?tab=all', 'hall'],
  ['/dashboard/apply?jobIds=1,2', 'batch'],
  ['/dashboard/apply', 'apply'],
  ['/auth?redirect=%2Fdashboard%2Fprofile%2Fresumes', 'profile'],
  [`${settings.siteOrigin}/dashboard/home`, 'workspace'],
])('a click to %s begins a journey of type %s', (destination, flow) => {
  expect(startJourney(click(destination))?.seoFlowType).toBe(flow)
})

test.each([
  ['/about', '/jobs/123'],
  ['https://elsewhere.example/dashboard/jobs', '/jobs/123'],
  ['/auth', '/jobs/123'],
  ['/dashboard/jobs', '/dashboard/home'],
  ['/dashboard/jobs', '/jobs/a b'],
])('a click to %s from %s begins none', (destination, entry) => {
  expect(startJourney(click(destination, entry))).toBeNull()
})

test('a journey becomes the user’s at login, ends for another user and after a day', () => {
  const journey = readSeoContinuation(null, click('/dashboard/apply-job/42'))
  expect(journey).toMatchObject({ seoOriginJobId: 42, seoDestination: '/dashboard/apply-job/42' })
  expect(readSeoContinuation(1)).toEqual(journey)
  expect(readSeoContinuation(null)).toEqual(journey)
  expect(readSeoContinuation(2)).toEqual({})
  expect(readSeoContinuation(1)).toEqual({})

  readSeoContinuation(1, click('/dashboard/jobs'))
  vi.advanceTimersByTime(24 * 60 * 60 * 1000)
  expect(readSeoContinuation(1)).toEqual({})
})

test('the hall entry is read as the public pages write it, and removed when it is wrong', () => {
  const entry = { id: 'seo-hall-entry-20261110-v1', variant: 'auth_first', at: Date.now() }
  const write = (entryPath: string) =>
    sessionStorage.setItem('seo_hall_entry', JSON.stringify({ ...entry, entryPath }))
  write('/weekly/2026w45')
  expect(readSeoHallEntry(1)).toMatchObject({ seoHallEntryPath: '/weekly/2026w45' })
  write('/blog/x')
  expect(readSeoHallEntry(1)).toEqual({})
  expect(sessionStorage.getItem('seo_hall_entry')).toBeNull()
})

test.each([
  ['/jobs/../secret', false],
  ['/jobs/%2e%2e/x', false],
  ['/jobs/campus/%E5%8C%97%E4%BA%AC', true],
  ['/companies/a', true],
  ['/companies/a/b', false],
  ['/qiuzhao/2027/bank', true],
  ['/qiuzhao/27', false],
])('trackable public path %s: %s', (path, trackable) => {
  expect(isTrackablePublicPath(path)).toBe(trackable ? path : null)
})

const embed = (redirect: string, more = '') =>
  parseSeoEmbedFlow(`?embed=1&flow=seo-view&redirect=${encodeURIComponent(redirect)}${more}`, true)

test('the embedded flow accepts the start page of one job only', () => {
  const redirect = '/dashboard/apply-job/42?from=seo'
  expect(embed(redirect)).toEqual({ jobId: 42, redirect, preview: true })
  expect(embed(redirect, '&callback=x')).toBeNull()
  expect(embed('/dashboard/apply-job/042?from=seo')).toBeNull()
  expect(embed('/dashboard/apply-job/42?from=mail')).toBeNull()
  expect(embed('/dashboard/apply-job/42/../43?from=seo')).toBeNull()
  expect(embed('/dashboard/apply-job/99999999999999999999?from=seo')).toBeNull()
  expect(parseSeoEmbedFlow('?embed=1&flow=seo-view', false)).toBeNull()
})

test('a chosen job and its file stay with the user they were bound to', () => {
  const file = new File(['x'], 'cv.pdf')
  const experiment = { id: 'order', variant: 'auth_first' }
  seoJobSelection.select(1, file, true, experiment)
  seoJobSelection.select(1, file)
  expect(seoJobSelection.value.value?.experiment).toEqual(experiment)
  seoJobSelection.bind(7)
  seoJobSelection.consumed(1, 8)
  expect(seoJobSelection.value.value?.file).toBe(file)
  seoJobSelection.consumed(1, 7)
  expect(seoJobSelection.value.value?.file).toBeNull()
  seoJobSelection.bind(8)
  expect(seoJobSelection.value.value).toBeNull()
})
