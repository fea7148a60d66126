import { afterAll } from 'vitest'
import { DRAWN_WITHIN } from '@/platform/chromium/needless-features'
import { type Chromium, type LaunchChromium, startChromium } from './chromium'

let running: Promise<Chromium> | null = null

/** Starts a Chromium for all servers of a test file. Each has profiles of its own, which go with it. */
export const shareChromium: LaunchChromium = async (program) => {
  running ??= startChromium(program, [DRAWN_WITHIN])
  const chromium = await running
  void chromium.ended.then(() => (running = null))
  const profiles = new Set<string>()
  return {
    ...chromium,
    async addProfile(owner) {
      const id = await chromium.addProfile(owner)
      profiles.add(id)
      return id
    },
    async end() {
      await Promise.all([...profiles].map((id) => chromium.dropProfile(id)))
    },
  }
}

afterAll(async () => {
  await (await running)?.end()
})
