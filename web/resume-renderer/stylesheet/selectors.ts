import type { CssNode, List, Selector, SelectorList } from 'css-tree'
import {
  semanticNodeCatalogue,
  type SemanticNodeKind,
} from '@/web/resume-renderer/semantic/catalogue'
import type { SemanticNode } from '@/web/resume-renderer/semantic/node'
import { decodeEscapes } from './css-text'
import { semanticCssLimits } from './limits'

/** Compared field by field: identifiers; attributes and pseudo-classes; types. */
export type Specificity = readonly [number, number, number]
type Matcher = '=' | '~=' | '^=' | '*='
type Combinator = ' ' | '>' | '+' | '~'

type SimpleSelector =
  | { type: 'universal' }
  | { type: 'kind'; kind: SemanticNodeKind }
  | { type: 'id'; value: string }
  | { type: 'attribute'; name: string; matcher?: Matcher; value?: string }
  | { type: 'position'; name: string }
  | { type: 'nth'; name: string; a: number; b: number }
  | { type: 'list'; name: string; selectors: readonly CompiledSelector[] }

export interface CompiledSelector {
  compounds: readonly (readonly SimpleSelector[])[]
  /** One fewer than the compounds. */
  combinators: readonly Combinator[]
  specificity: Specificity
}

/** Why a selector can't be used. */
export class SelectorRefusal extends Error {
  constructor(
    message: string,
    readonly isLimit = false,
  ) {
    super(message)
  }
}
const refuse = (message: string, isLimit = false): never => {
  throw new SelectorRefusal(message, isLimit)
}

interface KindEntry {
  attributes?: readonly string[]
  roles?: readonly string[]
}
const kinds: Readonly<Record<string, KindEntry>> = semanticNodeCatalogue
const knownAttributes = new Set(Object.values(kinds).flatMap(({ attributes = [] }) => attributes))
const knownRoles = new Set(Object.values(kinds).flatMap(({ roles = [] }) => roles))

const { maxSelectorsPerRule, maxSelectorCodePoints, maxCombinatorsPerSelector, maxFunctionDepth } =
  semanticCssLimits

/** Throws a `SelectorRefusal`, which refuses the whole rule. */
export function compileSelectorList(
  list: CssNode | null | undefined,
  text: string,
): CompiledSelector[] {
  if (!list) refuse('Missing selector.')
  if (Array.from(text).length > maxSelectorCodePoints) refuse('Selector is too long.', true)
  if (list?.type !== 'SelectorList') return refuse('Expected a SelectorList AST.')
  return compileList(list, 0)
}

function compileList({ children }: SelectorList, depth: number): CompiledSelector[] {
  const selectors = children.toArray()
  if (selectors.length === 0 || selectors.length > maxSelectorsPerRule) {
    refuse('Selector list has an unsupported number of selectors.', selectors.length > 0)
  }
  return selectors.map((selector) => compileSemanticSelector(selector as Selector, depth))
}

export function compileSemanticSelector({ children }: Selector, depth: number): CompiledSelector {
  const compounds: SimpleSelector[][] = []
  const combinators: Combinator[] = []
  let compound: SimpleSelector[] = []
  const close = () => {
    checkCompound(compound)
    compounds.push(compound)
    compound = []
  }
  for (const part of children.toArray()) {
    if (part.type !== 'Combinator') {
      compound.push(validateSemanticSelector(part, depth))
      continue
    }
    const name = /^\s+$/.test(part.name) ? ' ' : part.name
    if (compound.length === 0 || ![' ', '>', '+', '~'].includes(name)) {
      refuse('Unsupported or misplaced combinator.')
    }
    close()
    combinators.push(name as Combinator)
    if (combinators.length > maxCombinatorsPerSelector) {
      refuse('Selector has too many combinators.', true)
    }
  }
  if (compound.length === 0) refuse('Selector cannot end with a combinator.')
  close()
  return { compounds, combinators, specificity: addUp(compounds.flat().map(specificityOf)) }
}

