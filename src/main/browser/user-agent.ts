const printableAscii = /^[\x21-\x7e]+$/

/**
 * The user agent that sites and servers get: the browser's own tokens, without that of the window
 * system (`shellProduct`, where it adds one) and without the client's name, which no header can hold.
 */
export function siteUserAgent(fallback: string, shellProduct?: string): string {
  const isShellToken = (piece: string) =>
    shellProduct !== undefined && piece.startsWith(`${shellProduct}/`)
  return fallback
    .split(/\s+/)
    .filter((piece) => printableAscii.test(piece) && !isShellToken(piece))
    .join(' ')
}
