import type { Clock } from '@/platform/server/clock'
import { OnboardingProgress } from '@/web/model/profiles/onboarding-progress'
import type { Accounts } from './accounts'

/**
 * People who know the product: one in the middle of everything, who also has an older account, one with
 * a clean desk, and one who came by WeChat before it asked for a phone.
 */
export function addSampleAccounts(accounts: Accounts, clock: Clock) {
  const earlier = new Date(clock.now() - 30 * 86_400_000).toISOString()
  const onboarding = OnboardingProgress.parse({
    version: 1,
    startedAt: earlier,
    profileCreatedAt: earlier,
    demoViewedAt: earlier,
    chosenRoute: 'jobs',
    completedAt: earlier,
  })
  const quiet = accounts.add({
    id: 58021,
    phone: '13900139000',
    nickName: '周岚',
    settings: { onboarding },
    wechat: { openId: 'wx-zhou', notifications: true },
  })
  const busy = accounts.add({
    id: 60001,
    phone: '13800138000',
    nickName: '林一舟',
    inviterUid: quiet.uid,
    settings: { onboarding },
    wechat: { openId: 'wx-lin', notifications: true },
  })
  const older = accounts.add({
    id: 41207,
    nickName: '一舟',
    ownerUid: busy.uid,
    settings: { onboarding },
  })
  accounts.add({
    id: 52306,
    nickName: '乔屿',
    settings: { onboarding },
    wechat: { openId: 'wx-qiao', notifications: true },
  })
  return { busy, quiet, older }
}
