import { type ChildNode, type Element, isTag, type ParentNode } from 'domhandler'
import {
  nodeKeys,
  type SemanticNode,
  semanticNode,
  type SemanticNodeKey,
} from '@/web/resume-renderer/semantic/node'
import { richKindOfElement } from './elements'
import type { Direction } from './normalize'

const KEY_ATTRIBUTE = 'data-resume-semantic-node-key'

interface RichKeys {
  /** None for markup without a meaning of its own. */
  own: SemanticNodeKey | null
  /** Below which the element's children are keyed. */
  inner: SemanticNodeKey
}

/** Keys of the element at this place among its parent's elements. */
function keysOfElement(parent: SemanticNodeKey, element: Element, index: number): RichKeys {
  const kind = richKindOfElement(element)
  if (!kind)
    return { own: null, inner: nodeKeys.richTextNode(parent, `html-${element.name}`, index) }
  const own = nodeKeys.richTextNode(parent, kind, index)
  return { own, inner: kind === 'list-item' ? listItemKeys(own).content : own }
}

export const listItemKeys = (item: SemanticNodeKey) => ({
  marker: nodeKeys.richTextNode(item, 'list-marker', 0),
  content: nodeKeys.richTextNode(item, 'list-item-content', 0),
})

export function buildRichNodes(
  parent: SemanticNodeKey,
  children: readonly ChildNode[],
  direction: Direction,
): SemanticNode[] {
  return children.filter(isTag).flatMap((element, index) => {
    const { own, inner } = keysOfElement(parent, element, index)
    const nodes = buildRichNodes(inner, element.children, direction)
    return own ? [richNode(element, own, nodes, direction)] : nodes
  })
}

function richNode(
  element: Element,
  key: SemanticNodeKey,
  children: SemanticNode[],
  direction: Direction,
): SemanticNode {
  const kind = richKindOfElement(element)!
  if (kind === 'rich-heading') {
    return semanticNode(kind, key, { attributes: { level: element.name.slice(1) }, children })
  }
  if (kind === 'link') return semanticNode(kind, key, { roles: ['structured-link'], children })
  if (kind !== 'list-item') return semanticNode(kind, key, { children })
  const keys = listItemKeys(key)
  const marker = semanticNode('list-marker', keys.marker, { roles: ['decoration'] })
  const content = semanticNode('list-item-content', keys.content, {
    attributes: { direction },
    children,
  })
  return semanticNode(kind, key, {
    children: direction === 'rtl' ? [content, marker] : [marker, content],
  })
}

export const richNodeKeyOfElement = (element: Element): SemanticNodeKey | null =>
  element.attribs[KEY_ATTRIBUTE] ?? null

/** Drops what is hidden and follows the stylesheet where it moved something. */
type OrderByRenderedKeys = <Value>(
  entries: readonly { nodeKey: SemanticNodeKey; value: Value }[],
) => Value[]

/**
 * Writes its key on every element that is a node, and brings the children into the order of the
 * render tree, without those that it hides. The keys come first: they count the places as written.
 */
export function applyRenderedRichOrder(
  parent: ParentNode,
  key: SemanticNodeKey,
  orderByRenderedKeys: OrderByRenderedKeys,
): void {
  const nodes: { nodeKey: SemanticNodeKey; value: Element }[] = []
  for (const [index, element] of parent.children.filter(isTag).entries()) {
    const { own, inner } = keysOfElement(key, element, index)
    if (own) {
      element.attribs[KEY_ATTRIBUTE] = own
      nodes.push({ nodeKey: own, value: element })
    }
    applyRenderedRichOrder(element, inner, orderByRenderedKeys)
  }
  const shown = orderByRenderedKeys(nodes)
  parent.children = parent.children.flatMap((child): ChildNode | [] =>
    isTag(child) && richNodeKeyOfElement(child) ? (shown.shift() ?? []) : child,
  )
}
