import { getInnerHTML } from 'domutils'
import { expect, it } from 'vitest'
import type { SemanticNode } from '@/web/resume-renderer/semantic/node'
import { applyRenderedRichOrder, buildRichNodes } from './nodes'
import { normalizeRichTextHtml, parseRichText } from './normalize'

it.each([
  ['text <b>bold</b>', '<p>text <b>bold</b></p>'],
  ['<p>a<strong> b </strong>c</p>', '<p>a <strong>b</strong> c</p>'],
  ['<p>a</p> \n <p>b</p>', '<p>a</p><p>b</p>'],
  ['<p data-indent="3">a</p>', '<p data-indent="3" style="margin-left: 54pt">a</p>'],
  ['<p data-indent="9" style="margin-inline-start: 9em">a</p>', '<p data-indent="9">a</p>'],
  ['<ul><li><p data-indent="2">a</p></li></ul>', '<ul><li>a</li></ul>'],
  [
    '<ul><li><p data-resume-whitespace="preserve">a\tb</p></li></ul>',
    '<ul><li><p data-resume-whitespace="preserve">a    b</p></li></ul>',
  ],
  [
    '<p><mark data-color="#000000">a</mark></p>',
    '<p><span data-color="#000000" class="resume-pdf-mark" style="background-color: #000000; color: #ffffff">a</span></p>',
  ],
  ['- a<br>- b', '<p>- a<br>- b</p>'],
  ['<!-- note -->', ''],
])('normalises %s', (html, normalized) => {
  expect(normalizeRichTextHtml(html)).toBe(normalized)
})

it('makes a list of hyphened lines that read from right to left', () => {
  const mark = '&#8207;'
  const html = normalizeRichTextHtml('<p>- أ<br>- <b>ب</b> ج</p><p>- أ<br>ب</p>', 'rtl')
  expect(html).toBe(
    `<ul><li>${mark}&#1571;</li><li>${mark}<b>&#1576;</b> &#1580;</li></ul>` +
      `<p>${mark}- &#1571;<br>&#1576;</p>`,
  )
})

const keysOf = (node: SemanticNode): string[] => [node.key, ...node.children.flatMap(keysOf)]

it('keys what carries meaning by its kind and place', () => {
  const fragment = parseRichText('<div><p>a</p><p>b <b>c</b></p></div><ul><li>d <i>e</i></li></ul>')
  const nodes = buildRichNodes('r', fragment.children, 'ltr')
  expect(nodes.flatMap(keysOf)).toEqual([
    'r/html-div-0/paragraph-0',
    'r/html-div-0/paragraph-1',
    'r/html-div-0/paragraph-1/strong-0',
    'r/list-1',
    'r/list-1/list-item-0',
    'r/list-1/list-item-0/list-marker-0',
    'r/list-1/list-item-0/list-item-content-0',
    'r/list-1/list-item-0/list-item-content-0/emphasis-0',
  ])
})

it('leaves out hidden elements while the others keep their keys', () => {
  const fragment = parseRichText('<p>a</p><p>b</p><p>c</p>')
  applyRenderedRichOrder(fragment, 'r', (entries) =>
    entries.filter(({ nodeKey }) => nodeKey !== 'r/paragraph-1').map(({ value }) => value),
  )
  expect(getInnerHTML(fragment)).toBe(
    '<p data-resume-semantic-node-key="r/paragraph-0">a</p>' +
      '<p data-resume-semantic-node-key="r/paragraph-2">c</p>',
  )
})
