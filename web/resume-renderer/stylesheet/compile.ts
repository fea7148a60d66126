import type { Atrule, CssNode, Declaration, Rule } from 'css-tree'
import generate from 'css-tree/generator'
import parse from 'css-tree/parser'
import walk from 'css-tree/walker'
import type { SemanticCssSource } from '@/web/model/resume/metadata'
import { decodeEscapes, functionDepth, nestingDepth } from './css-text'
import {
  diagnosticOf,
  type Finding,
  hasFatal,
  isWarning,
  rangeOf,
  type SemanticCssDiagnostic,
  type SourceRange,
} from './findings'
import { semanticCssLimits } from './limits'
import { combineMedia, type MediaQuery, parseMediaQueryList } from './media'
import { semanticCssPropertyCatalogue } from './property-catalogue'
import { type CompiledSelector, compileSelectorList, SelectorRefusal } from './selectors'
import { splitShorthand } from './shorthands'
import { checkValueResources, hasVariable, validateDeclarationValue } from './values'

export interface CompiledDeclaration {
  /** A longhand; whole, shorthand or not, while a `var()` in it waits for its node. */
  property: string
  value: string
  important: boolean
  /** Counts the kept declarations of the whole stylesheet. */
  sourceOrder: number
  range: SourceRange
}

export interface CompiledRule {
  selector: readonly CompiledSelector[]
  declarations: readonly CompiledDeclaration[]
  /** One of them must hold; none outside `@media`. */
  media: readonly MediaQuery[]
  range: SourceRange
}

export interface SemanticCssProgram {
  languageVersion: 1
  rules: readonly CompiledRule[]
}

export interface CompileResult {
  program: SemanticCssProgram | null
  diagnostics: readonly SemanticCssDiagnostic[]
}

const { maxSourceBytes, maxFunctionDepth, maxNesting, maxRules, maxDeclarations, maxMediaNesting } =
  semanticCssLimits

const MOST_KEPT = 128
/** By source, the least recently used first: nearly every render has the stylesheet of the last. */
const compiled = new Map<string, CompileResult>()

/** Never throws: a refused stylesheet has no program, and the résumé prints without it. */
export function compileSemanticCss({ languageVersion, text }: SemanticCssSource): CompileResult {
  const refused = (...finding: Finding): CompileResult => ({
    program: null,
    diagnostics: [diagnosticOf(finding)],
  })
  if (new TextEncoder().encode(text).length > maxSourceBytes) {
    return refused('RESOURCE_LIMIT', 'The stylesheet source exceeds the Semantic CSS byte limit.')
  }
  if (functionDepth(text) > maxFunctionDepth) {
    return refused('RESOURCE_LIMIT', 'CSS function nesting exceeds the Semantic CSS limit.')
  }
  if (nestingDepth(text) > maxNesting) {
    return refused('RESOURCE_LIMIT', 'The stylesheet is nested too deeply.')
  }
  const key = `${languageVersion} ${text}`
  const compiledBefore = compiled.get(key)
  if (compiledBefore) {
    compiled.delete(key)
    compiled.set(key, compiledBefore)
    return compiledBefore
  }

  const result = compileText(languageVersion, text)
  if (!result.program) return result
  compiled.set(key, result)
  if (compiled.size > MOST_KEPT) compiled.delete(compiled.keys().next().value!)
  return result
}

function compileText(languageVersion: number, text: string): CompileResult {
  const { tree, diagnostics } = parseSemanticCss(text)
  if (languageVersion !== 1) {
    const message = `Semantic CSS version ${languageVersion} is not supported.`
    diagnostics.push(diagnosticOf(['UNSUPPORTED_VERSION', message]))
    return { program: null, diagnostics }
  }
  const rules = compileSemanticRules(tree, diagnostics)
  if (hasFatal(diagnostics)) return { program: null, diagnostics }
  return { program: { languageVersion, rules }, diagnostics }
}

function parseSemanticCss(text: string) {
  const diagnostics: SemanticCssDiagnostic[] = []
  let tree: CssNode | null = null
  try {
    tree = parse(text, {
      positions: true,
      parseCustomProperty: true,
      onParseError({ message, line, column, offset }) {
        const place = { line, column, offset }
        diagnostics.push(diagnosticOf(['CSS_PARSE_ERROR', message], { start: place, end: place }))
      },
    })
  } catch (error) {
    const message = (error instanceof Error && error.message) || 'Unable to parse stylesheet.'
    diagnostics.push(diagnosticOf(['CSS_PARSE_ERROR', message]))
  }
  return { tree, diagnostics: [...diagnostics, ...(tree ? unreadParts(tree) : [])] }
}

/** A custom property may hold anything. */
function unreadParts(tree: CssNode): SemanticCssDiagnostic[] {
  const found = new Map<number, SemanticCssDiagnostic>()
  walk(tree, {
    enter(node: CssNode) {
      if (node.type === 'Declaration' && node.property.startsWith('--')) return walk.skip
      if (node.type === 'Raw') {
        const range = rangeOf(node.loc)
        const finding: Finding = ['CSS_RAW_SYNTAX', 'Unsupported CSS syntax.']
        found.set(range.start.offset, diagnosticOf(finding, range))
      }
      return undefined
    },
  })
  return [...found.values()]
}

