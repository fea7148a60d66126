import type { z } from 'zod'
import type { Store } from '@/platform/server/store'
import { SiteMemory } from './kinds'

/** What the sites of tasks' browsers know of their visitors; sealed, since it opens their accounts. */
export const createSiteMemories = ({ browserMemories, seal }: Store) => ({
  find(taskId: string): SiteMemory | undefined {
    const sealed = browserMemories.find(taskId)?.sealed
    const known = sealed && seal.open(sealed)
    return known ? SiteMemory.parse(JSON.parse(known)) : undefined
  },
  put({ id, uid }: { id: string; uid: number }, memory: z.input<typeof SiteMemory>): void {
    browserMemories.put({ id, uid, sealed: seal.close(JSON.stringify(memory)) })
  },
  forget(taskId: string): void {
    const known = browserMemories.find(taskId)
    if (known) browserMemories.drop(known)
  },
})