/** One simple selector as the parser gives it. */
export function validateSemanticSelector(part: CssNode, depth: number): SimpleSelector {
  switch (part.type) {
    case 'TypeSelector': {
      const name = decodeEscapes(part.name)
      if (name === '*') return { type: 'universal' }
      if (!Object.hasOwn(kinds, name)) refuse(`Unknown semantic element ${name}.`)
      return { type: 'kind', kind: name as SemanticNodeKind }
    }
    case 'IdSelector':
      return { type: 'id', value: decodeEscapes(part.name) }
    case 'AttributeSelector': {
      const name = decodeEscapes(part.name.name)
      if (name !== 'id' && name !== 'role' && !knownAttributes.has(name)) {
        refuse(`Unknown semantic attribute ${name}.`)
      }
      if (part.flags) refuse('Attribute selector flags are not supported.')
      const { matcher, value } = part
      if (matcher && !['=', '~=', '^=', '*='].includes(matcher)) {
        refuse(`Unsupported attribute matcher ${matcher}.`)
      }
      if (!matcher !== !value) {
        refuse('Attribute selector matcher and value must be used together.')
      }
      if (!value) return { type: 'attribute', name }
      const text = value.type === 'String' ? value.value : decodeEscapes(value.name)
      return { type: 'attribute', name, matcher: matcher as Matcher, value: text }
    }
    case 'PseudoClassSelector':
      return pseudoClass(decodeEscapes(part.name), part.children, depth)
    case 'ClassSelector':
      return refuse('Custom class selectors are not supported.')
    case 'PseudoElementSelector':
      return refuse('Pseudo-elements are not supported.')
    default:
      return refuse(`Unsupported selector node ${part.type}.`)
  }
}

function pseudoClass(name: string, given: List<CssNode> | null, depth: number): SimpleSelector {
  const argument = given?.first
  if (['root', 'first-child', 'last-child', 'only-child'].includes(name)) {
    if (given) refuse(`:${name} does not accept arguments.`)
    return { type: 'position', name }
  }
  if (['is', 'where', 'not'].includes(name)) {
    if (given?.size !== 1 || argument?.type !== 'SelectorList') {
      return refuse(`:${name} requires a selector list.`)
    }
    if (depth >= maxFunctionDepth) refuse('Selector function nesting is too deep.', true)
    return { type: 'list', name, selectors: compileList(argument, depth + 1) }
  }
  if (name !== 'nth-child' && name !== 'nth-of-type') {
    return refuse(`Unsupported pseudo-class :${name}.`)
  }
  if (given?.size !== 1 || argument?.type !== 'Nth') {
    return refuse(`:${name} requires one An+B expression.`)
  }
  if (argument.selector) refuse(`:${name} does not accept an of selector.`)
  const { nth } = argument
  if (nth.type === 'Identifier') {
    const word = nth.name.toLowerCase()
    if (word !== 'odd' && word !== 'even') refuse(`Unsupported :${name} expression.`)
    return { type: 'nth', name, a: 2, b: word === 'odd' ? 1 : 0 }
  }
  const [a, b] = [Number(nth.a ?? 0), Number(nth.b ?? 0)]
  if (!Number.isInteger(a) || !Number.isInteger(b)) refuse(`Invalid :${name} expression.`)
  return { type: 'nth', name, a, b }
}

/** What no node could ever match is a mistake. */
function checkCompound(compound: readonly SimpleSelector[]): void {
  const [own, second] = compound.flatMap((part) => (part.type === 'kind' ? part.kind : []))
  if (second) refuse('A compound selector can contain only one type selector.')
  for (const part of compound) {
    if (part.type !== 'attribute' || part.name === 'id') continue
    if (part.name === 'role') {
      const roles = own ? (kinds[own]?.roles ?? []) : [...knownRoles]
      if (!isRoleInReach(part, roles)) refuse('Selector uses an unknown role.')
    } else if (own && !kinds[own]?.attributes?.includes(part.name)) {
      refuse(`Attribute ${part.name} is not available on ${own}.`)
    }
  }
}

function isRoleInReach(
  { matcher, value = '' }: { matcher?: Matcher; value?: string },
  roles: readonly string[],
): boolean {
  if (!matcher) return roles.length > 0
  if (matcher === '=') {
    const words = value.split(/\s+/).filter(Boolean)
    return words.length > 0 && words.every((word) => roles.includes(word))
  }
  return roles.some((role) => matchesText(role, matcher, value))
}

