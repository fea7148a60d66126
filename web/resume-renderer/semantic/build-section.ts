import type { ResumeDocument } from '@/web/model/resume/document'
import type {
  ResumeItem,
  ResumeItemLink,
  ResumeRole,
  ResumeSectionType,
} from '@/web/model/resume/items'
import { buildRichNodes } from '@/web/resume-renderer/rich-text/nodes'
import { type Direction, parseRichText } from '@/web/resume-renderer/rich-text/normalize'
import type { SemanticRole } from './catalogue'
import type { Placement, TemplateManifest } from './manifest'
import { nodeKeys, type SemanticNode, semanticNode, type SemanticNodeKey } from './node'
import { isPresentHtml, isRightToLeftLocale, type PrintedSection } from './shown-content'

type ItemType = ResumeSectionType | 'experience-role'

const primary: SemanticRole[] = ['primary-text']
const secondary: SemanticRole[] = ['secondary-text']

/** The fields of each kind of item in order, with their roles. */
export const fieldRoles: Record<ItemType, Record<string, SemanticRole[]>> = {
  summary: { content: [] },
  profiles: { network: primary, username: ['secondary-text', 'structured-link'] },
  experience: {
    company: primary,
    position: secondary,
    location: secondary,
    period: secondary,
    description: [],
  },
  'experience-role': { position: primary, period: secondary, description: [] },
  education: {
    school: primary,
    area: secondary,
    degree: secondary,
    grade: secondary,
    location: secondary,
    period: secondary,
    description: [],
  },
  projects: { name: primary, period: secondary, description: [] },
  skills: { name: primary, proficiency: secondary, keywords: secondary },
  languages: { language: primary, fluency: secondary },
  interests: { name: primary, keywords: secondary },
  awards: { title: primary, date: secondary, awarder: secondary, description: [] },
  certifications: { title: primary, date: secondary, issuer: secondary, description: [] },
  publications: { title: primary, date: secondary, publisher: secondary, description: [] },
  volunteer: { organization: primary, location: secondary, period: secondary, description: [] },
  references: { name: primary, position: secondary, phone: secondary, description: [] },
  'cover-letter': { recipient: [], content: [] },
}

/** The first of them carries the entry's inline link. */
const itemHeaderFields: Partial<Record<ItemType, readonly string[]>> = {
  profiles: ['network'],
  experience: ['company', 'position', 'location', 'period'],
  'experience-role': ['position', 'period'],
  education: ['school', 'area', 'degree', 'grade', 'location', 'period'],
  projects: ['name', 'period'],
  skills: ['name'],
  interests: ['name'],
  awards: ['title', 'date', 'awarder'],
  certifications: ['title', 'date', 'issuer'],
  publications: ['title', 'date', 'publisher'],
  volunteer: ['organization', 'location', 'period'],
}

const richTextFields = ['content', 'description', 'recipient']
const typesWithIcon: readonly ItemType[] = ['profiles', 'skills', 'interests']

/** What the nodes of a section's items depend on beside the items. */
interface ItemContext {
  document: ResumeDocument
  direction: Direction
  /** Some part of the template stands in every item header of the section. */
  needsHeader: boolean
  levelAfterName: boolean
}

interface SectionPlace {
  key: SemanticNodeKey
  placement: Placement
  origin: Placement
  featured: boolean
}

export function buildSectionNode(
  document: ResumeDocument,
  manifest: TemplateManifest,
  section: PrintedSection,
  { key, placement, origin, featured }: SectionPlace,
): SemanticNode {
  const { page } = document.metadata
  const { id, type } = section
  const context: ItemContext = {
    document,
    direction: isRightToLeftLocale(page.locale) ? 'rtl' : 'ltr',
    needsHeader: manifest.parts.some(
      ({ owner }) =>
        owner.kind === 'item-header' && (!owner.sectionTypes || owner.sectionTypes.includes(type)),
    ),
    levelAfterName: type === 'skills' && Boolean(manifest.skillLevelAfterName),
  }
  const itemsKey = nodeKeys.sectionItems(key)
  const headingKey = nodeKeys.sectionHeading(key)
  const hasIcon = section.icon !== 'none' && !page.hideSectionIcons
  const heading =
    type === 'cover-letter'
      ? null
      : semanticNode('section-heading', headingKey, {
          roles: ['section-title'],
          children: [
            hasIcon
              ? semanticNode('icon', nodeKeys.icon(headingKey, 'section'), {
                  roles: ['decoration'],
                })
              : null,
          ],
        })
  const items = semanticNode('section-items', itemsKey, {
    children: section.items.map((item) => buildItemNode(item, type, itemsKey, context)),
  })
  return semanticNode('section', key, {
    id,
    attributes: { type, placement, origin },
    roles: featured ? ['featured-summary'] : [],
    children: [heading, items],
  })
}

