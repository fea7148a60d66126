import { accountRoutes } from './account-routes'
import { agentRoutes } from './agent-routes'
import { desktopRoutes } from './desktop-routes'
import { jobRoutes } from './job-routes'
import { loginRoutes } from './login-routes'
import { materialRoutes } from './material-routes'
import { modelRoutes } from './model-routes'
import { onboardingRoutes } from './onboarding-routes'
import type { Resource } from './parts'
import { positionRoutes } from './position-routes'
import { profileRoutes } from './profile-routes'
import { streamRoutes } from './stream-routes'
import { supportRoutes } from './support-routes'
import { taskRoutes } from './task-routes'
import { telemetryRoutes } from './telemetry-routes'
import { wechatRoutes } from './wechat-routes'

export const resources: Resource[] = [
  streamRoutes,
  loginRoutes,
  wechatRoutes,
  accountRoutes,
  onboardingRoutes,
  telemetryRoutes,
  supportRoutes,
  taskRoutes,
  profileRoutes,
  materialRoutes,
  positionRoutes,
  jobRoutes,
  desktopRoutes,
  agentRoutes,
  modelRoutes,
]
