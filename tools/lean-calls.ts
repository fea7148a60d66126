import type { Plugin } from 'vite'

const SERVER_ONLY = ['query', 'body', 'form', 'heavy']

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

interface Import extends Node {
  specifiers: { local: { name: string } }[]
}

const isImport = (node: Node): node is Import => node.type === 'ImportDeclaration'

/** As long as before, so that every other place in the file stays where it was. */
const replaced = (code: string, { start, end }: Node, by = '') =>
  code.slice(0, start) + by.padEnd(end - start) + code.slice(end)

/** What nothing in the file names any more would still draw its module into the files of all pages. */
function withoutIdleImports(code: string, imports: Import[]): string {
  const rest = imports.reduce((text, declaration) => replaced(text, declaration), code)
  const isIdle = ({ specifiers }: Import) =>
    specifiers.length > 0 &&
    specifiers.every(({ local }) => !new RegExp(`\\b${local.name}\\b`).test(rest))
  return imports.filter(isIdle).reduce((text, declaration) => replaced(text, declaration), code)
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
      const nodes = [...nodesIn(this.parse(code))]
      const lean = withoutIdleImports(
        nodes.flatMap(serverOnly).reduce((text, schema) => replaced(text, schema, '0'), code),
        nodes.filter(isImport),
      )
      return { code: lean, map: null, moduleSideEffects: false }
    },
  },
})
