/** The code in what was typed or pasted, be it the whole message; at most 8 characters. */
export function normalizeVerificationCode(text: string): string {
  const compact = text.replace(/[\s-]/g, '')
  const code = /^[A-Za-z0-9]*$/.test(compact) ? compact : /\d{4,8}/.exec(compact)?.[0]
  return (code ?? compact.replace(/[^A-Za-z0-9]/g, '')).slice(0, 8)
}
