import { calendarTools } from './calendar'
import { jobTools } from './jobs'
import { materialTools } from './materials'
import { profileTools } from './profiles'
import { progressTools } from './progress'
import type { CoachTool } from './tool'

/** The job assistant's tools that this server has; others answer as unknown calls. */
const tools: Record<string, CoachTool> = {
  ...profileTools,
  ...jobTools,
  ...progressTools,
  ...calendarTools,
  ...materialTools,
}

export const findCoachTool = (name: string): CoachTool | undefined =>
  Object.hasOwn(tools, name) ? tools[name] : undefined
