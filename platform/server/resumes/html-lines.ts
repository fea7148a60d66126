import { type AnyNode, type Element, isTag, isText } from 'domhandler'
import { parseDocument } from 'htmlparser2'
import { findPeriod } from './period'
import { linesOfText, type TextLine } from './text-line'

/** What a page is worked with is none of its text. */
const SKIPPED = new Set(
  'head style script template xml noscript nav button select input svg'.split(' '),
)
const BLOCKS = new Set(
  'address article aside blockquote body center dd div dl dt footer form h1 h2 h3 h4 h5 h6 header html li main ol p pre section table tbody tfoot thead tr ul'.split(
    ' ',
  ),
)

const textOf = (node: AnyNode): string =>
  isText(node) ? node.data : 'children' in node ? node.children.map(textOf).join(' ') : ''
const isBlank = (node: AnyNode) => textOf(node).trim() === ''

/** When a page was printed, and by whom: of a footer only contacts are kept. */
const isImprint = (node: Element) => node.name === 'footer' && !/@|1[3-9]\d{9}/.test(textOf(node))
const isHidden = ({ attribs }: Element) =>
  'hidden' in attribs || /display:\s*none/.test(attribs['style'] ?? '')

const isInline = (node: AnyNode): node is Element =>
  isTag(node) && !BLOCKS.has(node.name) && !/^(td|th|br)$/.test(node.name)
/** Editors set every few letters into an element of their own, which tells its look or language. */
const isOfEditor = ({ attribs }: Element) => 'style' in attribs || 'lang' in attribs

/** Elements in a row with no words between them stand apart on the page, as its style sheet says. */
function areApart(block: Element): boolean {
  const inside = block.children.filter((child) => !isBlank(child))
  return inside.length > 1 && inside.every((child) => isInline(child) && !isOfEditor(child))
}

/** "2022.09-" above "2026.06" in one cell is one period. */
const isPeriod = (cell: Element) => findPeriod(textOf(cell).trim())?.rest === ''

/** Web pages and what some editors save as Word files. */
export function linesOfHtml(html: string): TextLine[] {
  const lines: TextLine[] = []
  let text = ''
  let looks: Partial<TextLine> = {}
  const end = () => {
    lines.push(...linesOfText(text, looks))
    text = ''
  }
  const readBlock = (block: Element) => {
    const outer = looks
    // An answer stands beside its question.
    if (block.name !== 'dd' || !text.endsWith('\t')) end()
    looks = { isItem: block.name === 'li', look: /^h\d$/.test(block.name) ? block.name : '' }
    const gap = areApart(block) ? '\t' : ''
    for (const child of block.children) {
      read(child)
      if (!isBlank(child)) text += gap
    }
    if (block.name === 'dt') text += '\t'
    else end()
    looks = outer
  }
  const read = (node: AnyNode): void => {
    if (isText(node)) text += node.data.replace(/[ \t\r\n]+/g, ' ')
    if (!isTag(node) || SKIPPED.has(node.name) || isHidden(node) || isImprint(node)) return
    const isCell = node.name === 'td' || node.name === 'th'
    if (node.name === 'br') end()
    else if (BLOCKS.has(node.name)) readBlock(node)
    else if (isCell && isPeriod(node)) text += textOf(node).replace(/\s+/g, ' ')
    else node.children.forEach(read)
    if (isCell) text += '\t'
  }
  parseDocument(html).children.forEach(read)
  end()
  return lines
}
