const KEY = 'device_id'

/** Tells browsers apart, not people. The desktop client writes the same key. */
export function getDeviceId(): string {
  const stored = localStorage.getItem(KEY)
  if (stored) return stored
  const id = crypto.randomUUID()
  localStorage.setItem(KEY, id)
  return id
}
