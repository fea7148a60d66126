const KEY = 'token'

// Read anew every time: another tab may have changed the login.
export function storedToken(): string | null {
  try {
    return localStorage.getItem(KEY)
  } catch {
    return null
  }
}

export function storeToken(token: string | null): void {
  try {
    if (token === null) localStorage.removeItem(KEY)
    else localStorage.setItem(KEY, token)
  } catch {
    // Blocked storage: the login lasts as long as the page's own state.
  }
}
