import type { PageMap, PageMapNode } from '@/web/resume-renderer'

/** The most particular part of the page at a point, in the page's own units. */
export function partAt(
  { nodes }: PageMap,
  page: number,
  x: number,
  y: number,
): PageMapNode | undefined {
  const isHit = (node: PageMapNode) =>
    node.page === page &&
    x >= node.x &&
    x <= node.x + node.width &&
    y >= node.y &&
    y <= node.y + node.height
  const rank = ({ kind }: PageMapNode) => (kind === 'item' ? 0 : 1)
  const area = ({ width, height }: PageMapNode) => width * height
  return nodes.filter(isHit).toSorted((a, b) => rank(a) - rank(b) || area(a) - area(b))[0]
}
