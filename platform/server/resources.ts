import { legacyAccountRoutes, loginRoutes, sessionRoutes, userRoutes } from './accounts/routes'
import { coachBrowserRoutes, coachRoutes } from './coach/routes'
import { agentRoutes, siteNoteRoutes } from './desktop/agent-routes'
import { desktopApplicationRoutes } from './desktop/routes'
import { emailApplicationRoutes } from './email-applications/routes'
import type { Resource } from './http/resource'
import { questionRoutes, reportRoutes } from './interview-reports/routes'
import { jobHallFilterRoutes, jobRoutes } from './jobs/routes'
import { linkRoutes } from './link-routes/routes'
import { profileFileRoutes } from './materials/profile-files'
import { fileRoutes, materialRoutes, uploadRoutes } from './materials/routes'
import { modelRoutes } from './model/routes'
import { onboardingResumeRoutes, onboardingRoutes } from './onboarding/routes'
import { partnerRoutes } from './partners/routes'
import { positionTimelineRoutes, preparationRoutes } from './positions/note-routes'
import { positionEventRoutes, positionRoutes } from './positions/routes'
import { profileContentRoutes, profilePreferenceRoutes, profileRoutes } from './profiles/routes'
import { taskReplayRoutes } from './recordings/routes'
import { resumeDraftRoutes } from './resume-drafts/routes'
import { siteLoginRoutes } from './site-logins/routes'
import { feedbackRoutes, noticeRoutes } from './support/routes'
import { taskBrowserRoutes } from './task-browsers/routes'
import { taskReviewRoutes, taskShareRoutes } from './task-reviews/routes'
import { taskAttentionRoutes, taskConversationRoutes, taskRoutes } from './tasks/routes'
import { browserRegionRoutes, choiceRoutes, telemetryRoutes } from './telemetry/routes'
import { wechatBindingRoutes, wechatLoginRoutes } from './wechat/routes'

/** Every resource of the server; their order means nothing. */
export const resources: Resource[] = [
  loginRoutes,
  sessionRoutes,
  userRoutes,
  legacyAccountRoutes,
  wechatLoginRoutes,
  wechatBindingRoutes,
  onboardingRoutes,
  onboardingResumeRoutes,
  profileRoutes,
  profileContentRoutes,
  resumeDraftRoutes,
  profilePreferenceRoutes,
  materialRoutes,
  uploadRoutes,
  fileRoutes,
  profileFileRoutes,
  positionRoutes,
  positionEventRoutes,
  positionTimelineRoutes,
  preparationRoutes,
  jobRoutes,
  jobHallFilterRoutes,
  taskRoutes,
  taskAttentionRoutes,
  taskConversationRoutes,
  taskBrowserRoutes,
  siteLoginRoutes,
  taskReplayRoutes,
  taskReviewRoutes,
  taskShareRoutes,
  linkRoutes,
  emailApplicationRoutes,
  desktopApplicationRoutes,
  coachRoutes,
  coachBrowserRoutes,
  agentRoutes,
  siteNoteRoutes,
  modelRoutes,
  reportRoutes,
  questionRoutes,
  feedbackRoutes,
  noticeRoutes,
  telemetryRoutes,
  choiceRoutes,
  browserRegionRoutes,
  partnerRoutes,
]
