import { z } from 'zod'
import type { PageObservation } from '@/web/model/agent-commands'

export interface PageNode {
  /** Only on what the agent can act on. */
  ref?: string
  role: string
  name: string
  value: string
  /** `required`, `checked` and the like, where they hold. */
  states: string[]
}

export interface PageView {
  url: string
  title: string
  /** As observed; the place among namesakes tells them apart. */
  nodes: PageNode[]
  /** The same in the order of reading, where that is known. */
  ordered?: PageNode[]
}

const Text = z
  .unknown()
  .transform((value) => (['string', 'number'].includes(typeof value) ? String(value) : ''))

const SnapshotLine = z.object({
  ref: z.string().optional(),
  role: Text.optional(),
  name: Text.optional(),
  value: Text.optional(),
  properties: z
    .array(z.object({ name: z.string(), value: z.object({ value: z.unknown() }) }))
    .default([]),
})

const holds = (value: unknown) => value === true || value === 'true' || value === 'mixed'

function readLine(line: string): PageNode {
  let value: unknown
  try {
    value = JSON.parse(line)
  } catch {
    // A remark of the browser, or a last line that was cut off.
    return { role: 'note', name: line.startsWith('{') ? '' : line, value: '', states: [] }
  }
  const node = SnapshotLine.safeParse(value).data
  if (!node) return { role: 'note', name: '', value: '', states: [] }
  return {
    ...(node.ref && { ref: node.ref }),
    role: node.role ?? '',
    name: (node.name ?? '').trim(),
    value: node.value ?? '',
    states: node.properties.filter((one) => holds(one.value.value)).map((one) => one.name),
  }
}

export function readPage({ url, title, snapshot }: PageObservation): PageView {
  return { url, title, nodes: snapshot.split('\n').filter(Boolean).map(readLine) }
}

/** Without the tab's long id: the page has one tab at a time. */
export const shortRef = (ref: string) => ref.slice(ref.lastIndexOf(':') + 1)

function nodeLine({ ref, role, name, value, states }: PageNode): string {
  const parts = [
    ref ? `[${shortRef(ref)}] ${role}` : '-',
    name && (ref ? JSON.stringify(name) : name),
    value && `= ${JSON.stringify(value)}`,
    states.length > 0 && `(${states.join(', ')})`,
  ]
  return parts.filter(Boolean).join(' ')
}

/** One line per node; texts that only repeat a control's name or value are left out. */
export function describePage({ url, title, nodes, ordered = nodes }: PageView): string {
  const lines = [`网址：${url}`, `标题：${title}`]
  let recent: string[] = []
  for (const node of ordered) {
    if (!node.ref && (!node.name || recent.includes(node.name))) continue
    lines.push(nodeLine(node))
    recent = [...recent, node.name, node.value].slice(-6)
  }
  return lines.join('\n')
}

const isLike = (node: PageNode) => (other: PageNode) =>
  other.ref !== undefined && other.role === node.role && other.name === node.name

/**
 * Every action makes the references stale. The same control is found again by its role, its name
 * and its place among its namesakes; a page that now has more or fewer of them leaves doubt.
 */
export function findAgain(node: PageNode, before: PageView, now: PageView): PageNode | undefined {
  const earlier = before.nodes.filter(isLike(node))
  const present = now.nodes.filter(isLike(node))
  return earlier.length === present.length ? present[earlier.indexOf(node)] : undefined
}
