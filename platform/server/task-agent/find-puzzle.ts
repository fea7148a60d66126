import { evaluate, pageCall } from '@/platform/chromium/protocol'
import type { TaskBrowser } from '@/platform/server/task-browsers/browser'
import { VisualCaptchaRegion } from '@/web/model/applications/visual-captcha'
import script from './in-page/find-puzzle.js?in-page'

/** The part of the page that the user needs to see to solve its puzzle. */
export const findPuzzle = async ({ front }: TaskBrowser): Promise<VisualCaptchaRegion | null> =>
  VisualCaptchaRegion.nullable().parse(await evaluate(front.page, pageCall(script)))
