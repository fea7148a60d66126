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

/** The keys of the section, the entry and the entry's role that a node stands in. */
export function enclosingParts(key: string): { section?: string; item?: string; role?: string } {
  const segments = key.split('/')
  const section = segments.findIndex(isSectionSegment)
  const item = segments.indexOf('section-items') + 1
  const upTo = (index: number) => segments.slice(0, index + 1).join('/')
  const isItem = (index: number) =>
    segments[index]?.startsWith('item-') && segments[index] !== 'item-header'
  return {
    section: section < 0 ? undefined : upTo(section),
    item: item > 0 && isItem(item) ? upTo(item) : undefined,
    role: item > 0 && isItem(item + 1) ? upTo(item + 1) : undefined,
  }
}

/** The column of the page that a node stands in, or what comes closest to it. */
export const regionOf = (key: string): string => key.slice(0, Math.max(0, key.indexOf('/section-')))

function decoded(text: string) {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}
