import { type ChildNode, Document, Element, isTag, isText, type ParentNode, Text } from 'domhandler'
import { append, getInnerHTML, prepend, removeElement, replaceElement, textContent } from 'domutils'
import { parseDocument } from 'htmlparser2'
import { parseRgbColor } from '@/web/resume-renderer/drawing/colors'
import {
  classesOf,
  elementsNamed,
  hasAncestor,
  INDENT_POINTS,
  indentLevel,
  isBlank,
  isBlankText,
  isElement,
  keepsWhitespace,
  MARK_CLASS,
} from './elements'

export type Direction = 'ltr' | 'rtl'

const BLOCKS_OF_TEXT = ['p', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6']
const RIGHT_TO_LEFT_MARK = '\u200F'

const inlineNames = new Set(
  'a abbr b br button cite code dfn em i label q s span strong sub sup u'.split(' '),
)

/**
 * The editor's HTML in the one form that both the tree and the drawing know. The same text gives
 * the same elements in the same places, by which the tree's keys find them again.
 */
export function parseRichText(html: string, direction: Direction = 'ltr'): Document {
  const fragment = parseDocument(html.replaceAll(/^[\t\n\f\r ]+|[\t\n\f\r ]+$/g, ''))
  removeComments(fragment)
  for (const bold of elementsNamed(fragment, 'strong', 'b').toReversed()) moveSpacesOut(bold)
  for (const mark of elementsNamed(fragment, 'mark')) becomeSpan(mark)
  for (const block of elementsNamed(fragment, ...BLOCKS_OF_TEXT)) {
    indent(block, direction)
    if (keepsWhitespace(block)) expandTabs(block)
  }
  for (const item of elementsNamed(fragment, 'li')) unwrapOnlyParagraph(item)
  wrapLooseText(fragment)
  if (direction === 'rtl') {
    for (const paragraph of elementsNamed(fragment, 'p')) listFromBullets(paragraph)
    for (const block of elementsNamed(fragment, 'p', 'li')) {
      setChildren(block, [new Text(RIGHT_TO_LEFT_MARK), ...block.children])
    }
  }
  return fragment
}

export const normalizeRichTextHtml = (html: string, direction: Direction = 'ltr'): string =>
  getInnerHTML(parseRichText(html, direction))

function setChildren(parent: ParentNode, children: ChildNode[]): void {
  parent.children = children
  for (const [index, child] of children.entries()) {
    child.parent = parent
    child.prev = children[index - 1] ?? null
    child.next = children[index + 1] ?? null
  }
}

function removeComments(parent: ParentNode): void {
  setChildren(
    parent,
    parent.children.filter((child) => isTag(child) || isText(child)),
  )
  for (const child of parent.children) if (isTag(child)) removeComments(child)
}

/** Spaces at the edges of a bold run would be as wide as bold ones, and bullets stand apart. */
function moveSpacesOut(bold: Element): void {
  const first = bold.children[0]
  if (first && isText(first)) {
    const spaces = /^[ \u00A0]+/.exec(first.data)?.[0]
    if (spaces) {
      first.data = first.data.slice(spaces.length)
      if (bold.prev && isText(bold.prev)) bold.prev.data += spaces
      else prepend(bold, new Text(spaces))
    }
  }
  const last = bold.children.at(-1)
  if (last && isText(last)) {
    const spaces = /[ \u00A0]+$/.exec(last.data)?.[0]
    if (spaces) {
      last.data = last.data.slice(0, -spaces.length)
      if (bold.next && isText(bold.next)) bold.next.data = spaces + bold.next.data
      else append(bold, new Text(spaces))
    }
  }
}

function isDarkColor(color: string): boolean {
  const parsed = parseRgbColor(color)
  if (!parsed) return false
  const alpha = Math.min(1, Math.max(0, parsed.alpha))
  const onWhite = (part: number) => part * alpha + 255 * (1 - alpha)
  const luminance =
    0.299 * onWhite(parsed.red) + 0.587 * onWhite(parsed.green) + 0.114 * onWhite(parsed.blue)
  return luminance < 128
}

function becomeSpan(mark: Element): void {
  mark.name = 'span'
  mark.attribs.class = [...new Set([...classesOf(mark), MARK_CLASS])].join(' ')
  const color = mark.attribs['data-color']
  if (!color) return
  const highlight = `background-color: ${color}${isDarkColor(color) ? '; color: #ffffff' : ''}`
  mark.attribs.style = [mark.attribs.style, highlight].filter(Boolean).join('; ')
}

const startMargin = (level: number, direction: Direction): string =>
  `margin-${direction === 'rtl' ? 'right' : 'left'}: ${level * INDENT_POINTS}pt`

function indent(block: Element, direction: Direction): void {
  const value = block.attribs['data-indent']
  if (value === undefined) return
  const declarations = (block.attribs.style ?? '')
    .split(';')
    .map((declaration) => declaration.trim())
    .filter((declaration) => declaration && !/^margin-inline-start\s*:/i.test(declaration))
  if (hasAncestor(block, 'li')) {
    delete block.attribs['data-indent']
  } else {
    const level = indentLevel(value)
    if (level) declarations.push(startMargin(level, direction))
  }
  if (declarations.length > 0) block.attribs.style = declarations.join(';')
  else delete block.attribs.style
}

function expandTabs(parent: ParentNode): void {
  for (const child of parent.children) {
    if (isText(child)) child.data = child.data.replaceAll('\t', '    ')
    else if (isTag(child)) expandTabs(child)
  }
}

function unwrapOnlyParagraph(item: Element): void {
  const [only, ...others] = item.children.filter((child) => !isBlankText(child))
  if (!only || others.length > 0 || !isElement(only, 'p') || keepsWhitespace(only)) return
  setChildren(item, only.children)
}

const isInline = (node: ChildNode): boolean =>
  isText(node) || (isTag(node) && inlineNames.has(node.name) && node.children.every(isInline))

function wrapLooseText(fragment: Document): void {
  const blocks: ChildNode[] = []
  let run: ChildNode[] = []
  const endRun = () => {
    if (!run.every(isBlankText)) {
      const paragraph = new Element('p', {})
      setChildren(paragraph, run)
      blocks.push(paragraph)
    }
    run = []
  }
  for (const child of fragment.children) {
    if (isInline(child)) run.push(child)
    else {
      endRun()
      blocks.push(child)
    }
  }
  endRun()
  setChildren(fragment, blocks)
}

const BULLET = /^[\s\u200E\u200F]*[-•*]\s+/

const WRAPPERS = ['strong', 'b', 'em', 'i', 'u', 'span']

const isEmptyWrapper = (node: ChildNode): boolean =>
  isElement(node, ...WRAPPERS) &&
  node.children.every((child) => isBlankText(child) || isEmptyWrapper(child))

const isLineBreak = (node: ChildNode): boolean =>
  isElement(node, 'br', ...WRAPPERS) &&
  (node.name === 'br' || (node.children.length === 1 && node.children.every(isLineBreak)))

/** Left to right such lines read well as they are; right to left their hyphens would wander. */
function listFromBullets(paragraph: Element): void {
  if (keepsWhitespace(paragraph)) return
  const lines: ChildNode[][] = [[]]
  for (const child of paragraph.children) {
    if (isLineBreak(child)) lines.push([])
    else if (!isEmptyWrapper(child)) lines.at(-1)!.push(child)
  }
  const items = lines.filter((line) => !isBlank(textContent(line)))
  if (items.length < 2 || !items.every((line) => BULLET.test(textContent(line)))) return

  const list = new Element('ul', {})
  const level = indentLevel(paragraph.attribs['data-indent'])
  if (level) {
    list.attribs['data-paragraph-indent'] = String(level)
    list.attribs.style = startMargin(level, 'rtl')
  }
  replaceElement(paragraph, list)
  setChildren(
    list,
    items.map((line) => {
      const item = new Element('li', {})
      setChildren(item, line)
      removeBullet(item)
      return item
    }),
  )
}

function removeBullet(item: Element): void {
  let left = BULLET.exec(textContent(item))?.[0].length ?? 0
  const shorten = (parent: ParentNode): void => {
    for (const child of parent.children.slice()) {
      if (left === 0) return
      if (isTag(child)) shorten(child)
      if (!isText(child)) continue
      const cut = Math.min(left, child.data.length)
      left -= cut
      child.data = child.data.slice(cut)
      if (!child.data) removeElement(child)
    }
  }
  shorten(item)
}
