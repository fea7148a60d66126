import { z } from 'zod'
import type { Kept } from '@/platform/server/store'
import { kind } from '@/platform/server/store/records'

const Texts = z.record(z.string(), z.string())

/** What a task's sites know of their visitor, so that a login outlives the browser. Its id is the task's. */
const BrowserMemory = z.object({
  id: z.string(),
  cookies: z.array(z.record(z.string(), z.unknown())),
  storages: z.array(z.object({ origin: z.string(), local: Texts, session: Texts })),
})
export type BrowserMemory = Kept<typeof BrowserMemory>
export const SiteStorage = BrowserMemory.shape.storages.element

export const browserKinds = { browserMemories: kind(BrowserMemory, '浏览器记录不存在') }
