import type { ServerParts } from '@/platform/server/parts'
import type { Store } from '@/platform/server/store'
import type { ProfileWithData } from '@/web/model/application-profile'
import type { JobPreferences } from '@/web/model/job-preferences'
import type { ProfileRecord } from '@/web/model/profile-record'

/** Share of the usual sections that say something. */
export function completenessOf(record: ProfileRecord | null): number {
  if (!record) return 0
  const { basic_info: person } = record
  const filled = [
    person.name,
    person.phone_number,
    person.email,
    record.education_background.length,
    record.work_experience.length + record.project_experience.length,
    record.skills,
    record.self_evaluation,
    record.honors.length,
  ].filter(Boolean).length
  return Math.round((filled / 8) * 100)
}

interface NewProfile {
  name: string
  record?: ProfileRecord | null | undefined
  preferences?: JobPreferences | null | undefined
}

/** An account's first profile is its default one. */
export function addProfile({ profiles }: Store, uid: number, now: number, known: NewProfile) {
  const isDefault = profiles.of(uid).length === 0
  const times = { createdAt: now, updatedAt: now }
  return profiles.put({ uid, activeResumeId: null, isDefault, ...times, ...known })
}

/** The account's profiles as lists show them, with what follows from their content. */
export function describeProfiles(
  { store }: Pick<ServerParts, 'store'>,
  uid: number,
  taskCount = (_id: number) => 0,
) {
  const materials = store.materials.of(uid)
  return store.profiles.of(uid).map((profile): ProfileWithData => {
    const linked = materials.filter(({ profileIds }) => profileIds.includes(profile.id))
    const newest = linked.findLast(({ type }) => type === 'resume')?.id ?? null
    return {
      ...profile,
      hasData: profile.record !== null,
      completenessScore: completenessOf(profile.record),
      activeResumeId: profile.activeResumePinned ? profile.activeResumeId : newest,
      materialCount: linked.length,
      agentTaskCount: taskCount(profile.id),
    }
  })
}
