import type { Plugin } from 'vite'

const SERVER_ONLY = ['query', 'body', 'form']

interface Node {
  type: string
  start: number
  end: number
}
interface Property extends Node {
  key: { name?: string }
  value: Node
  shorthand?: boolean
}

function* nodesIn(value: unknown): Generator<Node> {
  if (typeof value !== 'object' || value === null) return
  if ('type' in value && 'start' in value) yield value as Node
  for (const member of Object.values(value)) yield* nodesIn(member)
}

/** The schemas of a declared call that only the server reads. */
function serverOnly(node: Node): Node[] {
  const { properties = [] } = node as Node & { properties?: Property[] }
  const names = properties.map(({ key }) => key?.name)
  if (node.type !== 'ObjectExpression' || !names.includes('method')) return []
  return properties
    .filter(({ key, shorthand }) => !shorthand && SERVER_ONLY.includes(key?.name ?? ''))
    .map(({ value }) => value)
}

/**
 * What a call takes is checked by the server alone, so pages are built without those schemas: a form
 * of the profile's size would otherwise come along with every list.
 */
export const leanCalls = (): Plugin => ({
  name: 'lean-calls',
  apply: 'build',
  transform: {
    order: 'post',
    filter: { id: /\/web\/model\/.*\.ts$/ },
    handler(code, id) {
      if (!id.includes('/web/model/calls/')) return { moduleSideEffects: false }
      let lean = code
      for (const { start, end } of [...nodesIn(this.parse(code))].flatMap(serverOnly)) {
        // As long as before, so that every other place in the file stays where it was.
        lean = lean.slice(0, start) + '0'.padEnd(end - start) + lean.slice(end)
      }
      return { code: lean, map: null, moduleSideEffects: false }
    },
  },
})
