import type { FunctionComponent, ReactNode } from 'react'
import type { ResumeItem, ResumeItemOf } from '@/web/model/resume/items'
import { View } from '@/web/resume-renderer/drawing/primitives'
import type { Style } from '@/web/resume-renderer/drawing/style'
import type { Placement } from '@/web/resume-renderer/semantic/manifest'
import {
  nodeKeys,
  type SemanticNode,
  type SemanticNodeKey,
} from '@/web/resume-renderer/semantic/node'
import { type PrintedSection, resolveSection } from '@/web/resume-renderer/semantic/shown-content'
import { itemContents, skillItemStyle } from './item-contents'
import { SemanticView, TemplatePart } from './primitives'
import { useRender } from './render-context'
import { SectionHeading } from './SectionHeading'
import {
  boxFlow,
  CurrentNodeProvider,
  useCurrentNodeKey,
  useSemanticResolver,
} from './semantic-runtime'
import { PlacementProvider, useTemplateStyles } from './template-context'

interface SectionBlockProps {
  /** The section's node: which sections stand where is the tree's decision. */
  node: SemanticNode
  showHeading?: boolean
  /** No section stands above it: on a new page, it would leave one with the header alone behind. */
  opensColumn?: boolean
}

export function SectionBlock({ node, showHeading = true, opensColumn }: SectionBlockProps) {
  const section = resolveSection(useRender(), node.id ?? '')
  if (!section) return null
  return (
    <PlacementProvider placement={node.attributes.placement as Placement}>
      <CurrentNodeProvider nodeKey={node.key}>
        <ResumeSection section={section} opensColumn={opensColumn}>
          {showHeading && section.showHeading && <SectionHeading section={section} />}
          <SectionItems section={section} />
        </ResumeSection>
      </CurrentNodeProvider>
    </PlacementProvider>
  )
}

interface ResumeSectionProps {
  section: PrintedSection
  opensColumn?: boolean
  children: ReactNode
}

function ResumeSection({ section, opensColumn, children }: ResumeSectionProps) {
  const key = useCurrentNodeKey()
  const presentation = useSemanticResolver().resolveNode(key)
  const styles = useTemplateStyles()
  return (
    <View
      wrap={!section.keepTogether}
      {...boxFlow(presentation)}
      {...(opensColumn && section.startOnNewPage && { break: false })}
      data-resume-node={key}
      style={[styles.section, presentation.style]}
    >
      {children}
    </View>
  )
}

/** Entries stay apart in the tightest résumé. */
const LEAST_GAP = 3

function SectionItems({ section }: { section: PrintedSection }) {
  const { direction, spacing, typography } = useRender()
  const tree = useSemanticResolver()
  const styles = useTemplateStyles()
  const key = nodeKeys.sectionItems(useCurrentNodeKey())
  if (!tree.isNodeVisible(key)) return null
  const presentation = tree.resolveNode(key)
  const { columns } = section
  const isTimeline = tree.isNodeInSource(nodeKeys.templatePart(key, 'timeline-line'))

  const entries = section.items.map((item) => {
    const nodeKey = nodeKeys.item(key, item.id)
    return { nodeKey, value: { item, nodeKey } }
  })
  // Small gaps suit words that belong together, not columns of text.
  const columnGap = Math.max(spacing.itemGapX, 1.5 * typography.body.fontSize)
  const items = tree
    .orderByRenderedKeys(entries)
    .map(({ item, nodeKey }) => (
      <SectionItem key={nodeKey} nodeKey={nodeKey} item={item} section={section} />
    ))
  return (
    <View
      {...boxFlow(presentation)}
      style={[
        { rowGap: Math.max(spacing.itemGapY, LEAST_GAP) },
        styles.sectionItems,
        isTimeline && styles.timeline?.items,
        presentation.style,
      ]}
    >
      <TemplatePart owner={key} parts={['timeline-line']} style={styles.timeline?.line} />
      {columns === 1
        ? items
        : rowsOf(items, columns).map((row, index) => (
            <View key={index} style={[direction.row, { columnGap }]}>
              {row}
            </View>
          ))}
    </View>
  )
}

const gridCell: Style = {
  flexBasis: 0,
  flexGrow: 1,
  flexShrink: 1,
  minWidth: 0,
  maxWidth: '100%',
  overflow: 'hidden',
}

/** The last row is filled up with empty cells, so that its items keep the width of the others. */
function rowsOf(items: ReactNode[], columns: number): ReactNode[][] {
  const missing = (columns - (items.length % columns)) % columns
  const fillers = Array.from({ length: missing }, (_, index) => (
    <View key={`placeholder-${index + 1}`} style={gridCell} />
  ))
  const cells = [...items, ...fillers]
  return Array.from({ length: cells.length / columns }, (_, row) =>
    cells.slice(row * columns, (row + 1) * columns),
  )
}

interface SectionItemProps {
  nodeKey: SemanticNodeKey
  item: ResumeItem
  section: PrintedSection
}

function SectionItem({ nodeKey, item, section }: SectionItemProps) {
  const { direction } = useRender()
  const tree = useSemanticResolver()
  const { item: itemStyle, timeline } = useTemplateStyles()
  // The table has the right component for each type, which the compiler can't follow.
  const Content = itemContents[section.type] as FunctionComponent<{
    item: ResumeItem
    section: PrintedSection
  }>
  const contentPart = nodeKeys.templatePart(nodeKey, 'timeline-content')
  const isTimeline = tree.isNodeInSource(contentPart)
  const box = (
    <SemanticView
      nodeKey={nodeKey}
      wrap={section.layout !== 'inline'}
      style={[
        itemStyle,
        section.columns > 1 && gridCell,
        section.type === 'skills' &&
          skillItemStyle(section, item as ResumeItemOf<'skills'>, direction.row),
        isTimeline && [timeline?.content, tree.resolveNode(contentPart).style],
      ]}
    >
      <Content item={item} section={section} />
    </SemanticView>
  )
  return (
    <CurrentNodeProvider nodeKey={nodeKey}>
      {isTimeline && tree.isNodeVisible(nodeKey) ? (
        <View style={timeline?.item}>
          <TemplatePart parts={['timeline-marker']} style={timeline?.marker}>
            <TemplatePart parts={['timeline-marker', 'timeline-dot']} style={timeline?.dot} />
          </TemplatePart>
          {box}
        </View>
      ) : (
        box
      )}
    </CurrentNodeProvider>
  )
}
