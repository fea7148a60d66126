import { fnv1a } from '@/web/model/hash'

const KEY = 'token'

/** A login that the storage refused lasts as long as the page. */
let unstored: string | null = null

// Read anew every time: another tab may have changed the login.
export function storedToken(): string | null {
  try {
    return unstored ?? localStorage.getItem(KEY)
  } catch {
    return null
  }
}

/** Tells logins apart without a second copy of the secret. */
export function loginMark(token = storedToken()): number | null {
  return token === null ? null : fnv1a(token)
}

/** Whether the login of the mark still holds. */
export const isSameLogin = (mark: number | null, token = storedToken()): boolean =>
  mark !== null && mark === loginMark(token)

export function storeToken(token: string | null): void {
  unstored = null
  try {
    if (token === null) localStorage.removeItem(KEY)
    else localStorage.setItem(KEY, token)
  } catch {
    unstored = token
  }
}
