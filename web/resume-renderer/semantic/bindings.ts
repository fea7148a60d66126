import type { SemanticNodeKind } from './catalogue'
import type { PartNode, TemplateManifest } from './manifest'
import type { SemanticNode, SemanticNodeKey } from './node'

/** The element that draws a node, or the node in whose element it is drawn. */
type NodeBinding =
  | { primitive: 'Document' | 'Page' | 'View' | 'Text' | 'Link' | 'Image' | 'Svg' }
  | { aliasOf: SemanticNodeKey }

const boxes: readonly SemanticNodeKind[] = [
  'region',
  'header',
  'contact-list',
  'section',
  'section-items',
  'item',
  'item-header',
  'level',
  'blockquote',
  'list',
  'list-item',
  'list-item-content',
  'horizontal-rule',
]

const holds = (node: SemanticNode, kind: SemanticNodeKind): boolean =>
  node.children.some((child) => child.kind === kind)

/** A choice of the template depends on the node around the part. */
function partPrimitive(part: PartNode, parent: SemanticNode | undefined) {
  const { primitive } = part
  if (typeof primitive === 'string') return primitive
  return parent?.roles.includes(primitive.ownerRole) ? primitive.present : primitive.absent
}

function partOf(node: SemanticNode | undefined, { parts }: TemplateManifest): PartNode | undefined {
  if (node?.kind !== 'template-part') return undefined
  return parts.find(
    (part): part is PartNode => 'name' in part && part.name === node.attributes.name,
  )
}

function bindingOf(
  node: SemanticNode,
  parent: SemanticNode | undefined,
  manifest: TemplateManifest,
): NodeBinding | null {
  const own = manifest.drawnAs?.[node.kind]
  if (own) return { primitive: own }
  if (boxes.includes(node.kind)) return { primitive: 'View' }
  switch (node.kind) {
    case 'resume':
      return { primitive: 'Document' }
    case 'page':
      return { primitive: 'Page' }
    case 'picture':
      return { primitive: 'Image' }
    case 'contact-item':
      return { primitive: node.roles.includes('structured-link') ? 'Link' : 'View' }
    case 'section-heading':
      return { primitive: holds(node, 'icon') ? 'View' : 'Text' }
    case 'field':
      return { primitive: holds(node, 'rich-text') ? 'View' : 'Text' }
    case 'icon':
      return { primitive: (node.attributes.type ?? 'icon') === 'icon' ? 'Svg' : 'View' }
    case 'link':
      return linkBinding(parent, manifest)
    case 'combined-text':
      return node.attributes.owner === 'parent' && parent
        ? { aliasOf: parent.key }
        : { primitive: 'Text' }
    case 'rich-text':
      return parent?.kind === 'field' ? { aliasOf: parent.key } : null
    case 'template-part': {
      const part = partOf(node, manifest)
      return part ? { primitive: partPrimitive(part, parent) } : null
    }
    default:
      return { primitive: 'Text' }
  }
}

/** Where the box around a link is the link, the link has no element of its own. */
function linkBinding(parent: SemanticNode | undefined, manifest: TemplateManifest): NodeBinding {
  const part = partOf(parent, manifest)
  const isDrawnByPart =
    part &&
    (typeof part.primitive === 'string' ? part.primitive : part.primitive.present) === 'Link'
  return parent && (parent.kind === 'contact-item' || isDrawnByPart)
    ? { aliasOf: parent.key }
    : { primitive: 'Link' }
}

/** By key; nodes that nothing draws have none. Styles of an alias belong to the node that draws it. */
export function resolveBindings(
  sourceTree: SemanticNode,
  manifest: TemplateManifest,
): ReadonlyMap<SemanticNodeKey, NodeBinding> {
  const bindings = new Map<SemanticNodeKey, NodeBinding>()
  const walk = (node: SemanticNode, parent?: SemanticNode): void => {
    const binding = bindingOf(node, parent, manifest)
    if (binding) bindings.set(node.key, binding)
    for (const child of node.children) walk(child, node)
  }
  walk(sourceTree)
  for (const [key, binding] of bindings) {
    const canonical = 'aliasOf' in binding && bindings.get(binding.aliasOf)
    if ('aliasOf' in binding && !(canonical && 'primitive' in canonical)) bindings.delete(key)
  }
  return bindings
}
