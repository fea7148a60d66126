import { z } from 'zod'
import { hasControlCharacter } from '@/web/core/entry/dashboard-path'
import { isPublicPath } from '@/web/core/entry/public-path'
import { guardedStorage } from '@/web/core/guarded-storage'

const ENTRY_KEY = 'public_seo_entry'

/** The public page at which this tab came in; it stays the same for the whole tab. */
export function readPublicSeoEntry(): string | undefined {
  const named = isPublicPath(new URLSearchParams(location.search).get('entry'))
  const candidate = named ?? isPublicPath(location.pathname)
  try {
    const stored = isPublicPath(sessionStorage.getItem(ENTRY_KEY))
    if (stored) return stored
    if (candidate) sessionStorage.setItem(ENTRY_KEY, candidate)
  } catch {
    // A tab that stores nothing knows only its present page.
  }
  return candidate ?? undefined
}

export const isPlainPath = (path: string): boolean =>
  path.length <= 512 && !/[?#\\ ]/.test(path) && !hasControlCharacter(path)

const SeoHallEntry = z.object({
  id: z.literal('seo-hall-entry-20261110-v1'),
  variant: z.enum(['browse_first', 'auth_first']),
  entryPath: z
    .string()
    .regex(/^\/(jobs|companies|qiuzhao|weekly)(\/|$)/)
    .refine(isPlainPath),
})

// Written by the public pages that the server delivers.
const hallEntry = guardedStorage('seo_hall_entry', SeoHallEntry)

/** The record of this visit, taken over by the user who signs in; another user's is removed. */
export function readVisitRecord<Value>(
  stored: { claim: (uid: number) => void; find: () => Value | null; clear: () => void },
  uid: number | null | undefined,
): Value | null {
  if (uid) stored.claim(uid)
  const found = stored.find()
  if (!found) stored.clear()
  return found
}

/** The login-timing experiment of visitors from search, as event metadata. */
export function readSeoHallEntry(uid?: number | null) {
  const found = readVisitRecord(hallEntry, uid)
  if (!found) return {}
  return {
    seoHallEntryExperimentId: found.id,
    seoHallEntryVariant: found.variant,
    seoHallEntryPath: found.entryPath,
  }
}

function isPlainSegment(segment: string): boolean {
  try {
    const text = decodeURIComponent(segment)
    return text !== '.' && text !== '..' && !text.includes('/') && isPlainPath(text)
  } catch {
    return false
  }
}

const TRACKABLE = [/^\/(jobs|weekly)(\/|$)/, /^\/companies\/[^/]+$/, /^\/qiuzhao\/\d{4}(\/[^/]+)?$/]

/** The path itself when events may name it as the public page they came from. */
export function isTrackablePublicPath(path: string): string | null {
  const isPlain = isPlainPath(path) && path.split('/').every(isPlainSegment)
  return isPlain && TRACKABLE.some((page) => page.test(path)) ? path : null
}
