import type { RouteComponent } from 'vue-router'
import { SseService } from '@/web/core/events/event-stream'
import { storedToken } from '@/web/core/session/login-token'
import { accountSettingsPages } from '@/web/features/account-settings/routes'
import { accountPages } from '@/web/features/account/routes'
import { desktopChatPages } from '@/web/features/desktop-chat/routes'
import { desktopDemoPages } from '@/web/features/desktop-demo/routes'
import { reportPages } from '@/web/features/interview-reports/routes'
import { jobEntryPages } from '@/web/features/job-entry/routes'
import { materialPages } from '@/web/features/materials/routes'
import { onboardingPages } from '@/web/features/onboarding/routes'
import { partnerStatsPages } from '@/web/features/partner-stats/routes'
import { profilePages } from '@/web/features/profile/routes'
import { publicSitePages } from '@/web/features/public-site/routes'
import { reportDetailPages } from '@/web/features/report-detail/routes'
import { sandboxDemoPages } from '@/web/features/sandbox-demo/routes'
import { sharedReviewPages } from '@/web/features/shared-review/routes'
import { signInPages } from '@/web/features/sign-in/routes'
import { taskListPages } from '@/web/features/task-list/routes'
import { wechatEntryPages } from '@/web/features/wechat-entry/routes'

export type PageName =
  | 'landing'
  | 'login'
  | 'sharedReview'
  | 'guideDirectory'
  | 'about'
  | 'featureLanding'
  | 'publicSection'
  | 'partnerStats'
  | 'dashboardFrame'
  | 'groupClaim'
  | 'wechatPhoneBinding'
  | 'wechatEntry'
  | 'wechatConfirm'
  | 'desktopChat'
  | 'desktopDemo'
  | 'interviewReport'
  | 'notFound'
  | 'forwardedJob'
  | 'onboarding'
  | 'home'
  | 'profileCentre'
  | 'resumes'
  | 'attachments'
  | 'jobHall'
  | 'jobEntry'
  | 'taskList'
  | 'taskDetail'
  | 'progress'
  | 'interviewReports'
  | 'accountSettings'
  | 'sandboxDemo'

export type Pages = Partial<Record<PageName, () => Promise<{ default: RouteComponent }>>>

/** Fetches what the login asks for beside the entry that shows it, not after it: frame and stream. */
function loadDashboardFrame() {
  if (storedToken()) {
    import('@/web/app/dashboard/SignedInLayout.vue').catch(() => {})
    SseService.connect().catch(() => {})
  }
  return import('@/web/app/dashboard/Entry.vue')
}

/** Every page, loaded when first entered. A path whose page is missing here is not routed. */
export const pages: Pages = {
  ...signInPages,
  ...accountPages,
  ...accountSettingsPages,
  ...desktopChatPages,
  ...desktopDemoPages,
  ...materialPages,
  ...onboardingPages,
  ...partnerStatsPages,
  ...profilePages,
  ...reportPages,
  ...reportDetailPages,
  ...sandboxDemoPages,
  ...sharedReviewPages,
  ...wechatEntryPages,
  dashboardFrame: loadDashboardFrame,
  home: () => import('@/web/app/dashboard/HomePage.vue'),
  jobHall: () => import('@/web/features/job-hall/JobHallPage.vue'),
  ...jobEntryPages,
  ...taskListPages,
  taskDetail: () => import('@/web/features/task-page/TaskPage.vue'),
  progress: () => import('@/web/features/progress/ProgressPage.vue'),
  ...publicSitePages,
}