const gradient = /(?<![\w-])(?:repeating-)?(?:linear|radial|conic)-gradient\s*\(/i

function compileSemanticRules(
  tree: CssNode | null,
  diagnostics: SemanticCssDiagnostic[],
): CompiledRule[] {
  const rules: CompiledRule[] = []
  let ruleCount = 0
  let declarationCount = 0
  let sourceOrder = 0

  function compileItems(
    items: Iterable<CssNode>,
    media: readonly MediaQuery[],
    depth: number,
  ): void {
    for (const item of items) {
      if (item.type === 'Rule') compileRule(item, media)
      if (item.type === 'Atrule') compileAtRule(item, media, depth)
    }
  }

  function compileAtRule(
    { name: written, prelude, block, loc }: Atrule,
    media: readonly MediaQuery[],
    depth: number,
  ): void {
    const tell = (finding: Finding) => void diagnostics.push(diagnosticOf(finding, rangeOf(loc)))
    const name = decodeEscapes(written).toLowerCase()
    if (name === 'version') return
    if (name !== 'media') {
      const isForbidden = name === 'import' || name === 'font-face'
      const code = isForbidden ? 'FORBIDDEN_AT_RULE' : 'UNSUPPORTED_AT_RULE'
      tell([code, `@${name} is not supported by Semantic CSS.`])
      return
    }
    if (depth >= maxMediaNesting) {
      tell(['RESOURCE_LIMIT', 'Media nesting exceeds the Semantic CSS limit.'])
      return
    }
    const inner = parseMediaQueryList(prelude ? generate(prelude) : '', tell)
    if (!inner) return
    const combined = combineMedia(media, inner)
    if (!combined) {
      tell(['RESOURCE_LIMIT', 'Nested media queries exceed the Semantic CSS branch limit.'])
      return
    }
    if (block) compileItems(block.children, combined, depth + 1)
  }

  function compileRule({ prelude, block, loc }: Rule, media: readonly MediaQuery[]): void {
    const range = rangeOf(loc)
    ruleCount++
    if (ruleCount > maxRules) {
      if (ruleCount > maxRules + 1) return
      diagnostics.push(
        diagnosticOf(['RESOURCE_LIMIT', 'The stylesheet has too many rules.'], range),
      )
      return
    }
    try {
      const selector = compileSelectorList(prelude, generate(prelude))
      const declarations = block.children
        .toArray()
        .flatMap((item) => (item.type === 'Declaration' ? countDeclaration(item, media) : []))
      rules.push({ selector, declarations, media, range })
    } catch (error) {
      if (!(error instanceof SelectorRefusal)) throw error
      const code = error.isLimit ? 'RESOURCE_LIMIT' : 'INVALID_SELECTOR'
      diagnostics.push(diagnosticOf([code, error.message], rangeOf(prelude.loc ?? loc)))
    }
  }

  function countDeclaration(declaration: Declaration, media: readonly MediaQuery[]) {
    declarationCount++
    if (declarationCount <= maxDeclarations) return compileDeclaration(declaration, media)
    if (declarationCount === maxDeclarations + 1) {
      const message = 'The stylesheet has too many declarations.'
      diagnostics.push(diagnosticOf(['RESOURCE_LIMIT', message], rangeOf(declaration.loc)))
    }
    return []
  }

  function compileDeclaration(
    { property: written, value: node, important, loc }: Declaration,
    media: readonly MediaQuery[],
  ): CompiledDeclaration[] {
    const range = rangeOf(loc)
    const decoded = decodeEscapes(written)
    const property = decoded.startsWith('--') ? decoded : decoded.toLowerCase()
    const value = generate(node).trim()
    const refusal = refusalOf(property, value, media.length > 0)
    const parts = hasVariable(value)
      ? [[property, value] as const]
      : splitShorthand(property, value)
    if (refusal || !parts) {
      const invalid: Finding = ['INVALID_VALUE', `Invalid ${property} shorthand.`]
      diagnostics.push(diagnosticOf(refusal ?? invalid, range))
      return []
    }
    return parts.flatMap(([longhand, text]) => {
      const findings = checkValueResources(longhand, text)
      const fault = longhand.startsWith('--') ? null : validateDeclarationValue(longhand, text)
      if (fault) findings.push(['INVALID_VALUE', fault])
      diagnostics.push(...findings.map((finding) => diagnosticOf(finding, range)))
      if (!findings.every(isWarning)) return []
      return [
        {
          property: longhand,
          value: text,
          important: Boolean(important),
          sourceOrder: sourceOrder++,
          range,
        },
      ]
    })
  }

  if (tree?.type === 'StyleSheet') compileItems(tree.children, [], 0)
  return rules
}

/** What keeps a property from being set at all. */
function refusalOf(property: string, value: string, isInMedia: boolean): Finding | null {
  if (property.startsWith('--')) {
    return property.toLowerCase().startsWith('--resume-')
      ? ['SYSTEM_VARIABLE_READONLY', 'System variables beginning with --resume- are read-only.']
      : null
  }
  if (!semanticCssPropertyCatalogue.has(property)) {
    const message = gradient.test(decodeEscapes(value))
      ? 'Gradients are not supported by Semantic CSS. Use background-color or another supported property.'
      : `The ${property} property is not supported by Semantic CSS.`
    return [property === 'src' ? 'FORBIDDEN_CSS_VALUE' : 'UNSUPPORTED_PROPERTY', message]
  }
  return property === 'size' && isInMedia
    ? ['MEDIA_PAGE_SIZE', 'The size property is not allowed inside @media.']
    : null
}
