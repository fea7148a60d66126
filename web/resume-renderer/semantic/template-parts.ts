import type { ResumeDocument } from '@/web/model/resume/document'
import type { NodeMatcher, PartNode, PartOwner, PartToken, TemplateManifest } from './manifest'
import { nodeKeys, type SemanticNode, semanticNode } from './node'
import { resolveSection } from './shown-content'

/** Where a node stands in the tree as it was before parts came in. */
interface Place {
  parent?: SemanticNode
  grandparent?: SemanticNode
  /** The section that the node is or lies in. */
  section?: SemanticNode
  isLast: boolean
}

const isListed = (list: readonly string[], value: string | undefined): boolean =>
  value !== undefined && list.includes(value)

/** Roles within an experience get no parts of their own. */
function standsInSection(node: SemanticNode, { parent, grandparent }: Place): boolean {
  if (node.kind === 'item') return parent?.kind === 'section-items'
  if (node.kind === 'item-header') return grandparent?.kind === 'section-items'
  return true
}

function isOwner(
  owner: PartOwner,
  node: SemanticNode,
  place: Place,
  document: ResumeDocument,
): boolean {
  const { section } = place
  if (node.kind !== owner.kind || !standsInSection(node, place)) return false
  if (owner.region && node.attributes.region !== owner.region) return false
  if (owner.placement && section?.attributes.placement !== owner.placement) return false
  if (owner.sectionTypes && !isListed(owner.sectionTypes, section?.attributes.type)) return false
  if (owner.last && !place.isLast) return false
  if (!owner.singleColumn) return true
  const columns = section?.id && resolveSection(document, section.id)?.columns
  return columns === 1 && section?.attributes.placement === 'main'
}

/** The tree with the parts that the template draws around the content; no key changes. */
export function applyTemplateParts(
  node: SemanticNode,
  manifest: TemplateManifest,
  document: ResumeDocument,
  place: Place = { isLast: true },
): SemanticNode {
  const section = node.kind === 'section' ? node : place.section
  const children = node.children.map((child, index) =>
    applyTemplateParts(child, manifest, document, {
      parent: node,
      grandparent: place.parent,
      section,
      isLast: index === node.children.length - 1,
    }),
  )
  const parts = manifest.parts.filter((part) =>
    isOwner(part.owner, node, { ...place, section }, document),
  )
  if (parts.length === 0) return { ...node, children }

  const isNode = (part: PartNode | PartToken): part is PartNode => 'name' in part
  const nodes = parts.filter(isNode)
  const tokens = parts.flatMap((part) => (isNode(part) ? [] : part.token))
  const attributes =
    tokens.length > 0
      ? { ...node.attributes, part: [node.attributes.part, ...tokens].filter(Boolean).join(' ') }
      : node.attributes
  const type = section?.attributes.type
  const lifted = nodes
    .filter((part) => part.fromItemHeader)
    .reduce((list, part) => liftFromItemHeader(list, part, type), children)
  return { ...node, attributes, children: routeIntoParts(lifted, nodes, node.key, type) }
}

const matches = (matcher: NodeMatcher, node: SemanticNode, sectionType?: string): boolean =>
  node.kind === matcher.kind &&
  (!matcher.name || matcher.name === node.attributes.name || matcher.name === node.id) &&
  (!matcher.sectionTypes || isListed(matcher.sectionTypes, sectionType))

const takes = (part: PartNode, node: SemanticNode, sectionType?: string): boolean =>
  part.take === 'all' || Boolean(part.take?.some((matcher) => matches(matcher, node, sectionType)))

function liftFromItemHeader(
  children: readonly SemanticNode[],
  part: PartNode,
  sectionType?: string,
): SemanticNode[] {
  return children.flatMap((child) => {
    if (child.kind !== 'item-header') return child
    const lifted = child.children.filter((node) => takes(part, node, sectionType))
    const kept = child.children.filter((node) => !lifted.includes(node))
    return [{ ...child, children: kept }, ...lifted]
  })
}

