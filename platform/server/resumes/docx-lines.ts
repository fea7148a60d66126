import { type AnyNode, isTag, isText } from 'domhandler'
import { strFromU8, unzipSync } from 'fflate'
import { parseDocument } from 'htmlparser2'
import { findPeriod } from './period'

const MOST_BYTES = 50_000_000
const PARTS = /^word\/(header\d*|document)\.xml$/

/** Left out: what was deleted, field codes, and older copies of the shapes that newer ones repeat. */
const SKIPPED = new Set(['w:del', 'w:instrText', 'mc:Fallback', 'w:pPr', 'w:rPr'])

const childrenOf = (node: AnyNode): AnyNode[] => ('children' in node ? node.children : [])
const isNamed = (node: AnyNode, name: string) => isTag(node) && node.name === name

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

function isListed(paragraph: AnyNode): boolean {
  const looks = childrenOf(paragraph).find((child) => isNamed(child, 'w:pPr'))
  return Boolean(looks && childrenOf(looks).some((look) => isNamed(look, 'w:numPr')))
}

function linesOfParagraph(paragraph: AnyNode): string[] {
  const text = textOf(paragraph)
  // Some templates put bullets before employers, too.
  const bullet = isListed(paragraph) && !findPeriod(text) ? '• ' : ''
  const lines = text.trim() ? `${bullet}${text}`.split('\n') : []
  return [...lines, ...boxesIn(paragraph).flatMap(linesOfNode)]
}

/** Short cells stand beside each other, longer ones come one after another. */
function linesOfRow(row: AnyNode): string[] {
  const cells = childrenOf(row)
    .filter((cell) => isNamed(cell, 'w:tc'))
    .map(linesOfNode)
    .filter((lines) => lines.length > 0)
  return cells.every((lines) => lines.length === 1) ? [cells.flat().join('\t')] : cells.flat()
}

function linesOfNode(node: AnyNode): string[] {
  if (isTag(node) && SKIPPED.has(node.name)) return []
  if (isNamed(node, 'w:p')) return linesOfParagraph(node)
  if (isNamed(node, 'w:tr')) return linesOfRow(node)
  return childrenOf(node).flatMap(linesOfNode)
}

/** A Word file's lines in the order of its paragraphs, text boxes and tables in their places. */
export function linesOfDocx(bytes: Uint8Array): string[] {
  const parts = unzipSync(bytes, {
    filter: ({ name, originalSize }) => PARTS.test(name) && originalSize < MOST_BYTES,
  })
  if (!parts['word/document.xml']) throw new Error('No document in the file')
  return Object.keys(parts)
    .toSorted((a, b) => Number(a.includes('document')) - Number(b.includes('document')))
    .flatMap((name) => linesOfNode(parseDocument(strFromU8(parts[name]!), { xmlMode: true })))
}
