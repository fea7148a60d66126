import { BaseSequencer, type TestSpecification } from 'vitest/node'

/** What drives real browsers, the longest first. */
const DRIVERS = [
  'agent-browser/hostile-pages',
  'task-agent/approvals',
  'chromium/shell',
  'page/forms',
  'agent-worker/worker',
  'task-reviews/task-reviews',
  'task-agent/task-agent',
  'task-browsers/task-browsers',
  'agent-browser/ordinary-sites',
  'browser/browser-controller',
  'agent-browser/recruiting-site',
  'shell/run',
  'coach/coach',
  'recordings/recordings',
  'agent-browser/agent-browser',
  'link-routes/link-routes',
  'live-page/live-page',
  'task-agent/practice',
  'recordings/videos',
  'agent-worker/page/page',
  'recorder/recorded-page',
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
