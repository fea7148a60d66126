const ORIGIN = 'https://workbench.invalid'

/** An in-app path read as an address, for its parts. */
export const readPath = (path: string): URL => new URL(path, ORIGIN)

export const hasControlCharacter = (text: string): boolean =>
  Array.from(text).some((character) => character < ' ')

/** The path itself when it surely leads below `/dashboard` of this site, else null. */
export function sanitizeDashboardPath(path: unknown): string | null {
  if (typeof path !== 'string' || path.length > 3_000) return null
  if (path.includes('\\') || hasControlCharacter(path)) return null
  if (!/^\/dashboard(?=[/?#]|$)/.test(path)) return null
  // Dot segments may still climb out.
  return /^\/dashboard(\/|$)/.test(readPath(path).pathname) ? path : null
}
