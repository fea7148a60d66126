/** Which part of the résumé a semantic key stands for, as far as a reader can point at it. */
export type KeyedPart =
  | { kind: 'header' }
  | { kind: 'section'; sectionId: string }
  | { kind: 'item'; sectionId: string; itemId: string }

export function parseSemanticNodeKey(key: string): KeyedPart | undefined {
  const segments = key.split('/')
  const last = segments.at(-1)
  if (!last) return undefined
  if (last === 'header') return { kind: 'header' }
  const at = segments.findIndex(isSectionSegment)
  const section = segments[at]
  if (section === undefined) return undefined
  const sectionId = decoded(section.slice('section-'.length)).replace(/^(main|sidebar):/, '')
  if (at === segments.length - 1) return { kind: 'section', sectionId }
  if (last.startsWith('item-') && segments.at(-2) === 'section-items') {
    return { kind: 'item', sectionId, itemId: decoded(last.slice('item-'.length)) }
  }
  return undefined
}

const isSectionSegment = (segment: string) =>
  segment.startsWith('section-') && segment !== 'section-items' && segment !== 'section-heading'

/** The key of the section, and of the entry, that a node stands in. */
export function enclosingParts(key: string): { section?: string; item?: string } {
  const segments = key.split('/')
  const section = segments.findIndex(isSectionSegment)
  const item = segments.findIndex(
    (segment, index) => segment.startsWith('item-') && segments[index - 1] === 'section-items',
  )
  const upTo = (index: number) => (index < 0 ? undefined : segments.slice(0, index + 1).join('/'))
  return { section: upTo(section), item: upTo(item) }
}

function decoded(text: string) {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}
