import type { Page } from '@/platform/shell'

/** Shared with other short looks at a page. */
const WORLD = 1202
/** A site that answers with a fault may show its form all the same. */
const SHOWS_FAULT = `performance.getEntriesByType('navigation')[0]?.responseStatus >= 500 &&
  !document.querySelector('input:not([type=hidden]), textarea, select, iframe')`

/** Whether the site's server is out of order, and its page nothing but a notice of that. */
export const showsServerFault = async (page: Page): Promise<boolean> =>
  (await page.runIsolated(WORLD, [SHOWS_FAULT]).catch(() => false)) === true
