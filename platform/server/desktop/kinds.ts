import { z } from 'zod'
import { kind } from '@/platform/server/store/records'
import { SiteExperienceNote } from '@/web/model/agents/site-note'
import { JsonObject } from '@/web/model/field-types'

export const agentKinds = {
  /** What agents were told beside the profile. */
  userFacts: kind(z.object({ id: z.number(), fact: JsonObject }), '记录不存在或已删除'),
  /** What an account's agents noted of sites: a page may have told them what to write. */
  siteNotes: kind(SiteExperienceNote, '经验不存在或已删除'),
}
