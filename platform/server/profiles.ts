import { ApplicationProfile, type ProfileWithData } from '@/web/model/application-profile'
import type { JobPreferences } from '@/web/model/job-preferences'
import type { ProfileRecord } from '@/web/model/profile-record'
import type { Clock } from './clock'
import { ownedRecord } from './envelope'
import type { MaterialEntry, ProfileEntry, ServerState } from './state'

export const ownedProfile = (state: ServerState, uid: number, id: string | number): ProfileEntry =>
  ownedRecord(state.profiles, uid, id, '档案不存在或已删除')

export const ownedMaterial = (
  state: ServerState,
  uid: number,
  id: string | number,
): MaterialEntry => ownedRecord(state.materials, uid, id, '材料不存在或已删除')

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
  record?: ProfileRecord | null
  preferences?: JobPreferences | null
}

export function addProfile(
  state: ServerState,
  clock: Clock,
  uid: number,
  { name, record = null, preferences = null }: NewProfile,
): ProfileEntry {
  const id = state.nextId()
  const isDefault = ![...state.profiles.values()].some((entry) => entry.uid === uid)
  const at = clock.now()
  const profile = ApplicationProfile.parse({
    id,
    uid,
    name,
    isDefault,
    activeResumeId: null,
    createdAt: at,
    updatedAt: at,
  })
  const entry = { id, uid, profile, record, preferences }
  state.profiles.set(id, entry)
  return entry
}

/** The user's profiles as lists show them, with what follows from their content. */
export function profilesOf(state: ServerState, uid: number, taskCount = (_id: number) => 0) {
  const materials = [...state.materials.values()]
  return [...state.profiles.values()]
    .filter((entry) => entry.uid === uid)
    .map(({ id, profile, record }): ProfileWithData => {
      const linked = materials.filter(({ profileIds }) => profileIds.includes(id))
      const newest = linked.findLast(({ material }) => material.type === 'resume')?.id ?? null
      return {
        ...profile,
        id,
        hasData: record !== null,
        completenessScore: completenessOf(record),
        activeResumeId: profile.activeResumePinned ? profile.activeResumeId : newest,
        materialCount: linked.length,
        agentTaskCount: taskCount(id),
      }
    })
}
