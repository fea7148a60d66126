import type { RouteComponent } from 'vue-router'
import { accountPages } from '@/web/features/account/routes'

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

/** Every page, loaded when first entered. A path whose page is missing here is not routed. */
export const pages: Pages = {
  ...accountPages,
  dashboardFrame: () => import('@/web/app/dashboard/Entry.vue'),
  home: () => import('@/web/app/dashboard/HomePage.vue'),
  desktopChat: () => import('@/web/features/conversations/DesktopChatPage.vue'),
  notFound: () => import('@/web/features/public-site/NotFoundPage.vue'),
}
