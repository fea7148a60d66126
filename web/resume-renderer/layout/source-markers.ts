import type { HostElement } from '@/web/resume-renderer/drawing/element-tree'
import type { ConversionContext } from './conversion-context'
import { type EngineNode, LIST_ROLES, type SourceMarker } from './engine-nodes'

/** The node with a marker of the résumé node that it shows. */
export function withMarker<Node extends Exclude<EngineNode, string>>(
  { props }: HostElement,
  { nodeKey, listItem }: ConversionContext,
  node: Node,
  box?: number,
): Node {
  const key = props['data-resume-node']
  const own = typeof key === 'string' && key !== ''
  const whole = 'style' in node && node.style.wrap === false
  const file = own
    ? `resume-node:${key}`
    : nodeKey !== undefined
      ? `resume-in:${nodeKey}`
      : listItem
        ? 'resume-list'
        : ''
  if (file === '' && !whole) return node
  const marker: SourceMarker = {
    file,
    line: listItem ? listItem.index + 1 : 1,
    column: listItem ? LIST_ROLES[listItem.role] : 1,
  }
  if (whole) marker.whole = box
  return { ...node, marker }
}
