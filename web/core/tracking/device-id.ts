const KEY = 'device_id'

/** Where the storage is blocked, it lasts as long as the page. */
let unstored: string | undefined

/** Tells browsers apart, not people. The desktop client writes the same key. */
export function getDeviceId(): string {
  try {
    const stored = localStorage.getItem(KEY)
    if (stored) return stored
    const id = unstored ?? crypto.randomUUID()
    localStorage.setItem(KEY, id)
    return id
  } catch {
    return (unstored ??= crypto.randomUUID())
  }
}
