import type { SemanticNodeKind, SemanticRole } from './catalogue'

/** A path of readable segments, made of the résumé's own ids: it survives edits of other content. */
export type SemanticNodeKey = string

export interface SemanticNode {
  readonly key: SemanticNodeKey
  readonly kind: SemanticNodeKind
  /** Of a section, an item or a contact line that the author added. */
  readonly id?: string
  readonly attributes: Readonly<Record<string, string>>
  readonly roles: readonly SemanticRole[]
  readonly children: readonly SemanticNode[]
}

interface NodeFields {
  id?: string
  attributes?: Record<string, string>
  roles?: SemanticRole[]
  /** Absent ones are left out. */
  children?: readonly (SemanticNode | null)[]
}

export function semanticNode(
  kind: SemanticNodeKind,
  key: SemanticNodeKey,
  { id, attributes = {}, roles = [], children = [] }: NodeFields = {},
): SemanticNode {
  const shown = children.filter((child) => child !== null)
  return { key, kind, ...(id === undefined ? {} : { id }), attributes, roles, children: shown }
}

/** Half a surrogate pair can't be encoded. */
const encode = (part: string): string =>
  encodeURIComponent(part.replaceAll(/\p{Cs}/gu, '\uFFFD')).replaceAll('~', '%7E')

const below =
  (prefix: string) =>
  (parent: SemanticNodeKey, name: string): SemanticNodeKey =>
    `${parent}/${prefix}${encode(name)}`

const fixed =
  (segment: string) =>
  (parent: SemanticNodeKey): SemanticNodeKey =>
    `${parent}/${segment}`

export const nodeKeys = {
  resume: (): SemanticNodeKey => 'resume',
  page: (pageNumber: number): SemanticNodeKey => `page-${pageNumber}`,
  region: below('region-'),
  header: fixed('header'),
  headerPart: (header: SemanticNodeKey, part: 'picture' | 'name' | 'headline'): SemanticNodeKey =>
    `${header}/${part}`,
  contactList: fixed('contact-list'),
  contactItem: (list: SemanticNodeKey, name: string, id?: string): SemanticNodeKey =>
    `${list}/contact-${encode(name)}${id === undefined ? '' : `~${encode(id)}`}`,
  section: below('section-'),
  sectionHeading: fixed('section-heading'),
  sectionItems: fixed('section-items'),
  item: below('item-'),
  itemHeader: fixed('item-header'),
  combinedText: below('combined-text-'),
  field: below('field-'),
  link: below('link-'),
  icon: below('icon-'),
  level: fixed('level'),
  richText: below('rich-text-'),
  richTextNode: (parent: SemanticNodeKey, kind: string, index: number): SemanticNodeKey =>
    `${parent}/${encode(kind)}-${index}`,
  /** One part, or parts within each other from the outermost inwards. */
  templatePart: (owner: SemanticNodeKey, ...parts: string[]): SemanticNodeKey =>
    [owner, ...parts.map((part) => `template-part-${part}`)].join('/'),
}
