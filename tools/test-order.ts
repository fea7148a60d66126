import { BaseSequencer, type TestSpecification } from 'vitest/node'

/** What drives real browsers for half a minute and more; the longest first. */
const LONGEST = [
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
].map((name) => `/${name}.test.ts`)

const rank = ({ moduleId }: TestSpecification) => {
  const at = LONGEST.findIndex((name) => moduleId.endsWith(name))
  return at < 0 ? LONGEST.length : at
}

/** A fresh clone knows no durations, and a long file that begins last lets all other cores wait. */
export class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    // oxlint-disable-next-line unicorn/no-array-sort -- This is no array.
    const sorted = await super.sort(files)
    return sorted.toSorted((a, b) => rank(a) - rank(b))
  }
}
