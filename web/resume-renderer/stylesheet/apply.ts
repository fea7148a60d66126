import type { SemanticNode, SemanticNodeKey } from '@/web/resume-renderer/semantic/node'
import type { CompiledDeclaration, CompiledRule, SemanticCssProgram } from './compile'
import { computeValue, structuralValue } from './computed-values'
import { diagnosticOf, type Finding, hasFatal, type SemanticCssDiagnostic } from './findings'
import { isWithinLimit } from './lengths'
import { semanticCssLimits } from './limits'
import { mediaHolds } from './media'
import {
  type ComputedNodeStyle,
  type NodeStyleRecord,
  plainRecord,
  type StructuralStyle,
  type StyleValue,
} from './node-style'
import { A4, type AuthoredPageSize, LETTER, parsePageSize } from './page-size'
import { inheritableProperties, semanticCssPropertyCatalogue } from './property-catalogue'
import { compareSpecificity, matchesSelector, type PlacedNode, type Specificity } from './selectors'
import { splitShorthand } from './shorthands'
import { type BuilderSettings, type PageSize, systemCssVariables } from './system-variables'
import {
  extremeFontSize,
  isExtremeFontSize,
  isWideKeyword,
  validateDeclarationValue,
} from './values'
import { type CustomProperties, expandCssVariables } from './variables'

export interface ApplyOptions {
  baseStyles: ReadonlyMap<SemanticNodeKey, NodeStyleRecord>
  baseSettings: BuilderSettings
  /** By the key of the layout page. */
  pages: ReadonlyMap<SemanticNodeKey, PageSize>
  /** The nodes that are drawn as part of another, by the key of that one. */
  aliases: ReadonlyMap<SemanticNodeKey, readonly SemanticNodeKey[]>
}

export interface ApplyResult {
  /** Empty when the stylesheet wasn't applied. */
  nodes: ReadonlyMap<SemanticNodeKey, ComputedNodeStyle>
  renderTree: SemanticNode
  diagnostics: readonly SemanticCssDiagnostic[]
}

interface Entry extends PlacedNode {
  parent: Entry | null
  siblings: Entry[]
  /** The nearest page at or above the node. */
  pageKey: SemanticNodeKey | null
}

/** In document order, without recursion; null when there are too many nodes. */
function flatten(tree: SemanticNode): Entry[] | null {
  const entries: Entry[] = []
  const entryOf = (node: SemanticNode, parent: Entry | null, index: number): Entry => ({
    node,
    parent,
    index,
    siblings: [],
    pageKey: node.kind === 'page' ? node.key : (parent?.pageKey ?? null),
  })
  const waiting = [entryOf(tree, null, 0)]
  for (let entry = waiting.pop(); entry; entry = waiting.pop()) {
    const { node } = entry
    const room = semanticCssLimits.maxSemanticNodes - entries.length - waiting.length
    if (room < 1 || node.children.length >= room + 1) return null
    entries.push(entry)
    const children = node.children.map((child, index) => entryOf(child, entry, index))
    for (const child of children) child.siblings = children
    waiting.push(...children.toReversed())
  }
  return entries
}

interface MatchedRule {
  rule: CompiledRule
  specificity: Specificity
}

/** Each rule that matches, with its most specific selector that does. */
function rulesFor(entry: Entry, rules: readonly CompiledRule[]): MatchedRule[] {
  return rules.flatMap((rule) => {
    const [first, ...others] = rule.selector
      .filter((selector) => matchesSelector(selector, entry))
      .map(({ specificity }) => specificity)
    if (!first) return []
    const specificity = others.reduce(
      (most, one) => (compareSpecificity(one, most) > 0 ? one : most),
      first,
    )
    return [{ rule, specificity }]
  })
}

type Winner = { declaration: CompiledDeclaration; specificity: Specificity }

function beats(challenger: Winner, holder: Winner | undefined): boolean {
  if (!holder) return true
  const [one, other] = [challenger.declaration, holder.declaration]
  if (one.important !== other.important) return one.important
  const difference = compareSpecificity(challenger.specificity, holder.specificity)
  return difference === 0 ? one.sourceOrder > other.sourceOrder : difference > 0
}

/** One winner for each longhand, or for each custom property. */
function cascade(matched: readonly MatchedRule[], custom: boolean): Map<string, Winner> {
  const winners = new Map<string, Winner>()
  for (const { rule, specificity } of matched) {
    for (const declaration of rule.declarations) {
      const { property } = declaration
      if (property.startsWith('--') !== custom) continue
      const winner = { declaration, specificity }
      for (const [longhand] of splitShorthand(property, 'inherit') ?? []) {
        if (beats(winner, winners.get(longhand))) winners.set(longhand, winner)
      }
    }
  }
  return winners
}

