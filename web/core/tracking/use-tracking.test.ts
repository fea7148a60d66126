import { mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { answered, fakeNetwork, refused } from '@/web/core/api/fake-network'
import { TrackingEvent } from '@/web/model/usage/tracking-event'
import { seoApplyOrderKey, seoProductFlowKey } from './seo-embed'
import { useTracking } from './use-tracking'

const sent: TrackingEvent[] = []
const goTo = (path: string) => history.replaceState(null, '', path)

beforeEach(() => {
  sent.length = 0
  localStorage.clear()
  sessionStorage.clear()
  goTo('/dashboard/jobs?token=s3cret')
  setActivePinia(createPinia())
  fakeNetwork(({ path, body, keepalive }) => {
    if (path !== '/tracking') return refused(404)
    sent.push(TrackingEvent.parse(body))
    return answered({ id: keepalive ? 'event-2' : 'event-1' })
  })
})

test('an event says who, where and what, and nothing secret', async () => {
  const { parseAttribution, trackPageView, isTracking } = useTracking()
  goTo('/guides/?utm_source=wechat&token=s3cret')
  parseAttribution()
  const tracked = trackPageView({ route: 'public-guides', timestamp: 'forged' })
  expect(isTracking.value).toBe(true)
  expect(await tracked).toBe('event-1')
  expect(isTracking.value).toBe(false)
  expect(sent[0]).toMatchObject({
    deviceId: localStorage.getItem('device_id'),
    eventType: 'page_view',
    eventPath: '/guides',
    channel: 'wechat',
    metadata: { route: 'public-guides', client: 'web', publicEntry: '/guides' },
  })
  expect(sent[0]?.metadata?.['pageUrl']).toMatch(/\/guides\/\?utm_source=wechat$/)
  expect(JSON.stringify(sent)).not.toMatch(/s3cret|forged/)
})

test('a click on a public page starts a journey that later events belong to', async () => {
  const { track, TrackingEventType } = useTracking()
  goTo('/jobs/123')
  const destination = '/dashboard/apply-job/42?from=seo'
  expect(
    await track({
      eventType: TrackingEventType.SEO_CTA_CLICK,
      label: 'hero',
      metadata: { destination },
    }),
  ).toBe('event-2')
  goTo('/dashboard/apply-job/42')
  await track({ eventType: TrackingEventType.JOB_DETAIL_VIEWED })
  expect(sent[0]?.metadata).toMatchObject({ destination: '/dashboard/apply-job/42' })
  const journey = { seoEntryPath: '/jobs/123', seoCta: 'hero', seoOriginJobId: 42 }
  expect(sent[1]?.metadata).toMatchObject(journey)
  expect(sent[1]?.metadata?.['sessionId']).toBe(sent[0]?.metadata?.['sessionId'])
})

test('inside the one-click application events carry its experiment', async () => {
  const experiment = { id: 'order', variant: 'auth_first' }
  let tracked: Promise<unknown> = Promise.resolve()
  const Inner = defineComponent(() => {
    tracked = useTracking().trackPageView()
    return () => null
  })
  mount(() => h(Inner), {
    global: { provide: { [seoApplyOrderKey]: ref(experiment), [seoProductFlowKey]: true } },
  })
  await tracked
  expect(sent[0]?.metadata).toMatchObject({
    experiment,
    flowVersion: 'seo-apply-lite-20261110-v3',
  })
})

test('failures stay inside, and some pages are not tracked', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  fakeNetwork(() => refused(500))
  const { trackViewReport } = useTracking()
  expect(await trackViewReport('x')).toBeNull()
  expect(warn).toHaveBeenCalledWith('Tracking failed:', expect.anything())
  warn.mockClear()
  goTo('/partner/')
  expect(await trackViewReport('x')).toBeNull()
  expect(warn).not.toHaveBeenCalled()
})
