import { loginRoutes } from './login-routes'
import type { Resource } from './parts'
import { streamRoutes } from './stream-routes'
import { taskRoutes } from './task-routes'
import { wechatRoutes } from './wechat-routes'

export const resources: Resource[] = [streamRoutes, loginRoutes, wechatRoutes, taskRoutes]
