import { expect, test } from 'vitest'
import { takeSnapshot } from './page-snapshot'

const node = (id: number, role: string, name?: string, childIds: number[] = []) => ({
  nodeId: String(id),
  childIds: childIds.map(String),
  ignored: false,
  backendDOMNodeId: id,
  role: { type: 'role', value: role },
  ...(name && { name: { type: 'computedString', value: name } }),
})

/** A form in which each field stands in a paragraph, as the browser lists it: level by level. */
function longForm(fields: number) {
  const places = Array.from({ length: fields }, (_, at) => at + 2)
  return [
    node(1, 'form', '', places),
    ...places.map((id) => node(id, 'paragraph', '', [id + 10_000])),
    ...places.map((id) => node(id + 10_000, 'textbox', `字段 ${id - 1}`)),
  ]
}
const read = (fields: number, start?: number) => {
  const parts = { refPrefix: 'tab:e1', passwords: new Set<number>(), start }
  const { text, nodes } = takeSnapshot(longForm(fields), parts)
  const lines = text.split('\n')
  return { lines, nodes, fields: lines.filter((line) => line.includes('textbox')) }
}

test('a node is one line, and its place in the list names what can be acted on', () => {
  const { lines, nodes } = read(1)
  expect(lines).toEqual([
    '{"role":"form","properties":[]}',
    '{"role":"paragraph","properties":[]}',
    '{"ref":"tab:e1_3","role":"textbox","name":"字段 1","properties":[]}',
  ])
  expect([...nodes]).toEqual([['tab:e1_3', 10_002]])
})

test('of a long page an agent gets what it can use, from where the page is scrolled to', () => {
  const { lines, fields } = read(400)
  expect([lines.length, lines.at(-1), fields.length]).toEqual([601, '页面较长，请分区处理。', 400])
  const further = read(1000, 10_502)
  expect(further.fields[0]).toContain('"字段 401"')
  expect(further.nodes.size).toBe(600)
})