function customPropertiesOf(
  matched: readonly MatchedRule[],
  inherited: CustomProperties,
): CustomProperties {
  const winners = cascade(matched, true)
  if (winners.size === 0) return inherited
  const own = new Map(inherited)
  for (const [name, { declaration }] of winners) {
    const value = declaration.value.trim()
    if (/^initial$/i.test(value)) own.delete(name)
    else if (!/^inherit$/i.test(value)) own.set(name, value)
  }
  return own
}

const none: CustomProperties = new Map()

/** Gives every node its style. Never throws; what can't be used is told and left out. */
export function applySemanticCss(
  { rules }: SemanticCssProgram,
  tree: SemanticNode,
  { baseStyles, baseSettings, pages, aliases }: ApplyOptions,
): ApplyResult {
  const diagnostics: SemanticCssDiagnostic[] = []
  const unstyled = (...finding: Finding): ApplyResult => ({
    nodes: new Map(),
    renderTree: tree,
    diagnostics: [diagnosticOf(finding)],
  })
  const entries = flatten(tree)
  if (!entries) {
    return unstyled('RESOURCE_LIMIT', 'The semantic tree exceeds the Semantic CSS node limit.')
  }
  const isSide = (side: number) => side > 0 && isWithinLimit(side)
  if (![...pages.values()].every(({ width, height }) => isSide(width) && isSide(height))) {
    return unstyled('INVALID_VALUE', 'Authored page dimensions must be finite and positive.')
  }

  const byKey = new Map(entries.map((entry) => [entry.node.key, entry]))
  const matches = new Map(entries.map((entry) => [entry, rulesFor(entry, rules)]))
  diagnostics.push(...unusedRules(rules, matches))
  const kindsOf = new Map(entries.map(({ node }) => [node.key, [node.kind]]))
  const ownMatches = new Map(matches)
  for (const [key, others] of aliases) {
    const canonical = byKey.get(key)
    if (!canonical) continue
    const drawnHere = others.flatMap((other) => byKey.get(other) ?? [])
    const joined = [canonical, ...drawnHere]
    matches.set(
      canonical,
      joined.flatMap((entry) => ownMatches.get(entry) ?? []),
    )
    kindsOf.set(
      key,
      joined.map(({ node }) => node.kind),
    )
  }

  const bodyFontSize = baseSettings.typography.body.fontSize
  const defaultSize = baseSettings.page.format === 'letter' ? LETTER : A4
  const sizes = new Map(pages)
  const sizeOf = ({ pageKey }: Entry): PageSize =>
    (pageKey === null ? [...sizes.values()][0] : sizes.get(pageKey)) ?? defaultSize
  const tellAt = (declaration: CompiledDeclaration) => (finding: Finding) =>
    void diagnostics.push(diagnosticOf(finding, declaration.range))

  // Media queries ask for the page's size, so that is settled first.
  const authored = new Map<SemanticNodeKey, AuthoredPageSize | 'inherit' | 'initial'>()
  const early = new Map<Entry, CustomProperties>()
  for (const entry of entries) {
    const unconditional = matches.get(entry)!.filter(({ rule }) => rule.media.length === 0)
    const inherited = (entry.parent && early.get(entry.parent)) ?? none
    const custom = customPropertiesOf(unconditional, inherited)
    early.set(entry, custom)
    const winner = entry.node.kind === 'page' && cascade(unconditional, false).get('size')
    if (!winner) continue
    const { declaration } = winner
    const tell = tellAt(declaration)
    const page = sizeOf(entry)
    const system = systemCssVariables(baseSettings, page)
    const value = expandCssVariables(declaration.value, custom, system, tell)
    if (!value) continue
    if (isWideKeyword(value)) {
      authored.set(entry.node.key, value.toLowerCase() as 'inherit' | 'initial')
      continue
    }
    const size = parsePageSize(value, bodyFontSize)
    if (!size) {
      tell(['INVALID_VALUE', 'Invalid page size.'])
      continue
    }
    authored.set(entry.node.key, size)
    const named = { A4, LETTER }
    const now = typeof size === 'string' ? named[size] : { height: page.height, ...size }
    sizes.set(entry.node.key, now)
  }

  const nodes = new Map<SemanticNodeKey, ComputedNodeStyle>()
  const customOf = new Map<Entry, CustomProperties>()
  const systemOf = new Map<SemanticNodeKey | null, Record<string, string>>()
  for (const entry of entries) {
    const page = sizeOf(entry)
    const applicable = matches
      .get(entry)!
      .filter(({ rule }) => mediaHolds(rule.media, page, bodyFontSize))
    const inherited = (entry.parent && customOf.get(entry.parent)) ?? none
    const custom = customPropertiesOf(applicable, inherited)
    customOf.set(entry, custom)
    const system = systemOf.get(entry.pageKey) ?? systemCssVariables(baseSettings, page)
    systemOf.set(entry.pageKey, system)

    const resolved = resolveWinners(cascade(applicable, false), (declaration) => {
      const tell = tellAt(declaration)
      const value = expandCssVariables(declaration.value, custom, system, tell)
      const parts = value === null ? null : splitShorthand(declaration.property, value)
      if (value !== null && !parts) {
        tell(['INVALID_VALUE', `Invalid ${declaration.property} shorthand.`])
      }
      return new Map(parts)
    })
    const record = computeNode({
      base: baseStyles.get(entry.node.key) ?? plainRecord,
      parent: entry.parent && nodes.get(entry.parent.node.key)!,
      kinds: kindsOf.get(entry.node.key)!,
      pageSize: authored.get(entry.node.key),
      resolved,
      bodyFontSize,
      tellAt,
    })
    nodes.set(entry.node.key, record)
  }
  if (hasFatal(diagnostics)) return { nodes: new Map(), renderTree: tree, diagnostics }
  return { nodes, renderTree: shownTree(entries, nodes), diagnostics }
}

