/** What browsers say when a page's code is no longer there, as after a new build. */
const LOAD_FAILURES = [
  'Failed to fetch dynamically imported module',
  'error loading dynamically imported module',
  'Importing a module script failed',
  'Unable to preload CSS',
  'does not provide an export named',
].map((text) => text.toLowerCase())

export function isChunkLoadError(error: unknown): boolean {
  const message = error instanceof Error ? error.message : error
  if (typeof message !== 'string') return false
  return LOAD_FAILURES.some((text) => message.toLowerCase().includes(text))
}
