import { z } from 'zod'
import type { PageLink } from './page-link'
import type { PageNode } from './page-snapshot'

const Name = z.object({ value: z.unknown().optional() }).optional()
export const PageTree = z.object({
  nodes: z.array(
    z.object({
      nodeId: z.string(),
      ignored: z.boolean(),
      role: Name,
      name: Name,
      childIds: z.array(z.string()).default([]),
      backendDOMNodeId: z.number().optional(),
    }),
  ),
})
type TreeNode = z.infer<typeof PageTree>['nodes'][number]

const textOf = (name: z.infer<typeof Name>) =>
  typeof name?.value === 'string' ? name.value.trim() : ''

/**
 * An observation lists the page level by level, which tears fields from their texts and lists
 * from their options. Its lines are the tree's visible nodes one for one, so the tree can put
 * them in the order in which a person reads. Answers nothing when the page has changed meanwhile.
 */
export function inReadingOrder(lines: PageNode[], tree: TreeNode[]): PageNode[] | undefined {
  const visible = tree.filter(({ ignored, backendDOMNodeId }) => !ignored && backendDOMNodeId)
  const places = new Map<string, PageNode>()
  for (const [at, line] of lines.entries()) {
    const node = visible[at]
    if (line.role === 'note') continue
    if (!node || textOf(node.role) !== line.role || textOf(node.name) !== line.name)
      return undefined
    places.set(node.nodeId, line)
  }
  const byId = new Map(tree.map((node) => [node.nodeId, node]))
  const ordered: PageNode[] = []
  const rest = tree.slice(0, 1)
  for (let node = rest.pop(); node; node = rest.pop()) {
    const line = places.get(node.nodeId)
    if (line) ordered.push(line)
    rest.push(...node.childIds.flatMap((id) => byId.get(id) ?? []).toReversed())
  }
  const notes = lines.filter(({ role }) => role === 'note')
  return ordered.length === places.size ? [...ordered, ...notes] : undefined
}

export const readTree = async (link: PageLink) =>
  (await link.call(PageTree, 'Accessibility.getFullAXTree')).nodes