function unusedRules(
  rules: readonly CompiledRule[],
  matches: ReadonlyMap<Entry, readonly MatchedRule[]>,
): SemanticCssDiagnostic[] {
  const kinds = new Map<CompiledRule, Set<string>>()
  for (const [{ node }, matched] of matches) {
    for (const { rule } of matched) {
      const matchedKinds = kinds.get(rule) ?? new Set()
      kinds.set(rule, matchedKinds.add(node.kind))
    }
  }
  return rules.flatMap((rule) => {
    const matched = kinds.get(rule)
    if (!matched) {
      const message = 'This selector matches no semantic resume node.'
      return diagnosticOf(['SELECTOR_NO_MATCH', message], rule.range)
    }
    return rule.declarations.flatMap(({ property, range }) => {
      const appliesTo = semanticCssPropertyCatalogue.get(property)?.appliesTo
      if (!appliesTo || [...appliesTo].some((kind) => matched.has(kind))) return []
      const message = `${property} cannot apply to the matched semantic node kinds.`
      return diagnosticOf(['PROPERTY_NOT_APPLICABLE', message], range)
    })
  })
}

type Resolved = ReadonlyMap<string, { value: string; declaration: CompiledDeclaration }>

/** Each declaration is read once, however many longhands it wins. */
function resolveWinners(
  winners: ReadonlyMap<string, Winner>,
  read: (declaration: CompiledDeclaration) => ReadonlyMap<string, string>,
): Resolved {
  const known = new Map<CompiledDeclaration, ReadonlyMap<string, string>>()
  const resolved = new Map<string, { value: string; declaration: CompiledDeclaration }>()
  for (const [longhand, { declaration }] of winners) {
    if (longhand === 'size') {
      resolved.set(longhand, { value: declaration.value, declaration })
      continue
    }
    const parts = known.get(declaration) ?? read(declaration)
    known.set(declaration, parts)
    const value = parts.get(longhand)
    if (value !== undefined) resolved.set(longhand, { value, declaration })
  }
  return resolved
}

interface NodeToCompute {
  base: NodeStyleRecord
  parent: ComputedNodeStyle | null
  kinds: readonly string[]
  pageSize: AuthoredPageSize | 'inherit' | 'initial' | undefined
  resolved: Resolved
  bodyFontSize: number
  tellAt: (declaration: CompiledDeclaration) => (finding: Finding) => void
}

const structuralFields: Record<string, keyof StructuralStyle> = {
  'break-before': 'breakBefore',
  'break-inside': 'breakInside',
  '-resume-fixed': 'fixed',
  '-resume-min-presence-ahead': 'minPresenceAhead',
  orphans: 'orphans',
  widows: 'widows',
}

