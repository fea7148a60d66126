import { type AnyNode, isTag, isText } from 'domhandler'
import { strFromU8, unzipSync } from 'fflate'
import { parseDocument } from 'htmlparser2'
import { findPeriod } from './period'
import { linesOfText, type TextLine } from './text-line'

/** A page of text takes some ten thousand bytes, however many pictures lie beside it. */
const MOST_BYTES = 8_000_000
const PARTS = /^word\/(header\d*|document)\.xml$/

/** Left out: what was deleted, field codes, and older copies of the shapes that newer ones repeat. */
const SKIPPED = new Set(['w:del', 'w:instrText', 'mc:Fallback', 'w:pPr', 'w:rPr'])

const childrenOf = (node: AnyNode): AnyNode[] => ('children' in node ? node.children : [])
const isNamed = (node: AnyNode, name: string) => isTag(node) && node.name === name
const childNamed = (node: AnyNode | undefined, name: string) =>
  node && childrenOf(node).find((child) => isNamed(child, name))

/** The text of a paragraph, without that of the boxes anchored in it. */
function textOf(node: AnyNode): string {
  if (isText(node)) return node.data
  if (!isTag(node) || SKIPPED.has(node.name) || node.name === 'w:txbxContent') return ''
  if (node.name === 'w:tab') return '\t'
  if (node.name === 'w:br' || node.name === 'w:cr') return '\n'
  // Layout between the elements is none of the text.
  const inside = node.name === 'w:t' ? node.children : node.children.filter(isTag)
  return inside.map(textOf).join('')
}

const boxesIn = (node: AnyNode): AnyNode[] => {
  if (!isTag(node) || SKIPPED.has(node.name)) return []
  return node.name === 'w:txbxContent' ? [node] : node.children.flatMap(boxesIn)
}

const valueOf = (node: AnyNode | undefined): string =>
  node && isTag(node) ? (node.attribs['w:val'] ?? '') : ''

/** How a paragraph's first letters look, as far as the paragraph itself tells. */
function looksOf(paragraph: AnyNode): Pick<TextLine, 'size' | 'look'> {
  const style = valueOf(childNamed(childNamed(paragraph, 'w:pPr'), 'w:pStyle'))
  const letters = childNamed(childNamed(paragraph, 'w:r'), 'w:rPr')
  const bold = childNamed(letters, 'w:b')
  const isBold = bold !== undefined && !['0', 'false'].includes(valueOf(bold))
  return {
    size: Number(valueOf(childNamed(letters, 'w:sz'))) / 2 || 0,
    look: `${style}${isBold ? ' bold' : ''}`,
  }
}

function linesOfParagraph(paragraph: AnyNode): TextLine[] {
  const text = textOf(paragraph)
  const isListed = childNamed(childNamed(paragraph, 'w:pPr'), 'w:numPr') !== undefined
  // Some templates put bullets before employers, too.
  const isItem = isListed && !findPeriod(text)
  return [
    ...linesOfText(text, { ...looksOf(paragraph), isItem }),
    ...boxesIn(paragraph).flatMap(linesOfNode),
  ]
}

/** Headings of a form's rows are often written downwards, one letter below the other. */
function uprightIn(cell: TextLine[]): TextLine[] {
  const [first] = cell
  const isUpright = cell.length > 1 && cell.every(({ text }) => /^\p{Script=Han}$/u.test(text))
  return isUpright ? [{ ...first!, text: cell.map(({ text }) => text).join('') }] : cell
}

/** Short cells stand beside each other, longer ones come one after another. */
function linesOfRow(row: AnyNode): TextLine[] {
  const cells = childrenOf(row)
    .filter((cell) => isNamed(cell, 'w:tc'))
    .map((cell) => uprightIn(linesOfNode(cell)))
    .filter((lines) => lines.length > 0)
  const areShort = cells.length > 0 && cells.every((lines) => lines.length === 1)
  const lines = cells.flat()
  return areShort ? [{ ...lines[0]!, text: lines.map(({ text }) => text).join('\t') }] : lines
}

function linesOfNode(node: AnyNode): TextLine[] {
  if (isTag(node) && SKIPPED.has(node.name)) return []
  if (isNamed(node, 'w:p')) return linesOfParagraph(node)
  if (isNamed(node, 'w:tr')) return linesOfRow(node)
  return childrenOf(node).flatMap(linesOfNode)
}

/** A Word file's lines in the order of its paragraphs, text boxes and tables in their places. */
export function linesOfDocx(bytes: Uint8Array): TextLine[] {
  let size = 0
  const parts = unzipSync(bytes, {
    filter: ({ name, originalSize }) => {
      if (!PARTS.test(name)) return false
      size += originalSize
      if (size > MOST_BYTES) throw new Error('The document is too large')
      return true
    },
  })
  if (!parts['word/document.xml']) throw new Error('No document in the file')
  return Object.keys(parts)
    .toSorted((a, b) => Number(a.includes('document')) - Number(b.includes('document')))
    .flatMap((name) => linesOfNode(parseDocument(strFromU8(parts[name]!), { xmlMode: true })))
}
