import { z } from 'zod'
import { Refusal } from '@/platform/server/http/envelope'
import { editRecord } from '@/platform/server/profiles/edit-record'
import { describeProfiles } from '@/platform/server/profiles/rules'
import { agentCalls, Conversation } from '@/web/model/calls/agents'
import { profileContentCalls } from '@/web/model/calls/profile-content'
import { profilePreferenceCalls } from '@/web/model/calls/profile-preferences'
import { profileCalls } from '@/web/model/calls/profiles'
import { JsonObject } from '@/web/model/field-types'
import { JobPreferences, JobPreferencesPatch } from '@/web/model/jobs/job-preferences'
import { companyTagLabels, labelOf, recruitTypeLabels } from '@/web/model/jobs/job-vocabulary'
import { profileCompleteness, sameValue } from '@/web/model/profile-form'
import { askAbout, unsaidChanges, unsaidFacts } from '@/web/model/profiles/profile-facts'
import { changing, tool, type ToolParts } from './tool'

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

type Management = z.infer<typeof Management>

const preferenceLabels: Readonly<Record<keyof JobPreferences, string>> = {
  positions: '意向职位',
  cities: '期望城市',
  recruitTypes: '招聘类型',
  salaryMinK: '期望月薪下限',
  salaryMaxK: '期望月薪上限',
  companyTags: '企业类型',
  note: '其他要求',
}

/** In the words of the page; a salary is said as 15k, 15000 or 1.5 万. */
function preferenceText(given: JobPreferencesPatch[keyof JobPreferencesPatch]): string {
  if (typeof given === 'number') return `${given}k`
  const labels = { ...recruitTypeLabels, ...companyTagLabels }
  return [given ?? '']
    .flat()
    .map((one) => labelOf(labels, one))
    .join('、')
}

type Preference = JobPreferences[keyof JobPreferences]

/** Whoever adds to a list names what is new. */
function saidAs(given: Preference | undefined, known: Preference) {
  if (typeof given === 'number')
    return [[`${given}k`, `${given}000`, `${given / 10}万`, String(given)]]
  const [now, old] = [given, known].map((one): string[] => (Array.isArray(one) ? one : []))
  const isLonger = old!.length > 0 && old!.every((one) => now!.includes(one))
  return isLonger
    ? now!.filter((one) => !old!.includes(one)).map((one) => [preferenceText([one])])
    : undefined
}

/** What a résumé says its user has written of themselves. */
async function resumeTexts({ store, uid, materials }: ToolParts): Promise<string[]> {
  const resumes = store.materials.of(uid).filter(({ type }) => type === 'resume')
  return Promise.all(resumes.map((resume) => materials.textOf(resume)))
}

function describeManagement(parts: ToolParts, asked: Management) {
  const names = ['档案']
  if (asked.operation === 'create') {
    const question = '要新建这份档案吗？'
    return { question, label: '新建档案', of: asked.name, names, differences: [] }
  }
  const { name: of } = profileOf(parts, asked.profileId)
  if (asked.operation === 'set_default') {
    return { question: '要把这份档案设为默认吗？', label: '设为默认', of, names, differences: [] }
  }
  const isCopy = asked.operation === 'copy'
  const differences = [
    { label: isCopy ? '副本' : '名称', before: isCopy ? '' : of, after: asked.name },
  ]
  return isCopy
    ? { question: '要复制这份档案吗？', label: '复制档案', of, names, differences }
    : { question: '要重命名这份档案吗？', label: '重命名', of, names, differences }
}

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
  manage_profile: changing(Management, describeManagement, async ({ calls }, asked) => {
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
      ...Conversation.shape,
    }),
    async (parts, { profileId, changes, confirmed, said, talk }) => {
      const { id, record } = profileOf(parts, profileId)
      if (!record) throw new Refusal(422, '这份档案还是空的，请先在档案中心填写或上传简历')
      const body = editRecord(record, changes, confirmed)
      if (said && unsaidChanges(record, body, said, { talk }).length > 0) {
        const written = await resumeTexts(parts)
        const unsaid = unsaidChanges(record, body, said, { talk, written })
        if (unsaid.length > 0) return askAbout(unsaid, said)
      }
      await parts.calls(profileContentCalls).save({ id, body })
      return { profileId: id, changed: changes }
    },
  ),
  update_job_preferences: changing(
    OfProfile.extend(JobPreferencesPatch.shape),
    (parts, { profileId, ...patch }) => {
      const { name, preferences } = profileOf(parts, profileId)
      const known = preferences ?? JobPreferences.parse({})
      const fields = JobPreferencesPatch.keyof().options.filter(
        (field) => patch[field] !== undefined && !sameValue(patch[field], known[field]),
      )
      const differences = fields.map((field) => {
        const [before, after] = [known[field], patch[field]].map(preferenceText)
        const spoken = saidAs(patch[field], known[field])
        return {
          label: preferenceLabels[field],
          before: before!,
          after: after!,
          ...(spoken && { spoken }),
        }
      })
      if (differences.length === 0) return null
      const names = ['求职意向', '薪资工资', ...differences.map(({ label }) => label)]
      return { question: '要修改求职意向吗？', label: '修改意向', of: name, names, differences }
    },
    async (parts, { profileId, ...patch }) => {
      const { id, preferences } = profileOf(parts, profileId)
      const body = { ...(preferences ?? JobPreferences.parse({})), ...patch }
      return parts.calls(profilePreferenceCalls).save({ id, body })
    },
  ),
  remember_user_info: tool(
    agentCalls.rememberFacts.body.extend(Conversation.shape),
    ({ store, uid }, { items, said, talk }) => {
      const unsaid = said ? unsaidFacts(items, said, { talk }) : []
      if (unsaid.length > 0) return askAbout(unsaid, said ?? [])
      for (const fact of items) store.userFacts.put({ uid, fact })
      return { items }
    },
  ),
}
