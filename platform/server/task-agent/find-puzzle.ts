import { evaluate, pageCall } from '@/platform/chromium/protocol'
import type { TaskBrowser } from '@/platform/server/task-browsers/browser'
import { VisualCaptcha } from '@/web/model/applications/visual-captcha'
import script from './in-page/find-puzzle.js?in-page'

const Puzzle = VisualCaptcha.pick({ type: true, region: true })

/** The part of the page that the user needs to see to solve its puzzle, or to read its letters. */
export const findPuzzle = async ({ front }: TaskBrowser) =>
  Puzzle.nullable().parse(await evaluate(front.page, pageCall(script)))
