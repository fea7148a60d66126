import { View } from '@/web/resume-renderer/drawing/primitives'
import type { StyleList } from '@/web/resume-renderer/drawing/style'
import type { RegionName } from '@/web/resume-renderer/semantic/manifest'
import { nodeKeys, type SemanticNode } from '@/web/resume-renderer/semantic/node'
import { useHeaderKey } from './header'
import { TemplatePart } from './primitives'
import { SectionBlock } from './SectionBlock'
import { boxFlow, useSemanticResolver } from './semantic-runtime'
import { usePageNodeKey } from './template-context'

export const sectionsIn = (node: SemanticNode): SemanticNode[] =>
  node.kind === 'section' ? [node] : node.children.flatMap(sectionsIn)

interface RegionProps {
  region: RegionName
  /** In the same column, above this one. */
  below?: RegionName
  style?: StyleList
}

/** The sections that the tree puts into a region, in its order; nothing for an empty one. */
export function Region({ region, below, style }: RegionProps) {
  const tree = useSemanticResolver()
  const pageKey = usePageNodeKey()
  const sectionsOf = (name: RegionName) => {
    const node = tree.renderedNode(nodeKeys.region(pageKey, name))
    return node ? sectionsIn(node) : []
  }
  const key = nodeKeys.region(pageKey, region)
  const sections = sectionsOf(region)
  if (sections.length === 0) return null
  const opensColumn = !below || sectionsOf(below).length === 0
  const presentation = tree.resolveNode(key)
  return (
    <View {...boxFlow(presentation)} style={[style, presentation.style]}>
      {sections.map((section, index) => (
        <SectionBlock key={section.key} node={section} opensColumn={opensColumn && index === 0} />
      ))}
    </View>
  )
}

interface FeaturedSummaryProps {
  style?: StyleList
  showHeading?: boolean
}

/** The summary in a box of its own, on the page whose tree sets it apart. */
export function FeaturedSummary({ style, showHeading }: FeaturedSummaryProps) {
  const tree = useSemanticResolver()
  const key = nodeKeys.region(usePageNodeKey(), 'featured')
  const node = tree.renderedNode(key)
  if (!node) return null
  return (
    <TemplatePart
      owner={key}
      parts={['featured-summary']}
      style={[style, tree.resolveNode(key).style]}
    >
      {sectionsIn(node).map((section) => (
        <SectionBlock key={section.key} node={section} showHeading={showHeading} opensColumn />
      ))}
    </TemplatePart>
  )
}

/** The summary in templates that always put it into the header. */
export function HeaderSummary() {
  const node = useSemanticResolver().renderedNode(useHeaderKey())
  return node
    ? sectionsIn(node).map((section) => (
        <SectionBlock key={section.key} node={section} showHeading={false} opensColumn />
      ))
    : null
}
