import type { ResumeDocument } from '@/web/model/resume/document'
import { buildSectionNode } from './build-section'
import type { TemplateManifest } from './manifest'
import { nodeKeys, type SemanticNode, semanticNode, type SemanticNodeKey } from './node'
import { isPresentText, resolveSection } from './shown-content'

interface ContactLine {
  name: 'email' | 'phone' | 'location' | 'website' | 'custom'
  id?: string
  isLink: boolean
  hasIcon: boolean
}

export const showsPicture = ({ picture }: ResumeDocument): boolean =>
  !picture.hidden && isPresentText(picture.url)

function contactLines({ basics, metadata }: ResumeDocument): ContactLine[] {
  const hasIcon = !metadata.page.hideIcons
  const fixed = [
    { name: 'email', text: basics.email, isLink: true },
    { name: 'phone', text: basics.phone, isLink: true },
    { name: 'location', text: basics.location, isLink: false },
    { name: 'website', text: basics.website.url, isLink: true },
  ] as const
  return [
    ...fixed.flatMap(({ name, text, isLink }) => (text ? { name, isLink, hasIcon } : [])),
    ...basics.customFields.map(({ id, icon, link }) => ({
      name: 'custom' as const,
      id,
      isLink: isPresentText(link),
      hasIcon: hasIcon && icon !== '',
    })),
  ]
}

function buildContactItem(list: SemanticNodeKey, line: ContactLine): SemanticNode {
  const { name, id, isLink, hasIcon } = line
  const key = nodeKeys.contactItem(list, name, id)
  return semanticNode('contact-item', key, {
    id,
    attributes: { name },
    roles: isLink ? ['structured-link'] : [],
    children: [
      isLink
        ? semanticNode('link', nodeKeys.link(key, 'contact'), { roles: ['structured-link'] })
        : null,
      hasIcon
        ? semanticNode('icon', nodeKeys.icon(key, 'contact'), { roles: ['decoration'] })
        : null,
      semanticNode('field', nodeKeys.field(key, name), {
        attributes: { name },
        roles: isLink ? ['primary-text', 'structured-link'] : ['primary-text'],
      }),
    ],
  })
}

export function buildHeaderRegion(
  document: ResumeDocument,
  manifest: TemplateManifest,
  pageKey: SemanticNodeKey,
): SemanticNode {
  const region = nodeKeys.region(pageKey, 'header')
  const header = nodeKeys.header(region)
  const list = nodeKeys.contactList(header)
  const special = manifest.specialSummary
  const summary = special?.source === 'always' ? resolveSection(document, 'summary') : null
  const children = [
    showsPicture(document)
      ? semanticNode('picture', nodeKeys.headerPart(header, 'picture'), { roles: ['picture'] })
      : null,
    semanticNode('name', nodeKeys.headerPart(header, 'name'), { roles: ['primary-text'] }),
    semanticNode('headline', nodeKeys.headerPart(header, 'headline'), {
      roles: ['secondary-text'],
    }),
    semanticNode('contact-list', list, {
      children: contactLines(document).map((line) => buildContactItem(list, line)),
    }),
    summary &&
      buildSectionNode(document, manifest, summary, {
        key: nodeKeys.section(region, 'summary'),
        placement: special?.placement ?? 'main',
        origin: 'main',
        featured: true,
      }),
  ]
  return semanticNode('region', region, {
    attributes: { placement: manifest.headerPlacement, region: 'header' },
    children: [semanticNode('header', header, { attributes: { region: 'header' }, children })],
  })
}
