import { RE2JS } from 're2js'
import { isPlainRun } from './safe-pattern'

function attempt(match: () => boolean): boolean | null {
  try {
    return match()
  } catch {
    return null
  }
}

/**
 * Whether the pattern, which an outside site wrote, matches the whole text; null when it is no
 * pattern. The engine never backtracks, where the language's own expressions can take for ever.
 */
export function matchesWhole(pattern: string, text: string): boolean | null {
  const quick = isPlainRun(pattern)
    ? attempt(() => new RegExp(`^(?:${pattern})$`, 'u').test(text))
    : null
  if (quick !== null) return quick
  // The engine names scripts without their property.
  const plain = pattern.replace(/(\\[pP]\{)(?:Script|sc)=/g, '$1')
  return attempt(() => RE2JS.compile(RE2JS.translateRegExp(plain)).matches(text))
}