function matchesText(actual: string, matcher: Matcher | undefined, wanted: string): boolean {
  if (!matcher) return true
  if (matcher === '=') return actual === wanted
  if (wanted === '') return false
  if (matcher === '~=') return actual.split(/\s+/).includes(wanted)
  return matcher === '^=' ? actual.startsWith(wanted) : actual.includes(wanted)
}

const addUp = (parts: readonly Specificity[]): Specificity =>
  parts.reduce<Specificity>(([a, b, c], [x, y, z]) => [a + x, b + y, c + z], [0, 0, 0])

export function compareSpecificity(one: Specificity, other: Specificity): number {
  return one[0] - other[0] || one[1] - other[1] || one[2] - other[2]
}

function specificityOf(part: SimpleSelector): Specificity {
  if (part.type === 'universal') return [0, 0, 0]
  if (part.type === 'kind') return [0, 0, 1]
  if (part.type === 'id') return [1, 0, 0]
  if (part.type !== 'list') return [0, 1, 0]
  if (part.name === 'where') return [0, 0, 0]
  return part.selectors
    .map(({ specificity }) => specificity)
    .reduce((most, one) => (compareSpecificity(one, most) > 0 ? one : most))
}

/** A node in its place; siblings are those of the tree as built. */
export interface PlacedNode {
  node: SemanticNode
  parent: PlacedNode | null
  siblings: readonly PlacedNode[]
  /** Among its siblings. */
  index: number
}

export function matchesSelector(selector: CompiledSelector, place: PlacedNode): boolean {
  return matchesUpTo(selector, selector.compounds.length - 1, place, [])
}

/** Many ways may lead to the same place: what has failed there isn't tried again. */
function matchesUpTo(
  selector: CompiledSelector,
  last: number,
  place: PlacedNode,
  failed: Set<PlacedNode>[],
): boolean {
  const here = (failed[last] ??= new Set())
  if (here.has(place)) return false
  const isMatch =
    selector.compounds[last]!.every((part) => matchesPart(part, place)) &&
    (last === 0 ||
      isCombined(selector.combinators[last - 1], place, (other) =>
        matchesUpTo(selector, last - 1, other, failed),
      ))
  if (!isMatch) here.add(place)
  return isMatch
}

function isCombined(
  combinator: string | undefined,
  place: PlacedNode,
  matches: (other: PlacedNode) => boolean,
): boolean {
  switch (combinator) {
    case '>':
      return place.parent !== null && matches(place.parent)
    case '+':
      return place.index > 0 && matches(place.siblings[place.index - 1]!)
    case '~':
      return place.siblings.slice(0, place.index).some(matches)
    default: {
      for (let above = place.parent; above; above = above.parent) if (matches(above)) return true
      return false
    }
  }
}

function matchesPart(part: SimpleSelector, place: PlacedNode): boolean {
  const { node } = place
  switch (part.type) {
    case 'universal':
      return true
    case 'kind':
      return node.kind === part.kind
    case 'id':
      return node.id === part.value
    case 'attribute': {
      const actual = attributeOf(node, part.name)
      return actual !== undefined && matchesText(actual, part.matcher, part.value ?? '')
    }
    case 'list': {
      const isMatched = part.selectors.some((selector) => matchesSelector(selector, place))
      return part.name === 'not' ? !isMatched : isMatched
    }
    case 'position':
      return standsAt(part.name, place)
    default:
      return isNth(part, place)
  }
}

function attributeOf(node: SemanticNode, name: string): string | undefined {
  if (name === 'id') return node.id
  if (name === 'role') return node.roles.join(' ') || undefined
  return node.attributes[name]
}

function standsAt(name: string, { node, parent, siblings, index }: PlacedNode): boolean {
  if (!parent) return name === 'root' && node.kind === 'resume'
  const isFirst = index === 0
  const isLast = index === siblings.length - 1
  if (name === 'first-child') return isFirst
  if (name === 'last-child') return isLast
  return name === 'only-child' && isFirst && isLast
}

function isNth(
  { name, a, b }: { name: string; a: number; b: number },
  { node, parent, siblings, index }: PlacedNode,
): boolean {
  if (!parent) return false
  const before = siblings.slice(0, index)
  const counted =
    name === 'nth-of-type' ? before.filter((other) => other.node.kind === node.kind) : before
  const steps = (counted.length + 1 - b) / a
  return a === 0 ? counted.length + 1 === b : Number.isInteger(steps) && steps >= 0
}
