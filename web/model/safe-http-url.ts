/** The address as a link may carry it, or null when it is not plain http or https. */
export function safeHttpUrl(value: unknown): string | null {
  if (typeof value !== 'string') return null
  try {
    const { protocol, href } = new URL(value)
    return protocol === 'http:' || protocol === 'https:' ? href : null
  } catch {
    return null
  }
}
