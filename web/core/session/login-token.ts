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

export function storeToken(token: string | null): void {
  unstored = null
  try {
    if (token === null) localStorage.removeItem(KEY)
    else localStorage.setItem(KEY, token)
  } catch {
    unstored = token
  }
}
