import type { Clock } from '@/platform/server/clock'
import type { ServerState } from '@/platform/server/state'
import { OnboardingProgress } from '@/web/model/onboarding-progress'

/** Two people who know the product: one in the middle of everything, one with a clean desk. */
export function addSampleAccounts(state: ServerState, clock: Clock) {
  const earlier = new Date(clock.now() - 30 * 86_400_000).toISOString()
  const onboarding = OnboardingProgress.parse({
    version: 1,
    startedAt: earlier,
    profileCreatedAt: earlier,
    demoViewedAt: earlier,
    chosenRoute: 'jobs',
    completedAt: earlier,
  })
  const quiet = state.addAccount({
    uid: 58021,
    phone: '13900139000',
    nickName: '周岚',
    settings: { onboarding },
    wechat: { openId: 'wx-zhou', notifications: true },
  })
  const busy = state.addAccount({
    uid: 60001,
    phone: '13800138000',
    nickName: '林一舟',
    inviterUid: quiet.uid,
    settings: { onboarding },
    wechat: { openId: 'wx-lin', notifications: true },
  })
  return { busy, quiet }
}
