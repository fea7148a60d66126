import { z } from 'zod'

const MOST_LINES = 600
const MOST_CHARACTERS = 65_000
const SECRET = '[密码]'

const Value = z.looseObject({ value: z.unknown().optional() })
export const AccessibilityNode = z.object({
  nodeId: z.string(),
  parentId: z.string().optional(),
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

export interface Snapshot {
  text: string
  /** Of the nodes an agent can act on, by their references. */
  nodes: Map<string, number>
}

/**
 * One line of JSON for each node that a person could notice, in the browser's order. `passwords`
 * are the DOM nodes of fields whose content nobody else may read.
 */
export function takeSnapshot(
  tree: Iterable<unknown>,
  refPrefix: string,
  passwords: ReadonlySet<number>,
): Snapshot {
  const lines: string[] = []
  const nodes = new Map<string, number>()
  const secret = new Set<string>()
  for (const given of tree) {
    const node = AccessibilityNode.parse(given)
    const { nodeId, parentId = '', backendDOMNodeId: domNode, role, name, value } = node
    const isWithinSecret = secret.has(parentId)
    const isSecret = isProtected(node) || (domNode !== undefined && passwords.has(domNode))
    if (isSecret || isWithinSecret) secret.add(nodeId)
    if (node.ignored || domNode === undefined) continue
    if (lines.length === MOST_LINES) {
      lines.push('页面较长，请分区处理。')
      break
    }
    const isInteractive = typeof role?.value === 'string' && INTERACTIVE.has(role.value)
    const ref = isInteractive ? `${refPrefix}_${lines.length + 1}` : undefined
    if (ref) nodes.set(ref, domNode)
    lines.push(
      JSON.stringify({
        ref,
        role: role?.value,
        // A field's content is also the name of the text within it.
        name: isWithinSecret && name?.value ? SECRET : name?.value,
        value: isSecret ? SECRET : value?.value,
        properties: node.properties.filter((property) => SHOWN.has(property.name)),
      }),
    )
  }
  return { text: lines.join('\n').slice(0, MOST_CHARACTERS), nodes }
}
