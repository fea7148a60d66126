import { beforeEach, expect, test, vi } from 'vitest'
import { measureRegionLatency, type RegionSamples } from './region-latency'

const probed: string[] = []
const sent: RegionSamples[] = []
const send = async (samples: RegionSamples) => void sent.push(samples)
const regions = ['near', 'far', 'broken'].map((region) => ({
  region,
  probeUrl: `https://${region}.example/ping?a=1`,
}))
const TIMES: Record<string, number[]> = { near: [900, 30, 10, 20.4], far: [900, 200, 100, 300] }

beforeEach(() => {
  localStorage.clear()
  sent.length = probed.length = 0
  let clock = 0
  vi.spyOn(performance, 'now').mockImplementation(() => clock)
  vi.stubGlobal('fetch', async (url: URL) => {
    const region = url.hostname.split('.')[0]!
    const turn = Number(url.searchParams.get('t')?.split('-')[1])
    probed.push(url.href)
    if (region === 'broken' && turn === 1) throw new TypeError('Failed to fetch')
    clock += TIMES[region]?.[turn] ?? 0
  })
})

test('the median without the first probe, null where one failed, cached afterwards', async () => {
  await measureRegionLatency(async () => regions, send)
  expect(sent).toEqual([{ near: 20, far: 200, broken: null }])
  expect(new Set(probed).size).toBe(10)
  await measureRegionLatency(async () => [], send)
  expect(sent[1]).toEqual(sent[0])
  expect(probed).toHaveLength(10)
})

test('one region leaves nothing to choose', async () => {
  await measureRegionLatency(async () => regions.slice(0, 1), send)
  expect([probed, sent]).toEqual([[], []])
})
