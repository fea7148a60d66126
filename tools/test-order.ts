import { BaseSequencer, type TestSpecification } from 'vitest/node'

/** What drives real browsers, the longest first. */
const DRIVERS = [
  'chromium/shell',
  'agent-browser/hostile-pages',
  'page/forms',
  'task-agent/approvals',
  'task-agent/card',
  'agent-browser/ordinary-sites',
  'task-agent/corrections',
  'task-agent/shared-answers',
  'task-reviews/task-reviews',
  'agent-worker/worker',
  'browser/browser-controller',
  'agent-browser/recruiting-site',
  'task-agent/task-agent',
  'task-browsers/task-browsers',
  'agent-browser/agent-browser',
  'coach/coach',
  'link-routes/link-routes',
  'shell/run',
  'recordings/recordings',
  'recordings/videos',
  'live-page/live-page',
  'task-agent/practice',
  'recorder/recorded-page',
  'agent-worker/page/page',
]
export const drivers = DRIVERS.map((name) => `**/${name}.test.ts`)

const rank = ({ moduleId }: TestSpecification) => {
  const at = DRIVERS.findIndex((name) => moduleId.endsWith(`/${name}.test.ts`))
  return at < 0 ? DRIVERS.length : at
}

/** A fresh clone knows no durations, and a long file that begins last lets all other cores wait. */
export class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    // oxlint-disable-next-line unicorn/no-array-sort -- This is no array.
    const sorted = await super.sort(files)
    return sorted.toSorted((a, b) => rank(a) - rank(b))
  }
}
