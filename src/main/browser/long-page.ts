/** As much of an accessibility node as its place in a long page depends on. */
export interface PlacedNode {
  nodeId: string
  childIds: readonly string[]
  backendDOMNodeId?: number | undefined
}

/** The browser lists a page level by level; people read branch by branch. */
function* inReadingOrder<Node extends PlacedNode>(tree: readonly Node[]): Generator<Node> {
  const byId = new Map(tree.map((node) => [node.nodeId, node]))
  const rest = tree.slice(0, 1)
  for (let node = rest.pop(); node; node = rest.pop()) {
    yield node
    rest.push(...node.childIds.flatMap((id) => byId.get(id) ?? []).toReversed())
  }
}

/**
 * The `most` nodes of a page too long to be told whole: those that say something, from the DOM node
 * `start` on, where the reader is. They stay in the order in which they were given.
 */
export function pickNodes<Node extends PlacedNode>(
  tree: readonly Node[],
  shown: readonly Node[],
  { most, start, speaks }: { most: number; start?: number; speaks: (node: Node) => boolean },
): Node[] {
  const left = new Set(shown)
  const ordered = [...inReadingOrder(tree)].filter((node) => left.has(node))
  const from = ordered.findIndex(({ backendDOMNodeId }) => backendDOMNodeId === start)
  const place = start === undefined ? 0 : Math.max(0, from)
  // Nodes that hang on no branch are the last to be chosen.
  const near = new Set([...ordered.slice(place), ...ordered.slice(0, place).toReversed(), ...shown])
  const speaking = [...near].filter(speaks)
  const silent = [...near].filter((node) => !speaks(node))
  const chosen = new Set([...speaking, ...silent].slice(0, most))
  return shown.filter((node) => chosen.has(node))
}
