/** `URL.parse` for the browsers inside older apps, which lack it. */
export function parseUrl(address: string, base?: string): URL | null {
  try {
    return new URL(address, base)
  } catch {
    return null
  }
}
