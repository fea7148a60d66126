export type SemanticRole =
  | 'picture'
  | 'primary-text'
  | 'secondary-text'
  | 'structured-link'
  | 'featured-summary'
  | 'section-title'
  | 'experience-role'
  | 'nested-role'
  | 'decoration'
  | 'active'
  | 'inactive'

interface NodeKind {
  /** The attributes that nodes of the kind may have. */
  attributes?: readonly string[]
  roles?: readonly SemanticRole[]
}

/** What a résumé's tree is made of, and what a stylesheet may ask of each kind. */
export const semanticNodeCatalogue = {
  resume: { attributes: ['template'] },
  page: { attributes: ['page-number'] },
  region: { attributes: ['placement', 'region', 'part'] },
  header: { attributes: ['region'] },
  picture: { roles: ['picture'] },
  name: { roles: ['primary-text'] },
  headline: { roles: ['secondary-text'] },
  'contact-list': {},
  'contact-item': {
    attributes: ['name', 'part'],
    roles: ['primary-text', 'secondary-text', 'structured-link'],
  },
  section: { attributes: ['type', 'placement', 'origin', 'part'], roles: ['featured-summary'] },
  'section-heading': { roles: ['section-title'] },
  'section-items': {},
  item: { roles: ['experience-role', 'nested-role'] },
  'item-header': { attributes: ['part'] },
  'combined-text': { attributes: ['name', 'owner'] },
  field: { attributes: ['name'], roles: ['primary-text', 'secondary-text', 'structured-link'] },
  link: { roles: ['structured-link'] },
  icon: { attributes: ['type'], roles: ['decoration', 'active', 'inactive'] },
  level: { roles: ['decoration'] },
  'rich-text': {},
  'rich-heading': { attributes: ['level'] },
  blockquote: {},
  paragraph: {},
  list: {},
  'list-item': {},
  'list-item-content': { attributes: ['direction'] },
  'list-marker': { roles: ['decoration'] },
  strong: {},
  emphasis: {},
  underline: {},
  strike: {},
  code: {},
  'text-span': {},
  mark: {},
  'hard-break': {},
  'horizontal-rule': {},
  'template-part': { attributes: ['name'], roles: ['decoration'] },
} satisfies Record<string, NodeKind>

export type SemanticNodeKind = keyof typeof semanticNodeCatalogue
