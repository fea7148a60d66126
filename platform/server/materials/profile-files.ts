import { Refusal } from '@/platform/server/http/envelope'
import { resource } from '@/platform/server/http/resource'
import { completeWishes } from '@/platform/server/profiles/wishes'
import { profileFileCalls } from '@/web/model/calls/profile-files'
import { applyProfileFormChanges, profileFormChanges } from '@/web/model/profile-form'
import { parsedProfile } from './parsed-profile'

/** A profile's use of its files: what it takes over from a résumé, and how it files the others. */
export const profileFileRoutes = resource(profileFileCalls, ({ store }) => {
  const { profiles, materials } = store

  function linked(uid: number, profileId: string, materialId: string | number) {
    const profile = profiles.own(uid, profileId)
    const material = materials.own(uid, materialId)
    if (!material.profileIds.includes(profile.id)) {
      throw new Refusal(409, '此文件未关联当前档案，请先管理关联')
    }
    return { profile, material }
  }

  return {
    importResume({ uid, id, body: { materialId, changes } }) {
      const { profile, material } = linked(uid, id, materialId)
      const incoming = parsedProfile(material)
      const offered = profileFormChanges(profile.record, incoming).map((change) => change.id)
      const chosen = changes ?? offered
      // The profile may have changed since the user looked: then the ids mean something else.
      if (!chosen.every((change) => offered.includes(change))) {
        throw new Refusal(409, '档案内容刚刚有变化，请重新选择要更新的内容')
      }
      const record = applyProfileFormChanges(profile.record, incoming, chosen)
      profiles.change(profile, {
        record,
        preferences: completeWishes(profile.preferences, record),
      })
    },
    categories: ({ uid, id }) => [...profiles.own(uid, id).attachmentCategories],
    addCategory({ uid, id, body: { name } }) {
      const profile = profiles.own(uid, id)
      const attachmentCategories = [...new Set([...profile.attachmentCategories, name])]
      profiles.change(profile, { attachmentCategories })
      return attachmentCategories
    },
    setCategory({ uid, id, materialId, body: { category } }) {
      const { profile, material } = linked(uid, id, materialId)
      const categories = { ...material.categories, [profile.id]: category }
      materials.change(material, { categories })
    },
  }
})
