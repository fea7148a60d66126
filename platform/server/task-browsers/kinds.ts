import { z } from 'zod'
import { kind } from '@/platform/server/store/records'

const Texts = z.record(z.string(), z.string())

/** Its id is the task's. */
const BrowserMemory = z.object({
  id: z.string(),
  /** A `SiteMemory`: whoever has one is logged in there. */
  sealed: z.string().default(''),
})

/** What a task's sites know of their visitor, so that a login outlives the browser. */
export const SiteMemory = z.object({
  cookies: z.array(z.record(z.string(), z.unknown())),
  storages: z.array(z.object({ origin: z.string(), local: Texts, session: Texts })),
  /** Which of the account's logins it began with or has saved there, by origin. */
  revisions: z.record(z.string(), z.number()).default({}),
})
export type SiteMemory = z.infer<typeof SiteMemory>

export const browserKinds = { browserMemories: kind(BrowserMemory, '浏览器记录不存在') }
