import { Refusal } from '@/platform/server/http/envelope'
import { resource } from '@/platform/server/http/resource'
import { profileContentCalls } from '@/web/model/calls/profile-content'
import { profilePreferenceCalls } from '@/web/model/calls/profile-preferences'
import { profileCalls } from '@/web/model/calls/profiles'
import { addProfile, describeProfiles } from './rules'

const MOST_PROFILES = 10

export const profileRoutes = resource(profileCalls, (parts) => {
  const { store, clock } = parts
  const { profiles, materials, tasks, emailDrafts } = store
  const own = ({ uid, id }: { uid: number; id: string }) => profiles.own(uid, id)

  return {
    list({ uid }) {
      const taskCount = (id: number) =>
        tasks.of(uid).filter(({ profileId }) => profileId === id).length
      return describeProfiles(parts, uid, taskCount)
    },
    create({ uid, body: { name, copyFromId } }) {
      if (profiles.of(uid).length >= MOST_PROFILES) {
        throw new Refusal(409, `最多 ${MOST_PROFILES} 个档案`)
      }
      const { record, preferences } = copyFromId ? profiles.own(uid, copyFromId) : {}
      const isFirst = profiles.of(uid).length === 0
      const profile = addProfile(store, uid, clock.now(), { name, record, preferences })
      // What was uploaded before there was any profile was meant for this one.
      const waiting = materials.of(uid).filter(({ profileIds }) => profileIds.length === 0)
      for (const material of isFirst ? waiting.toReversed() : []) {
        parts.materials.link(material, [profile.id])
      }
      return profiles.own(uid, profile.id)
    },
    rename: ({ body, ...call }) => void profiles.change(own(call), body),
    remove(call) {
      const profile = own(call)
      const [heir] = profiles.of(call.uid).filter(({ id }) => id !== profile.id)
      if (!heir) throw new Refusal(409, '至少保留一个档案')
      const applications = tasks.of(call.uid).filter(({ profileId }) => profileId === profile.id)
      for (const task of applications) {
        parts.tasks.remove(parts.life.close(task, '你删除了所用的档案，任务随之关闭'))
      }
      parts.materials.removeWith(profile)
      emailDrafts.under(profile.id).forEach(emailDrafts.drop)
      profiles.drop(profile)
      if (profile.isDefault) profiles.change(heir, { isDefault: true })
    },
    makeDefault(call) {
      const chosen = own(call)
      for (const profile of profiles.of(call.uid)) {
        profiles.change(profile, { isDefault: profile.id === chosen.id })
      }
    },
    chooseResume({ body: { materialId }, ...call }) {
      const profile = own(call)
      const resume = materialId && materials.own(call.uid, materialId)
      if (resume && !(resume.type === 'resume' && resume.profileIds.includes(profile.id))) {
        throw new Refusal(409, '此简历未关联当前档案，请先管理关联')
      }
      const followsUploads = materialId === null
      profiles.change(profile, {
        activeResumeId: materialId,
        activeResumePinned: !followsUploads,
        followsUploads,
      })
    },
  }
})

export const profileContentRoutes = resource(profileContentCalls, ({ store: { profiles } }) => {
  const own = ({ uid, id }: { uid: number; id: string }) => profiles.own(uid, id)

  return {
    content: (call) => own(call).record,
    save: ({ body, ...call }) => void profiles.change(own(call), { record: body }),
  }
})

export const profilePreferenceRoutes = resource(
  profilePreferenceCalls,
  ({ store: { profiles } }) => ({
    read: ({ uid, id }) => profiles.own(uid, id).preferences,
    save({ uid, id, body }) {
      profiles.change(profiles.own(uid, id), { preferences: body })
      return body
    },
  }),
)
