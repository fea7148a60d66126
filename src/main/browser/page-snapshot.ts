import { z } from 'zod'
import { pickNodes } from './long-page'

export const MOST_LINES = 600
const MOST_CHARACTERS = 65_000
const SECRET = '[密码]'

const Value = z.looseObject({ value: z.unknown().optional() })
const AccessibilityNode = z.object({
  nodeId: z.string(),
  parentId: z.string().optional(),
  childIds: z.array(z.string()).default([]),
  ignored: z.boolean().default(false),
  backendDOMNodeId: z.number().optional(),
  role: Value.optional(),
  name: Value.optional(),
  value: Value.optional(),
  properties: z.array(z.object({ name: z.string(), value: Value })).default([]),
})
type AccessibilityNode = z.infer<typeof AccessibilityNode>

const INTERACTIVE = new Set([
  'textbox',
  'searchbox',
  'combobox',
  'button',
  'link',
  'checkbox',
  'radio',
  'switch',
  'spinbutton',
  'slider',
  'tab',
  'menuitem',
  'listbox',
  'option',
  'treeitem',
])
const SHOWN = new Set(['checked', 'selected', 'disabled', 'required'])

/** Not every browser marks a password field, but all of them show dots for what is in it. */
function isProtected({ role, value, properties }: AccessibilityNode): boolean {
  if (role?.value !== 'textbox') return false
  const isMarked = properties.some(({ name, value: held }) => name === 'protected' && held.value)
  return isMarked || (typeof value?.value === 'string' && /^•+$/.test(value.value))
}

const isInteractive = ({ role }: AccessibilityNode) =>
  typeof role?.value === 'string' && INTERACTIVE.has(role.value)
const speaks = (node: AccessibilityNode) =>
  isInteractive(node) || Boolean(node.name?.value) || Boolean(node.value?.value)

/** Fields whose content nobody else may read, and the texts within them, which repeat it. */
function findSecrets(tree: readonly AccessibilityNode[], passwords: ReadonlySet<number>) {
  const fields = new Set<string>()
  const texts = new Set<string>()
  for (const node of tree) {
    const { nodeId, parentId = '', backendDOMNodeId: domNode } = node
    if (isProtected(node) || (domNode !== undefined && passwords.has(domNode))) fields.add(nodeId)
    else if (fields.has(parentId) || texts.has(parentId)) texts.add(nodeId)
  }
  return { fields, texts }
}

export interface Snapshot {
  text: string
  /** Of the nodes an agent can act on, by their references. */
  nodes: Map<string, number>
}

export interface SnapshotParts {
  refPrefix: string
  /** The DOM nodes of fields that hold passwords. */
  passwords: ReadonlySet<number>
  /** The DOM node at which the user would go on reading. */
  start?: number | undefined
}

/** One line of JSON for each node that a person could notice, in the browser's order. */
export function takeSnapshot(
  given: readonly unknown[],
  { refPrefix, passwords, start }: SnapshotParts,
): Snapshot {
  const tree = given.map((node) => AccessibilityNode.parse(node))
  const secrets = findSecrets(tree, passwords)
  const shown = tree.filter((node) => !node.ignored && node.backendDOMNodeId !== undefined)
  const isLong = shown.length > MOST_LINES
  const told = isLong ? pickNodes(tree, shown, { most: MOST_LINES, start, speaks }) : shown

  const nodes = new Map<string, number>()
  const lines = told.map((node, at) => {
    const { nodeId, role, name, value, properties, backendDOMNodeId } = node
    const ref = isInteractive(node) ? `${refPrefix}_${at + 1}` : undefined
    if (ref) nodes.set(ref, backendDOMNodeId!)
    return JSON.stringify({
      ref,
      role: role?.value,
      name: secrets.texts.has(nodeId) && name?.value ? SECRET : name?.value,
      value: secrets.fields.has(nodeId) ? SECRET : value?.value,
      properties: properties.filter((property) => SHOWN.has(property.name)),
    })
  })
  if (isLong) lines.push('页面较长，请分区处理。')
  return { text: lines.join('\n').slice(0, MOST_CHARACTERS), nodes }
}
