import { BriefcaseBusiness, Link } from '@lucide/vue'
import type { OnboardingProgress, OnboardingRoute } from '@/web/model/profiles/onboarding-progress'

/** The three steps of a new user, as the sidebar lists them. */
export function listMilestones(progress: OnboardingProgress, isLocked: boolean) {
  const hasProfile = Boolean(progress.profileCreatedAt)
  return [
    {
      id: 'profile',
      title: '建立求职档案',
      isDone: hasProfile,
      isClosed: false,
      route: hasProfile ? 'profile' : 'onboarding',
    },
    {
      id: 'demo',
      title: '查看 AI 演示',
      isDone: Boolean(progress.demoViewedAt),
      isClosed: !hasProfile,
      route: 'demo',
    },
    {
      id: 'application',
      title: '创建首个网申任务',
      isDone: Boolean(progress.completedAt),
      isClosed: isLocked,
      route: 'onboarding',
    },
  ]
}

export const firstApplications: {
  id: OnboardingRoute
  title: string
  route: string
  icon: typeof Link
}[] = [
  { id: 'jobs', title: '岗位大厅', route: 'jobs', icon: BriefcaseBusiness },
  { id: 'links', title: 'AI 自动网申', route: 'apply', icon: Link },
]

/** Where the steps lead; without these pages there is nothing to guide to. */
export const milestoneRoutes = ['onboarding', 'profile', 'demo', 'jobs', 'apply']
