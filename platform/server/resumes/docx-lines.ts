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

const attributeOf = (node: AnyNode | undefined, name: string): string =>
  node && isTag(node) ? (node.attribs[name] ?? '') : ''

const isBold = (letters: AnyNode | undefined): boolean => {
  const bold = childNamed(letters, 'w:b')
  return bold !== undefined && !['0', 'false'].includes(valueOf(bold))
}

/** A rule or a ground of their own set headings apart. */
const isRuled = (settings: AnyNode | undefined): boolean =>
  ['w:pBdr', 'w:shd'].some((name) => childNamed(settings, name))

/** How most letters of a paragraph look, as far as it tells itself. */
function looksOf(paragraph: AnyNode): Pick<TextLine, 'size' | 'look'> {
  const settings = childNamed(paragraph, 'w:pPr')
  const [longest] = childrenOf(paragraph)
    .filter((child) => isNamed(child, 'w:r'))
    .toSorted((a, b) => textOf(b).trim().length - textOf(a).trim().length)
  const letters = childNamed(longest, 'w:rPr')
  const colour = valueOf(childNamed(letters, 'w:color')).replace(/^(auto|000000)$/i, '')
  const look = [
    valueOf(childNamed(settings, 'w:pStyle')),
    isBold(letters) && 'bold',
    colour && `#${colour}`,
    isRuled(settings) && 'ruled',
  ]
  return {
    size: Number(valueOf(childNamed(letters, 'w:sz'))) / 2 || 0,
    look: look.filter(Boolean).join(' '),
  }
}

/** What the paragraphs before tell about the next one. */
interface Place {
  isBelowBlank: boolean
}

function gapAbove(settings: AnyNode | undefined, { isBelowBlank }: Place): number {
  const above = Number(attributeOf(childNamed(settings, 'w:spacing'), 'w:before')) || 0
  return isBelowBlank ? 2 : above >= 100 ? 1.6 : 1
}

function linesOfParagraph(paragraph: AnyNode, place: Place): TextLine[] {
  const text = textOf(paragraph)
  const settings = childNamed(paragraph, 'w:pPr')
  const isListed =
    childNamed(settings, 'w:numPr') !== undefined ||
    /^list/i.test(valueOf(childNamed(settings, 'w:pStyle')))
  // Some templates put bullets before employers, too.
  const isItem = isListed && !findPeriod(text)
  const looks = { ...looksOf(paragraph), gap: gapAbove(settings, place), isItem }
  const lines = linesOfText(text, looks)
  const boxes = boxesIn(paragraph)
  place.isBelowBlank = lines.length === 0 && boxes.length === 0
  return [...lines, ...boxes.flatMap((box) => linesOfNode(box, place))]
}

/**
 * Headings of a form's rows are often written downwards: one letter below the other, or, at its left
 * edge, "教育" above "经历".
 */
function uprightIn(cell: TextLine[], isFirst: boolean): TextLine[] {
  const [first] = cell
  const isUpright =
    cell.length > 1 &&
    (cell.every(({ text }) => /^\p{Script=Han}$/u.test(text)) ||
      (isFirst &&
        cell.length < 4 &&
        cell.every(({ text }) => /^\p{Script=Han}{1,4}$/u.test(text))) ||
      (cell.length === 2 && cell.every(({ text }) => /^\p{Script=Han}{2}$/u.test(text))))
  return isUpright ? [{ ...first!, text: cell.map(({ text }) => text).join('') }] : cell
}

/** "2022.09-" above "2026.06" is one period. */
function periodIn(cell: TextLine[]): TextLine[] {
  const text = cell.map((line) => line.text).join(' ')
  const isPeriod = cell.length > 1 && findPeriod(text)?.rest === ''
  return isPeriod ? [{ ...cell[0]!, text, isItem: false }] : cell
}

/** In letters: longer cells are read by themselves. */
const SHORT = 45

/** Short cells beside each other are one line; others stand for themselves. */
function linesOfRow(row: AnyNode, place: Place): TextLine[] {
  const cells = childrenOf(row)
    .filter((cell) => isNamed(cell, 'w:tc'))
    .map((cell, at, all) => uprightIn(linesOfNode(cell, place), at === 0 && all.length > 1))
    .map(periodIn)
    .filter((lines) => lines.length > 0)
  const lines: TextLine[] = []
  let isOpen = false
  for (const cell of cells) {
    const [first] = cell
    const isShort = cell.length === 1 && first!.text.length <= SHORT
    const last = lines.at(-1)
    if (isShort && isOpen) {
      lines[lines.length - 1] = { ...last!, text: `${last!.text}\t${first!.text}` }
    } else lines.push(...cell)
    isOpen = isShort
  }
  return lines
}

function linesOfNode(node: AnyNode, place: Place): TextLine[] {
  if (isTag(node) && SKIPPED.has(node.name)) return []
  if (isNamed(node, 'w:p')) return linesOfParagraph(node, place)
  if (isNamed(node, 'w:tr')) return linesOfRow(node, place)
  return childrenOf(node).flatMap((child) => linesOfNode(child, place))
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
  const place = { isBelowBlank: false }
  return Object.keys(parts)
    .toSorted((a, b) => Number(a.includes('document')) - Number(b.includes('document')))
    .flatMap((name) =>
      linesOfNode(parseDocument(strFromU8(parts[name]!), { xmlMode: true }), place),
    )
}
