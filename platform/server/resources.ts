import type { Resource } from './parts'
import { streamRoutes } from './stream-routes'

export const resources: Resource[] = [streamRoutes]
