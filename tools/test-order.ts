import { BaseSequencer, type TestSpecification } from 'vitest/node'

const needsBrowser = ({ moduleId }: TestSpecification) => moduleId.endsWith('.browser.test.ts')

/** A long file that begins last lets all other cores wait. */
export class BrowsersFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    // oxlint-disable-next-line unicorn/no-array-sort -- This is no array.
    const sorted = await super.sort(files)
    return sorted.toSorted((a, b) => Number(needsBrowser(b)) - Number(needsBrowser(a)))
  }
}