function computeNode(given: NodeToCompute): ComputedNodeStyle {
  const { base, parent, kinds, pageSize, resolved, bodyFontSize, tellAt } = given
  const style: Record<string, StyleValue> = { ...base.style }
  const structural: StructuralStyle = { ...base.structural }
  const specified = new Set<string>()
  let { hidden, order } = base

  const take = (property: string, value: StyleValue | undefined) => {
    if (value === undefined) delete style[property]
    else style[property] = value
  }
  const setStructure = (field: keyof StructuralStyle, value: unknown) => {
    if (value === undefined) delete structural[field]
    else Object.assign(structural, { [field]: value })
  }

  for (const property of inheritableProperties) {
    const above = parent?.style[property]
    if (parent?.specified.has(property) && !resolved.has(property)) {
      take(property, above)
      specified.add(property)
    } else if (style[property] === undefined) take(property, above)
  }

  const sizeAbove = parent?.style['font-size']
  const parentFontSize = typeof sizeAbove === 'number' ? sizeAbove : bodyFontSize
  const ownFontSize = () => {
    const own = style['font-size']
    return typeof own === 'number' ? own : parentFontSize
  }
  const fontSizes = { own: ownFontSize(), parent: parentFontSize, body: bodyFontSize }
  const applies = (property: string) =>
    kinds.some((kind) =>
      semanticCssPropertyCatalogue.get(property)?.appliesTo.has(kind as SemanticNode['kind']),
    )

  // Other lengths are measured against it.
  const names = [...resolved.keys()].toSorted(
    (a, b) => Number(b === 'font-size') - Number(a === 'font-size'),
  )
  for (const property of names) {
    const { value, declaration } = resolved.get(property)!
    if (!applies(property)) continue
    const tell = tellAt(declaration)
    const field = structuralFields[property]
    if (property === 'size') {
      if (pageSize === 'inherit') setStructure('pageSize', parent?.structural.pageSize)
      else if (pageSize === 'initial') setStructure('pageSize', undefined)
      else if (pageSize) structural.pageSize = pageSize
      continue
    }
    if (isWideKeyword(value)) {
      const from = /^inherit$/i.test(value) ? parent : null
      if (property === 'display') {
        hidden = from?.hidden ?? false
        take(property, hidden ? style[property] : from?.style[property])
      } else if (property === 'order') order = from?.order ?? 0
      else if (field) setStructure(field, from?.structural[field])
      else {
        take(property, from?.style[property])
        specified.add(property)
      }
    } else {
      const fault = validateDeclarationValue(property, value)
      const computed = fault ? null : computeValue(property, value, fontSizes)
      if (fault || computed === null) {
        tell(['INVALID_VALUE', fault ?? `Invalid ${property} value.`])
      } else if (
        typeof computed === 'number' &&
        (!isWithinLimit(computed) || (property === 'font-size' && computed < 0))
      ) {
        tell(['INVALID_VALUE', `${property} exceeds the Semantic CSS length limit.`])
      } else if (property === 'display') {
        hidden = computed === 'none'
        take(property, hidden ? undefined : computed)
      } else if (property === 'order') {
        if (Number.isInteger(computed)) order = Number(computed)
        else tell(['INVALID_VALUE', 'order must be an integer.'])
      } else if (field) {
        const setting = structuralValue(property, computed)
        if (setting === null) tell(['INVALID_VALUE', `Invalid ${property} value.`])
        else setStructure(field, setting.value)
      } else {
        take(property, computed)
        specified.add(property)
        const isExtreme = typeof computed === 'number' && isExtremeFontSize(computed)
        if (property === 'font-size' && isExtreme) tell(extremeFontSize)
      }
    }
    fontSizes.own = ownFontSize()
  }
  return { style, specified, structural, hidden, order }
}

/** The tree as it is drawn: without the hidden, in the order asked for. */
function shownTree(
  entries: readonly Entry[],
  nodes: ReadonlyMap<SemanticNodeKey, ComputedNodeStyle>,
): SemanticNode {
  const shown = new Map<SemanticNode, SemanticNode>()
  const styleOf = ({ key }: SemanticNode) => nodes.get(key)!
  for (const { node } of entries.toReversed()) {
    const children = node.children
      .filter((child) => !styleOf(child).hidden)
      .toSorted((a, b) => styleOf(a).order - styleOf(b).order)
      .map((child) => shown.get(child)!)
    shown.set(node, { ...node, children })
  }
  return shown.get(entries[0]!.node)!
}
