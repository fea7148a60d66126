import type { ServerParts } from '@/platform/server/parts'
import type { Store } from '@/platform/server/store'
import type { JobPreferences } from '@/web/model/jobs/job-preferences'
import { hasProfileContent, profileCompleteness } from '@/web/model/profile-form'
import type { ProfileWithData } from '@/web/model/profiles/application-profile'
import { latestResume } from '@/web/model/profiles/material-rules'
import type { ProfileRecord } from '@/web/model/profiles/profile-record'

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
    return {
      ...profile,
      hasData: hasProfileContent(profile.record),
      completenessScore: profileCompleteness(profile.record).score,
      activeResumeId: profile.activeResumePinned
        ? profile.activeResumeId
        : (latestResume(linked)?.id ?? null),
      materialCount: linked.length,
      agentTaskCount: taskCount(profile.id),
    }
  })
}
