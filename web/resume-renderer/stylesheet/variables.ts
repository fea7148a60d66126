import { decodeEscapes, functionDepth, splitOutside } from './css-text'
import type { Finding } from './findings'
import { semanticCssLimits } from './limits'
import { hasAddress, outsideResource } from './values'

export type CustomProperties = ReadonlyMap<string, string>

const tooMuch: Finding = ['RESOURCE_LIMIT', 'Variable expansion exceeds the Semantic CSS limit.']
const malformed: Finding = ['INVALID_VALUE', 'Malformed var() expression.']

const { maxSourceBytes, maxVariableExpansionDepth, maxFunctionDepth } = semanticCssLimits

/** Where the parenthesis that opens at `from` closes; -1 when it never does. */
function closingOf(text: string, from: number): number {
  let depth = 0
  for (let at = from; at < text.length; at++) {
    const character = text.charAt(at)
    if (character === '(') depth++
    if (character === ')' && --depth === 0) return at
  }
  return -1
}

/** Puts in what each `var()` stands for on a node; null after telling why that can't be done. */
export function expandCssVariables(
  text: string,
  own: CustomProperties,
  system: Readonly<Record<string, string>>,
  tell: (finding: Finding) => void,
): string | null {
  let budget = 4 * maxSourceBytes
  const refuse = (finding: Finding) => {
    tell(finding)
    return null
  }
  const spend = (length: number) => {
    budget -= length
    return length <= maxSourceBytes && budget >= 0
  }

  function expand(written: string, chain: readonly string[]): string | null {
    if (chain.length > maxVariableExpansionDepth || !spend(written.length)) return refuse(tooMuch)
    let value = decodeEscapes(written)
    if (value.length > maxSourceBytes) return refuse(tooMuch)
    for (;;) {
      const found = /(?<![\w-])var\s*\(/i.exec(value)
      if (!found) break
      const opens = found.index + found[0].length - 1
      const closes = closingOf(value, opens)
      if (closes === -1) return refuse(malformed)
      const argument = value.slice(opens + 1, closes)
      const reference = splitOutside(argument, /,/y)[0] ?? ''
      const name = reference.trim()
      const fallback =
        reference.length < argument.length ? argument.slice(reference.length + 1) : null
      if (!name.startsWith('--')) {
        return refuse(['INVALID_VALUE', 'var() requires a custom-property name.'])
      }
      if (chain.includes(name)) {
        return refuse(['VARIABLE_CYCLE', `Variable cycle detected at ${name}.`])
      }
      const known = own.get(name) ?? (Object.hasOwn(system, name) ? system[name] : undefined)
      const meant = known ?? fallback?.trim()
      if (meant === undefined) {
        return refuse(['UNRESOLVED_VARIABLE', `No value or fallback exists for ${name}.`])
      }
      const replacement = expand(meant, [...chain, name])
      if (replacement === null) return null
      value = value.slice(0, found.index) + replacement + value.slice(closes + 1)
      if (!spend(value.length)) return refuse(tooMuch)
    }
    if (hasAddress(value)) return refuse(outsideResource)
    if (functionDepth(value) > maxFunctionDepth) {
      return refuse(['RESOURCE_LIMIT', 'CSS function nesting exceeds the Semantic CSS limit.'])
    }
    return value.trim()
  }
  return expand(text, [])
}
