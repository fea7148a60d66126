/**
 * Chromium loads pages of web schemes only. An address of the client's own scheme therefore stands
 * behind a reserved host: `vandu://workbench/x` is `https://workbench.vandu.localhost/x` inside.
 */
const RESERVED = /^https:\/\/([^/?#]+)\.([a-z][a-z0-9-]*)\.localhost(?=[/?#]|$)/

/** The host that stands for the empty one of `file:` addresses. */
const NO_HOST = 'own'

export function toInner(url: string, schemes: Iterable<string>): string {
  const scheme = /^([a-z][a-z0-9-]*):\/\//.exec(url)?.[1]
  if (scheme === undefined || ![...schemes].includes(scheme)) return url
  return url.replace(/^[^:]+:\/\/([^/?#]*)/, (_, host: string) => {
    return `https://${host || NO_HOST}.${scheme}.localhost`
  })
}

export function toOuter(url: string, schemes: Iterable<string>): string {
  return url.replace(RESERVED, (same, host: string, scheme: string) => {
    if (![...schemes].includes(scheme)) return same
    return `${scheme}://${host === NO_HOST ? '' : host}`
  })
}

export function originOf(url: string): string {
  const origin = /^[a-z][a-z0-9+.-]*:\/\/[^/?#]*/i.exec(url)?.[0]
  return origin ?? 'null'
}
