import { z } from 'zod'
import {
  ApplicationProfile,
  ProfileCreateRequest,
  ProfileRenameRequest,
  ProfileWithData,
} from '@/web/model/application-profile'
import { PositiveInt } from '@/web/model/field-types'
import { JobPreferences } from '@/web/model/job-preferences'
import { ProfileRecord } from '@/web/model/profile-record'
import { answer, done, readBody, Refusal } from './envelope'
import { signedIn, type Resource } from './parts'
import { addProfile, ownedMaterial, ownedProfile, profilesOf } from './profiles'

const ActiveResume = z.object({ materialId: PositiveInt.nullable() })

const listCalls: Resource = (api, parts) => {
  const { state, clock, tasks } = parts
  api.get('/profiles', (c) => {
    const { uid } = signedIn(c, parts)
    const taskCount = (id: number) =>
      tasks.of(uid).filter(({ task }) => task.profileId === id).length
    return answer(c, z.array(ProfileWithData), profilesOf(state, uid, taskCount))
  })
  api.post('/profiles', async (c) => {
    const { uid } = signedIn(c, parts)
    const { name, copyFromId } = await readBody(c, ProfileCreateRequest)
    const source = copyFromId ? ownedProfile(state, uid, copyFromId) : undefined
    const { profile } = addProfile(state, clock, uid, {
      name,
      record: structuredClone(source?.record),
      preferences: structuredClone(source?.preferences),
    })
    return answer(c, ApplicationProfile, profile)
  })
  api.post('/profiles/:id/default', (c) => {
    const chosen = ownedProfile(state, signedIn(c, parts).uid, c.req.param('id'))
    for (const { uid, profile } of state.profiles.values()) {
      if (uid === chosen.uid) profile.isDefault = profile === chosen.profile
    }
    return done(c)
  })
}

const profileCalls: Resource = (api, parts) => {
  const { state } = parts
  api.put('/profiles/:id', async (c) => {
    const { profile } = ownedProfile(state, signedIn(c, parts).uid, c.req.param('id'))
    profile.name = (await readBody(c, ProfileRenameRequest)).name ?? profile.name
    return answer(c, ApplicationProfile, profile)
  })
  api.delete('/profiles/:id', (c) => {
    const { id, uid, profile } = ownedProfile(state, signedIn(c, parts).uid, c.req.param('id'))
    const others = profilesOf(state, uid).filter((other) => other.id !== id)
    if (others.length === 0) throw new Refusal(409, '至少保留一个档案')
    state.profiles.delete(id)
    const heir = state.profiles.get(others[0]?.id ?? 0)
    if (profile.isDefault && heir) heir.profile.isDefault = true
    return done(c)
  })
  api.get('/profiles/:id/structured', (c) => {
    const { record } = ownedProfile(state, signedIn(c, parts).uid, c.req.param('id'))
    return answer(c, ProfileRecord.nullable(), record)
  })
  api.post('/profiles/:id/structured', async (c) => {
    const entry = ownedProfile(state, signedIn(c, parts).uid, c.req.param('id'))
    entry.record = await readBody(c, ProfileRecord)
    return done(c)
  })
  api.post('/profiles/:id/active-resume', async (c) => {
    const { uid, profile } = ownedProfile(state, signedIn(c, parts).uid, c.req.param('id'))
    const { materialId } = await readBody(c, ActiveResume)
    if (materialId) ownedMaterial(state, uid, materialId)
    profile.activeResumeId = materialId
    profile.activeResumePinned = materialId !== null
    return done(c)
  })
  api.get('/job-hall/profiles/:id/preferences', (c) => {
    const { preferences } = ownedProfile(state, signedIn(c, parts).uid, c.req.param('id'))
    return answer(c, JobPreferences.nullable(), preferences)
  })
  api.put('/job-hall/profiles/:id/preferences', async (c) => {
    const entry = ownedProfile(state, signedIn(c, parts).uid, c.req.param('id'))
    entry.preferences = await readBody(c, JobPreferences)
    return answer(c, JobPreferences, entry.preferences)
  })
}

export const profileRoutes: Resource = (api, parts) => {
  listCalls(api, parts)
  profileCalls(api, parts)
}
