import { publicPagePaths } from '@/web/core/site/public-routes'
import { hasControlCharacter } from './dashboard-path'

/** Pages of the public site that the server delivers itself. */
const SERVED_PAGES = [
  /^\/(jobs|companies|weekly|blog)$/,
  /^\/jobs\/[\w-]{1,100}$/,
  /^\/jobs\/(campus|intern)(\/[^/]{1,180}){1,2}$/,
  /^\/jobs\/directions\/(campus|intern)(\/[a-z0-9-]{1,80})?$/,
  /^\/companies\/[^/]{1,240}$/,
  /^\/qiuzhao\/\d{4}(\/(yangqi|bank|securities|internet))?$/,
  /^\/weekly\/\d{4}w\d{2}(\/[a-z_]{1,50})?$/,
  /^\/blog\/[a-z0-9-]{1,100}$/,
]

/** The bare path when it is a page of the public site, else null. */
export function isPublicPath(
  path: unknown,
  allowed: ReadonlySet<string> = publicPagePaths,
): string | null {
  if (typeof path !== 'string' || path.length > 512 || !/^\/(?!\/)/.test(path)) return null
  if (/[\\ ]/.test(path) || hasControlCharacter(path)) return null
  const bare = path.replace(/[?#].*$/, '').replace(/\/$/, '') || '/'
  if (!bare.slice(1).split('/').every(isPlainSegment)) return null
  return allowed.has(bare) || SERVED_PAGES.some((page) => page.test(bare)) ? bare : null
}

function isPlainSegment(segment: string): boolean {
  try {
    const text = decodeURIComponent(segment)
    return text !== '.' && text !== '..' && !/[/\\?#]/.test(text) && !hasControlCharacter(text)
  } catch {
    return false
  }
}
