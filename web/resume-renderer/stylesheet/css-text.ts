/** CSS writes any character as a backslash with its code, or the character itself. */
export const decodeEscapes = (text: string): string =>
  text.replaceAll(/\\(?:([\da-f]{1,6})\s?|([^]))/gi, (_, code?: string, character?: string) => {
    if (code === undefined) return character ?? ''
    const point = Number.parseInt(code, 16)
    return point === 0 || point > 0x10_ff_ff ? '\uFFFD' : String.fromCodePoint(point)
  })

/** Cuts where the pattern (sticky) matches outside quotes and parentheses. */
export function splitOutside(text: string, separator: RegExp): string[] {
  const parts: string[] = []
  let depth = 0
  let quote = ''
  let start = 0
  for (let at = 0; at < text.length; at++) {
    const character = text.charAt(at)
    if (character === '\\') at++
    else if (quote) quote = character === quote ? '' : quote
    else if (character === '"' || character === "'") quote = character
    else if (character === '(') depth++
    else if (character === ')') depth--
    else if (depth === 0) {
      separator.lastIndex = at
      const found = separator.exec(text)?.[0]
      if (!found) continue
      parts.push(text.slice(start, at))
      start = at + found.length
      at = start - 1
    }
  }
  return [...parts, text.slice(start)]
}

export const wordsOf = (text: string): string[] => splitOutside(text.trim(), /\s+/y).filter(Boolean)

/** How many functions are open at once, at most; groups in parentheses don't count. */
export function functionDepth(text: string): number {
  // Strings and comments as a whole, then each bracket with the name before it.
  const tokens = /"(?:\\[^]|[^"\\])*"?|'(?:\\[^]|[^'\\])*'?|\/\*[^]*?(?:\*\/|$)|([\w\\-]?)\(|\)/g
  const open: boolean[] = []
  let depth = 0
  let deepest = 0
  for (const [token, name] of text.matchAll(tokens)) {
    if (token.endsWith('(') && name !== undefined) {
      open.push(name !== '')
      if (name !== '') depth++
    } else if (token === ')' && open.pop()) depth--
    deepest = Math.max(deepest, depth)
  }
  return deepest
}

const closings: Record<string, string> = { '(': ')', '[': ']', '{': '}' }

/** How many brackets of any kind are open at once, at most. */
export function nestingDepth(text: string): number {
  const tokens = /"(?:\\[^]|[^"\\])*"?|'(?:\\[^]|[^'\\])*'?|\/\*[^]*?(?:\*\/|$)|\\[^]|[()[\]{}]/g
  const open: string[] = []
  let deepest = 0
  for (const [token] of text.matchAll(tokens)) {
    const closing = closings[token]
    if (closing) deepest = Math.max(deepest, open.push(closing))
    else if (token === open.at(-1)) open.pop()
  }
  return deepest
}
