import { z } from 'zod'
import { Refusal } from '@/platform/server/http/envelope'
import { editRecord } from '@/platform/server/profiles/edit-record'
import { describeProfiles } from '@/platform/server/profiles/rules'
import { agentCalls, OwnWords } from '@/web/model/calls/agents'
import { profileContentCalls } from '@/web/model/calls/profile-content'
import { profilePreferenceCalls } from '@/web/model/calls/profile-preferences'
import { profileCalls } from '@/web/model/calls/profiles'
import { JsonObject } from '@/web/model/field-types'
import { JobPreferences, JobPreferencesPatch } from '@/web/model/jobs/job-preferences'
import { profileCompleteness } from '@/web/model/profile-form'
import { askAbout, unsaidChanges } from '@/web/model/profiles/profile-facts'
import { tool, type ToolParts } from './tool'

const Id = z.coerce.number().int().min(1)
const OfProfile = z.object({ profileId: Id.optional() })

/** The one that is named, else the current one. */
function profileOf({ store, uid }: ToolParts, profileId: number | undefined) {
  if (profileId) return store.profiles.own(uid, profileId)
  const usual = store.profiles.of(uid).find(({ isDefault }) => isDefault)
  if (!usual) throw new Refusal(422, '还没有档案，请先在档案中心新建')
  return usual
}

const Management = z.discriminatedUnion('operation', [
  z.object({ operation: z.literal('create'), name: z.string() }),
  z.object({ operation: z.literal('copy'), profileId: Id, name: z.string() }),
  z.object({ operation: z.literal('rename'), profileId: Id, name: z.string() }),
  z.object({ operation: z.literal('set_default'), profileId: Id }),
])

export const profileTools = {
  get_career_overview: tool(z.unknown(), (parts) => {
    const { store, uid } = parts
    return {
      profiles: describeProfiles(parts, uid).map(({ id, name, isDefault, completenessScore }) => {
        const { record, preferences } = store.profiles.own(uid, id)
        const open = profileCompleteness(record).dimensions.filter(({ filled }) => !filled)
        const missing = open.map(({ label }) => label)
        return { id, name, isDefault, completenessScore, preferences, missing }
      }),
      positions: store.positions.of(uid).length,
    }
  }),
  read_profile: tool(OfProfile, (parts, { profileId }) => {
    const { id, name, record, preferences } = profileOf(parts, profileId)
    return { profileId: id, name, preferences, record }
  }),
  manage_profile: tool(Management, async ({ calls }, asked) => {
    const profiles = calls(profileCalls)
    const { operation } = asked
    if (operation === 'create') return profiles.create({ body: { name: asked.name } })
    const { profileId: id } = asked
    if (operation === 'copy') return profiles.create({ body: { name: asked.name, copyFromId: id } })
    if (operation === 'rename') await profiles.rename({ id, body: { name: asked.name } })
    else await profiles.makeDefault({ id })
    return { profileId: id }
  }),
  edit_profile: tool(
    OfProfile.extend({
      changes: JsonObject,
      confirmed: z.boolean().default(false),
      ...OwnWords,
    }),
    async (parts, { profileId, changes, confirmed, said }) => {
      const { id, record } = profileOf(parts, profileId)
      if (!record) throw new Refusal(422, '这份档案还是空的，请先在档案中心填写或上传简历')
      const body = editRecord(record, changes, confirmed)
      const unsaid = unsaidChanges(record, body, said)
      if (unsaid.length > 0) return askAbout(unsaid, said)
      await parts.calls(profileContentCalls).save({ id, body })
      return { profileId: id, changed: changes }
    },
  ),
  update_job_preferences: tool(
    OfProfile.extend(JobPreferencesPatch.shape),
    async (parts, { profileId, ...patch }) => {
      const { id, preferences } = profileOf(parts, profileId)
      const body = { ...(preferences ?? JobPreferences.parse({})), ...patch }
      return parts.calls(profilePreferenceCalls).save({ id, body })
    },
  ),
  remember_user_info: tool(
    agentCalls.rememberFacts.body,
    async ({ calls }, body) =>
      (await calls(agentCalls).rememberFacts({ body })) ?? { items: body.items },
  ),
}
