import type { OnboardingProgress } from '@/web/model/profiles/onboarding-progress'

type Reached = Pick<OnboardingProgress, 'profileCreatedAt' | 'demoViewedAt' | 'completedAt'> | null

export type OnboardingStep = 'welcome' | 'profile' | 'demo_intro' | 'route' | 'completed'

/** Where a user stands whose progress has been read; null for who never began. */
export function onboardingStep(progress: Reached): OnboardingStep {
  if (!progress) return 'welcome'
  if (!progress.profileCreatedAt) return 'profile'
  // Whoever has applied for something needs no demonstration first.
  if (progress.completedAt) return 'completed'
  return progress.demoViewedAt ? 'route' : 'demo_intro'
}

export const startTexts: Record<OnboardingStep, { headline: string; line: string }> = {
  welcome: {
    headline: '让岚舟陪你开始求职',
    line: '从一份简历开始，让 AI 帮你寻找岗位、填写网申。',
  },
  profile: {
    headline: '先认识你，再帮你找到机会',
    line: '上传简历或填写真实的快速档案，再告诉岚舟你的求职偏好。',
  },
  demo_intro: {
    headline: '看看岚舟如何替你网申',
    line: '用一次模拟投递，了解自动填写、人工接手与最终确认。',
  },
  route: {
    headline: '下一份机会，从这里开始',
    line: '可以自由浏览，也可以跟随里程碑。选择一种方式，创建你的第一个网申任务。',
  },
  completed: {
    headline: '你的求职旅程已经开始',
    line: '选择一种方式，创建下一个网申任务。',
  },
}