type AnyItem = (ResumeItem | ResumeRole) & {
  website?: ResumeItemLink
  icon?: string
  level?: number
  roles?: ResumeRole[]
}

function buildItemNode(
  item: AnyItem,
  type: ItemType,
  parent: SemanticNodeKey,
  context: ItemContext,
): SemanticNode {
  const key = nodeKeys.item(parent, item.id)
  const headerKey = nodeKeys.itemHeader(key)
  const headerFields = itemHeaderFields[type]
  const isRole = type === 'experience-role'
  const needsHeader = context.needsHeader && !isRole
  const website = type !== 'profiles' && item.website?.url ? item.website : null
  const header: (SemanticNode | null)[] = []
  const body: (SemanticNode | null)[] = []

  if (typesWithIcon.includes(type) && item.icon && !context.document.metadata.page.hideIcons) {
    header.push(semanticNode('icon', nodeKeys.icon(headerKey, 'item'), { roles: ['decoration'] }))
  }
  for (const [name, roles] of Object.entries(fieldRoles[type])) {
    const inHeader = headerFields ? headerFields.includes(name) : needsHeader
    const isLinked = website?.inlineLink && name === headerFields?.[0]
    const value = (item as unknown as Record<string, unknown>)[name]
    const field = buildFieldNode(value, name, inHeader ? headerKey : key, context.direction)
    const allRoles: SemanticRole[] = isLinked ? [...roles, 'structured-link'] : roles
    if (field) (inHeader ? header : body).push({ ...field, roles: allRoles })
  }
  if (website?.inlineLink) header.push(linkNode(headerKey, 'inline-website'))
  else if (website) body.push(linkNode(key, 'website'))
  if (type === 'profiles') body.push(linkNode(key, 'profile'))
  for (const role of (type === 'experience' && item.roles) || []) {
    const node = buildItemNode(role, 'experience-role', key, context)
    body.push({ ...node, roles: ['experience-role', 'nested-role'] })
  }
  const level = buildLevelNode(item.level, key, context.document)
  if (context.levelAfterName) body.unshift(level)
  else body.push(level)

  const hasHeader = header.length > 0 || needsHeader
  return semanticNode('item', key, {
    id: item.id,
    children: [
      hasHeader ? semanticNode('item-header', headerKey, { children: header }) : null,
      ...body,
    ],
  })
}

const linkNode = (parent: SemanticNodeKey, name: string): SemanticNode =>
  semanticNode('link', nodeKeys.link(parent, name), { roles: ['structured-link'] })

const isAbsent = (value: unknown): boolean =>
  typeof value === 'string'
    ? value.trim() === ''
    : value === undefined || value === null || (Array.isArray(value) && value.length === 0)

function buildFieldNode(
  value: unknown,
  name: string,
  parent: SemanticNodeKey,
  direction: Direction,
): SemanticNode | null {
  if (isAbsent(value)) return null
  const key = nodeKeys.field(parent, name)
  const attributes = { name }
  if (!richTextFields.includes(name) || typeof value !== 'string') {
    return semanticNode('field', key, { attributes })
  }
  if (!isPresentHtml(value)) return null
  const richKey = nodeKeys.richText(key, name)
  const children = buildRichNodes(richKey, parseRichText(value, direction).children, direction)
  return semanticNode('field', key, {
    attributes,
    children: [semanticNode('rich-text', richKey, { children })],
  })
}

/** The step of this number, from 1, is filled. */
export const isLevelActive = (step: number, level: number): boolean => step - 1 < level

function buildLevelNode(
  level: number | undefined,
  parent: SemanticNodeKey,
  { metadata }: ResumeDocument,
): SemanticNode | null {
  const { type, icon } = metadata.design.level
  if (!level || level <= 0 || type === 'hidden' || (type === 'icon' && !icon)) return null
  const key = nodeKeys.level(parent)
  return semanticNode('level', key, {
    roles: ['decoration'],
    children: [1, 2, 3, 4, 5].map((step) =>
      semanticNode('icon', nodeKeys.icon(key, `level-${step}`), {
        attributes: { type },
        roles: ['decoration', isLevelActive(step, level) ? 'active' : 'inactive'],
      }),
    ),
  })
}
