import type { Account } from '@/platform/server/accounts/kinds'
import { Refusal } from '@/platform/server/http/envelope'
import { resource } from '@/platform/server/http/resource'
import { parsedProfile } from '@/platform/server/materials/parsed-profile'
import { addProfile } from '@/platform/server/profiles/rules'
import { onboardingCalls } from '@/web/model/calls/onboarding'
import { onboardingResumeCalls } from '@/web/model/calls/onboarding-resume'
import { defaultProfileName } from '@/web/model/jobs/job-preferences'
import { applyProfileFormChanges, profileFormChanges } from '@/web/model/profile-form'
import type { OnboardingAction } from '@/web/model/profiles/onboarding'
import { quickProfileToProfile } from '@/web/model/profiles/quick-profile-to-profile'
import { likelyWishes } from './likely-wishes'
import { advanceOnboarding, withFirstApplication } from './rules'

export const onboardingRoutes = resource(onboardingCalls, ({ store, clock }) => {
  const { accounts, profiles, materials, tasks } = store

  function stateOf({ uid, settings }: Account) {
    const known = settings.onboarding ?? null
    const progress = known && withFirstApplication(known, tasks.of(uid)[0]?.createdAt)
    const profile = progress?.profileId && profiles.find(progress.profileId)
    const resume = progress?.materialId && materials.find(progress.materialId)
    return {
      enabled: true,
      progress,
      profileName: profile ? profile.name : null,
      resume: resume
        ? {
            id: resume.id,
            name: resume.name,
            parseStatus: resume.parseStatus ?? null,
            parseError: resume.parseError ?? null,
          }
        : null,
    }
  }

  function advance(uid: number, action: OnboardingAction) {
    const account = accounts.own(uid, uid)
    const { settings } = account
    const now = new Date(clock.now()).toISOString()
    const onboarding = advanceOnboarding(settings.onboarding, action, now)
    return stateOf(accounts.change(account, { settings: { ...settings, onboarding } }))
  }

  return {
    state: ({ uid }) => stateOf(accounts.own(uid, uid)),
    act({ uid, body: action }) {
      if (action.materialId) materials.own(uid, action.materialId)
      if (action.profileId) profiles.own(uid, action.profileId)
      return advance(uid, action)
    },
    createProfile({ uid, body: { materialId, quickProfile, preferences, name, changes } }) {
      if (!materialId && !quickProfile) throw new Refusal(422, '请上传简历或填写快速档案')
      const resume = materialId ? materials.own(uid, materialId) : null
      // One that is still being read fills the profile once that is done.
      const read = resume?.parseStatus === 'PARSED' ? parsedProfile(resume) : null
      const known = read && changes ? applyProfileFormChanges(null, read, changes) : read
      const { id: profileId } = addProfile(store, uid, clock.now(), {
        name: name || defaultProfileName(preferences),
        record: quickProfile ? quickProfileToProfile(quickProfile) : known,
        preferences,
      })
      if (resume) materials.change(resume, { profileIds: [...resume.profileIds, profileId] })
      return advance(uid, { action: 'confirm_target_profile', profileId })
    },
  }
})

export const onboardingResumeRoutes = resource(onboardingResumeCalls, ({ store, clock }) => ({
  findings({ uid }) {
    const id = store.accounts.own(uid, uid).settings.onboarding?.materialId
    const resume = id && store.materials.find(id)
    if (!resume || resume.parseStatus !== 'PARSED') return null
    const record = parsedProfile(resume)
    return { changes: profileFormChanges(null, record), wishes: likelyWishes(record, clock.now()) }
  },
}))
