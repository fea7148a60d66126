import type { ResumeDocument } from '@/web/model/resume/document'
import type { ResumeLayoutPage } from '@/web/model/resume/metadata'
import { styleTree } from '@/web/resume-renderer/stylesheet'
import { buildHeaderRegion } from './build-header'
import { buildSectionNode } from './build-section'
import type { Placement, TemplateManifest, TemplateRegion } from './manifest'
import { nodeKeys, type SemanticNode, semanticNode, type SemanticNodeKey } from './node'
import type { NodePresentation } from './presentation'
import {
  pageShowsHeader,
  type RenderOptions,
  resolveSection,
  visibleSectionIds,
} from './shown-content'
import { applyCombinedTexts, applyTemplateParts } from './template-parts'

export interface SemanticTreeResult {
  sourceTree: SemanticNode
  /** The source tree without what the résumé's stylesheet hides, in the order that it gives. */
  renderTree: SemanticNode
  /** What the stylesheet says of each node; the templates lay it over their own styles. */
  presentation: ReadonlyMap<SemanticNodeKey, NodePresentation>
}

/** The one decision on what a résumé shows, and where; the templates draw what stands in the tree. */
export function buildSemanticTree(
  document: ResumeDocument,
  manifest: TemplateManifest,
  options?: RenderOptions,
): SemanticTreeResult {
  const sourceTree = buildSourceTree(document, manifest, options)
  return styleTree(document, sourceTree, manifest)
}

export function buildSourceTree(
  document: ResumeDocument,
  manifest: TemplateManifest,
  options?: RenderOptions,
): SemanticNode {
  const pages = document.metadata.layout.pages.map((page, index) =>
    buildSemanticPage(document, manifest, {
      page,
      pageNumber: index + 1,
      showHeader: pageShowsHeader(document, index, options),
    }),
  )
  return semanticNode('resume', nodeKeys.resume(), {
    attributes: { template: manifest.template },
    children: pages,
  })
}

interface PageToBuild {
  page: ResumeLayoutPage
  pageNumber: number
  showHeader: boolean
}

export function buildSemanticPage(
  document: ResumeDocument,
  manifest: TemplateManifest,
  { page, pageNumber, showHeader }: PageToBuild,
): SemanticNode {
  const pageKey = nodeKeys.page(pageNumber)
  const special = manifest.specialSummary
  const listed: Record<Placement, string[]> = {
    main: visibleSectionIds(document, page.main),
    sidebar: page.fullWidth ? [] : visibleSectionIds(document, page.sidebar),
  }
  const isFeatured =
    special?.source === 'main-with-header' && showHeader && listed.main.includes('summary')
  if (isFeatured || special?.source === 'always') {
    listed.main = listed.main.filter((id) => id !== 'summary')
    listed.sidebar = listed.sidebar.filter((id) => id !== 'summary')
  }

  const buildRegion = (region: TemplateRegion): SemanticNode | null => {
    if (region.name === 'header') {
      return showHeader ? buildHeaderRegion(document, manifest, pageKey) : null
    }
    if (region.name === 'featured') {
      return isFeatured
        ? buildRegionNode(document, manifest, pageKey, region, [['main', 'summary']], true)
        : null
    }
    const holdsHeader = manifest.headerPlacement === 'sidebar' && showHeader
    if (region.name === 'sidebar' && page.fullWidth && !holdsHeader) return null
    return buildRegionNode(document, manifest, pageKey, region, regionSectionOrder(region, listed))
  }
  const root = semanticNode('page', pageKey, {
    attributes: { 'page-number': String(pageNumber) },
    children: manifest.regions.map(buildRegion),
  })
  return applyCombinedTexts(applyTemplateParts(root, manifest, document), manifest)
}

type ListedSection = readonly [origin: Placement, id: string]

/** A region of two lists takes one after the other, or from both in turn. */
function regionSectionOrder(
  { origins, interleaved }: Pick<TemplateRegion, 'origins' | 'interleaved'>,
  listed: Record<Placement, readonly string[]>,
): ListedSection[] {
  const lists = origins.map((origin) => listed[origin].map((id): ListedSection => [origin, id]))
  if (!interleaved) return lists.flat()
  const longest = Math.max(0, ...lists.map((list) => list.length))
  return Array.from({ length: longest }, (_, index) =>
    lists.flatMap((list) => list.slice(index, index + 1)),
  ).flat()
}

function buildRegionNode(
  document: ResumeDocument,
  manifest: TemplateManifest,
  pageKey: SemanticNodeKey,
  region: TemplateRegion,
  sections: readonly ListedSection[],
  featured = false,
): SemanticNode {
  const key = nodeKeys.region(pageKey, region.name)
  const buildSection = ([origin, id]: ListedSection): SemanticNode | null => {
    const section = resolveSection(document, id)
    // Where both lists meet, the same section may come from each.
    const name = region.origins.length > 1 ? `${origin}:${id}` : id
    return (
      section &&
      buildSectionNode(document, manifest, section, {
        key: nodeKeys.section(key, name),
        placement: region.placement,
        origin,
        featured,
      })
    )
  }
  return semanticNode('region', key, {
    attributes: { placement: region.placement, region: region.name },
    children: sections.map(buildSection),
  })
}