function routeIntoParts(
  children: readonly SemanticNode[],
  parts: readonly PartNode[],
  parentKey: string,
  sectionType: string | undefined,
  inside?: string,
): SemanticNode[] {
  let remaining = [...children]
  const placed = parts
    .filter((part) => part.inside === inside)
    .map((part) => {
      const taken = remaining.filter((node) => takes(part, node, sectionType))
      remaining = remaining.filter((node) => !taken.includes(node))
      const key = nodeKeys.templatePart(parentKey, part.name)
      const node = semanticNode('template-part', key, {
        attributes: { name: part.name },
        roles: ['decoration'],
        children: routeIntoParts(taken, parts, key, sectionType, part.name),
      })
      return { at: part.at, node }
    })
  const nodesAt = (isHere: (at: PartNode['at']) => boolean) =>
    placed.filter(({ at }) => isHere(at)).map(({ node }) => node)
  return [
    ...nodesAt((at) => at === 'start'),
    ...remaining.flatMap((child) => [
      ...nodesAt(
        (at) => typeof at === 'object' && 'before' in at && matches(at.before, child, sectionType),
      ),
      child,
      ...nodesAt(
        (at) => typeof at === 'object' && 'after' in at && matches(at.after, child, sectionType),
      ),
    ]),
    ...nodesAt((at) => at === 'end'),
  ]
}

/** Fields that are printed as one text. */
interface Combination {
  name: string
  fields: readonly string[]
  /** The text has no element but its parent's. */
  drawnByParent?: boolean
}

const partCombinations: Record<string, Record<string, Combination[]>> = {
  'inline-item-header-leading': {
    experience: [{ name: 'experience-position-location', fields: ['position', 'location'] }],
    education: [{ name: 'education-area-degree', fields: ['area', 'degree'] }],
  },
  'education-grade-row': {
    education: [
      { name: 'education-grade-location', fields: ['grade', 'location'], drawnByParent: true },
    ],
  },
}

const headerCombinations: Record<string, Combination[]> = {
  experience: [
    { name: 'experience-location', fields: ['location'] },
    { name: 'experience-period', fields: ['period'] },
  ],
  education: [
    { name: 'education-degree-grade', fields: ['degree', 'grade'] },
    { name: 'education-location-period', fields: ['location', 'period'] },
  ],
}

export function applyCombinedTexts(
  node: SemanticNode,
  manifest: TemplateManifest,
  sectionType?: string,
): SemanticNode {
  const type = node.kind === 'section' ? node.attributes.type : sectionType
  const children = node.children.map((child) => applyCombinedTexts(child, manifest, type))
  const combinations = combinationsOf(node, manifest, type)
  return {
    ...node,
    children: combinations.reduce((list, each) => combineFields(list, each, node.key), children),
  }
}

function combinationsOf(
  node: SemanticNode,
  manifest: TemplateManifest,
  type: string | undefined,
): Combination[] {
  if (!type) return []
  if (node.kind === 'template-part') {
    return partCombinations[node.attributes.name ?? '']?.[type] ?? []
  }
  const isJoined = node.kind === 'item-header' && !manifest.separateHeaderFields
  return (isJoined && headerCombinations[type]) || []
}

function combineFields(
  children: readonly SemanticNode[],
  { name, fields, drawnByParent }: Combination,
  parentKey: string,
): SemanticNode[] {
  const isCombined = (node: SemanticNode) =>
    node.kind === 'field' && isListed(fields, node.attributes.name)
  const combined = children.filter(isCombined)
  if (combined.length === 0) return [...children]
  const text = semanticNode('combined-text', nodeKeys.combinedText(parentKey, name), {
    attributes: drawnByParent ? { name, owner: 'parent' } : { name },
    children: combined,
  })
  return children.flatMap((child) => {
    if (child === combined[0]) return text
    return isCombined(child) ? [] : child
  })
}
