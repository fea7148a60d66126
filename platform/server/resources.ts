import { accountRoutes } from './account-routes'
import { agentRoutes } from './agent-routes'
import { desktopRoutes } from './desktop-routes'
import type { Resource } from './http/resource'
import { jobRoutes } from './job-routes'
import { loginRoutes } from './login-routes'
import { materialRoutes } from './material-routes'
import { modelRoutes } from './model-routes'
import { onboardingRoutes } from './onboarding-routes'
import type { OldResource } from './parts'
import { positionEventRoutes, positionRoutes } from './positions/routes'
import { profileRoutes } from './profiles/routes'
import { streamRoutes } from './stream-routes'
import { feedbackRoutes, noticeRoutes } from './support/routes'
import { taskRoutes } from './task-routes'
import { telemetryRoutes } from './telemetry-routes'
import { wechatRoutes } from './wechat-routes'

/** Every resource of the server; their order means nothing. */
export const resources: Resource[] = [
  profileRoutes,
  positionRoutes,
  positionEventRoutes,
  feedbackRoutes,
  noticeRoutes,
]

/** Not yet declared in `web/model/calls`. */
export const oldResources: OldResource[] = [
  streamRoutes,
  loginRoutes,
  wechatRoutes,
  accountRoutes,
  onboardingRoutes,
  telemetryRoutes,
  taskRoutes,
  materialRoutes,
  jobRoutes,
  desktopRoutes,
  agentRoutes,
  modelRoutes,
]
