import { type AnyNode, type Element, isTag, isText, type Text } from 'domhandler'
import { findAll } from 'domutils'
import type { SemanticNodeKind } from '@/web/resume-renderer/semantic/catalogue'

export const MARK_CLASS = 'resume-pdf-mark'

const kinds: Record<string, SemanticNodeKind> = {
  h1: 'rich-heading',
  h2: 'rich-heading',
  h3: 'rich-heading',
  h4: 'rich-heading',
  h5: 'rich-heading',
  h6: 'rich-heading',
  p: 'paragraph',
  blockquote: 'blockquote',
  ul: 'list',
  ol: 'list',
  li: 'list-item',
  a: 'link',
  strong: 'strong',
  b: 'strong',
  em: 'emphasis',
  i: 'emphasis',
  u: 'underline',
  s: 'strike',
  strike: 'strike',
  code: 'code',
  br: 'hard-break',
  hr: 'horizontal-rule',
}

export const classesOf = (element: Element): string[] =>
  (element.attribs.class ?? '').split(/\s+/).filter(Boolean)

/** None for markup without a meaning of its own. */
export function richKindOfElement(element: Element): SemanticNodeKind | null {
  if (element.name === 'mark') return 'mark'
  if (element.name === 'span') return classesOf(element).includes(MARK_CLASS) ? 'mark' : 'text-span'
  return Object.hasOwn(kinds, element.name) ? kinds[element.name]! : null
}

/** The no-break space is text. */
export const isBlank = (text: string): boolean => /^[\t\n\f\r ]*$/.test(text)

export const isBlankText = (node: AnyNode): node is Text => isText(node) && isBlank(node.data)

export const isElement = (node: AnyNode, ...names: string[]): node is Element =>
  isTag(node) && names.includes(node.name)

/** In document order, the parent before its children. */
export const elementsNamed = (root: AnyNode, ...names: string[]): Element[] =>
  findAll((element) => names.includes(element.name), [root])

export const hasAncestor = (element: Element, ...names: string[]): boolean => {
  for (let parent = element.parent; parent; parent = parent.parent) {
    if (isElement(parent, ...names)) return true
  }
  return false
}

export const keepsWhitespace = (element: Element): boolean =>
  element.name === 'pre' || element.attribs['data-resume-whitespace'] === 'preserve'

/** 1 to 8, or none. */
export function indentLevel(value: string | undefined): number | null {
  return value && /^[1-8]$/.test(value.trim()) ? Number(value) : null
}

export const INDENT_POINTS = 18
