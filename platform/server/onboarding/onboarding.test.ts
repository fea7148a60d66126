import { expect, it } from 'vitest'
import { MORNING, testServer } from '@/platform/server/test-client'
import { onboardingCalls } from '@/web/model/calls/onboarding'
import { onboardingResumeCalls } from '@/web/model/calls/onboarding-resume'
import { quickProfileToProfile } from '@/web/model/profiles/quick-profile-to-profile'
import { likelyWishes } from './likely-wishes'

it('shows what the résumé says before there is a profile, and takes over what was chosen', async () => {
  const server = testServer()
  const token = await server.signIn()
  const resume = server.store.materials
    .all()
    .find(({ type, parseStatus }) => type === 'resume' && parseStatus === 'PARSED')!
  const onboarding = server.apiOf(onboardingCalls, token)
  await onboarding.act({ body: { action: 'resume_uploaded', materialId: resume.id } })

  const found = await server.apiOf(onboardingResumeCalls, token).findings()
  expect(found!.wishes.positions.length).toBeGreaterThan(0)
  const changes = found!.changes.flatMap(({ id }) => (id.startsWith('basic_info') ? [id] : []))
  expect(changes.length).toBeLessThan(found!.changes.length)

  const { progress } = await onboarding.createProfile({
    body: {
      materialId: resume.id,
      changes,
      preferences: { positions: ['会计'], recruitTypes: ['campus'] },
    },
  })
  const { record } = server.store.profiles.find(progress!.profileId!)!
  expect(record!.basic_info.name).not.toBe('')
  expect(record!.education_background).toEqual([])
})

it.each([
  ['会计学', '大四', { positions: ['财务审计'], recruitTypes: ['campus'] }],
  ['软件工程', '大三', { recruitTypes: ['intern'] }],
  ['法学', '本科，工作三年', { positions: ['法务'], recruitTypes: ['social'] }],
  ['未知专业', '', { positions: [], recruitTypes: [] }],
])('guesses what somebody of %s (%s) looks for', (major, experience, wishes) => {
  const facts = { name: '李雷', phone: '13800138000', school: '某大学', major, experience }
  expect(likelyWishes(quickProfileToProfile(facts), MORNING)).toMatchObject(wishes)
})
