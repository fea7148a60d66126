const PUBLIC_SECOND_LEVEL = /^(com|net|org|gov|edu|ac|co)$/

/** The part of a host that has one owner: a site's pages lead to its other hosts without a link. */
export function siteOf(url: string): string {
  const { host, hostname } = new URL(url)
  const names = hostname.split('.')
  if (names.length < 2 || /^[\d.]+$|:/.test(hostname)) return host
  const isLong = PUBLIC_SECOND_LEVEL.test(names.at(-2) ?? '') && names.at(-1)?.length === 2
  return names.slice(isLong ? -3 : -2).join('.')
}
