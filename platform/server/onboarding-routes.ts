import type { Context } from 'hono'
import { defaultProfileName } from '@/web/model/job-preferences'
import { OnboardingAction, OnboardingProfileRequest } from '@/web/model/onboarding'
import { OnboardingState } from '@/web/model/onboarding-progress'
import { quickProfileToProfile } from '@/web/model/quick-profile-to-profile'
import { answer, readBody, Refusal } from './http/envelope'
import { ownedMaterial } from './materials'
import { advanceOnboarding } from './onboarding-rules'
import { signedIn, type OldResource, type ServerParts } from './parts'
import { addProfile } from './profiles/rules'
import type { Account } from './state'

function answerState(c: Context, { state, store }: ServerParts, { settings }: Account) {
  const progress = settings.onboarding ?? null
  const profile = progress?.profileId && store.profiles.find(progress.profileId)
  const resume = progress?.materialId && state.materials.get(progress.materialId)
  return answer(c, OnboardingState, {
    enabled: true,
    progress,
    profileName: profile ? profile.name : null,
    resume: resume
      ? {
          id: resume.id,
          name: resume.material.name,
          parseStatus: resume.material.parseStatus ?? null,
          parseError: resume.material.parseError ?? null,
        }
      : null,
  })
}

export const onboardingRoutes: OldResource = (api, parts) => {
  const { state, store, clock } = parts
  const advance = (account: Account, action: OnboardingAction) => {
    const now = new Date(clock.now()).toISOString()
    const onboarding = advanceOnboarding(account.settings.onboarding, action, now)
    account.settings = { ...account.settings, onboarding }
  }

  api.get('/user/onboarding', (c) => answerState(c, parts, signedIn(c, parts)))
  api.patch('/user/onboarding', async (c) => {
    const account = signedIn(c, parts)
    const action = await readBody(c, OnboardingAction)
    if (action.materialId) ownedMaterial(state, account.uid, action.materialId)
    if (action.profileId) store.profiles.own(account.uid, action.profileId)
    advance(account, action)
    return answerState(c, parts, account)
  })
  api.post('/user/onboarding/profile', async (c) => {
    const account = signedIn(c, parts)
    const request = await readBody(c, OnboardingProfileRequest)
    const { materialId, quickProfile, preferences } = request
    if (!materialId && !quickProfile) throw new Refusal(422, '请上传简历或填写快速档案')
    const resume = materialId ? ownedMaterial(state, account.uid, materialId) : null
    const entry = addProfile(store, account.uid, clock.now(), {
      name: request.name || defaultProfileName(preferences),
      record: quickProfile ? quickProfileToProfile(quickProfile) : null,
      preferences,
    })
    resume?.profileIds.push(entry.id)
    advance(account, { action: 'confirm_target_profile', profileId: entry.id })
    return answerState(c, parts, account)
  })
}
