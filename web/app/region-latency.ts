import { z } from 'zod'

const KEY = 'vandu:browser-region-latency'
const FRESH = 30 * 60 * 1000
const PROBES = 4
const TIMEOUT = 3_000

const Samples = z.record(z.string(), z.number().nullable())
/** Median round trip in milliseconds by region; null where a probe failed. */
export type RegionSamples = z.infer<typeof Samples>

const Measured = z.object({ at: z.number(), samples: Samples })

export interface Region {
  region: string
  probeUrl: string
}

function readMeasured(): RegionSamples | null {
  try {
    const { at, samples } = Measured.parse(JSON.parse(localStorage.getItem(KEY) ?? ''))
    const age = Date.now() - at
    return age >= 0 && age < FRESH ? samples : null
  } catch {
    return null
  }
}

function writeMeasured(samples: RegionSamples): void {
  try {
    localStorage.setItem(KEY, JSON.stringify({ at: Date.now(), samples }))
  } catch {
    // Measured again at the next login.
  }
}

async function probe(address: string, turn: number): Promise<number> {
  const started = performance.now()
  const url = new URL(address, location.href)
  url.searchParams.set('t', `${started}-${turn}`)
  const signal = AbortSignal.timeout(TIMEOUT)
  await fetch(url, { mode: 'no-cors', cache: 'no-store', signal })
  return performance.now() - started
}

async function measure({ probeUrl }: Region): Promise<number | null> {
  const times: number[] = []
  try {
    // One after the other: probes side by side would measure each other.
    for (let turn = 0; turn < PROBES; turn++) times.push(await probe(probeUrl, turn))
  } catch {
    return null
  }
  // The first one also paid for the connection.
  const settled = times.slice(1).toSorted((a, b) => a - b)
  return Math.round(settled[Math.floor(settled.length / 2)]!)
}

/** Finds out which cloud browsers are near, so that the server can choose one of those. */
export async function measureRegionLatency(
  loadRegions: () => Promise<Region[]>,
  send: (samples: RegionSamples) => Promise<unknown>,
): Promise<void> {
  let samples = readMeasured()
  if (!samples) {
    const regions = await loadRegions()
    if (regions.length < 2) return
    samples = {}
    for (const region of regions) samples[region.region] = await measure(region)
    writeMeasured(samples)
  }
  await send(samples)
}
