import { Fragment, type ReactNode } from 'react'
import type { ResumeItemLink, ResumeRole } from '@/web/model/resume/items'
import { Text, View } from '@/web/resume-renderer/drawing/primitives'
import type { StyleList } from '@/web/resume-renderer/drawing/style'
import { nodeKeys } from '@/web/resume-renderer/semantic/node'
import { isPresentText } from '@/web/resume-renderer/semantic/shown-content'
import { shrinkingText } from './base-styles'
import { FieldText, SemanticLink, SemanticView, TemplatePart } from './primitives'
import { useRender } from './render-context'
import { RichTextField } from './RichTextField'
import {
  CurrentNodeProvider,
  textFlow,
  useCurrentNodeKey,
  useSemanticResolver,
} from './semantic-runtime'
import { useTemplateStyles } from './template-context'

/** A box around the head of an entry, in templates and entries that have one. */
export function ItemHeader({ children }: { children: ReactNode }) {
  const tree = useSemanticResolver()
  const { sectionItemHeader } = useTemplateStyles()
  const key = nodeKeys.itemHeader(useCurrentNodeKey())
  if (!tree.isNodeInSource(key)) return children
  return (
    <SemanticView nodeKey={key} style={sectionItemHeader}>
      {children}
    </SemanticView>
  )
}

interface ItemTitleProps {
  field: string
  children: string
  website?: ResumeItemLink
  bold?: boolean
}

/** With an inline link the title itself leads to the entry's address. */
export function ItemTitle({ field, children, website, bold = true }: ItemTitleProps) {
  const header = nodeKeys.itemHeader(useCurrentNodeKey())
  const text = (
    <FieldText field={field} variant={bold ? 'bold' : 'text'}>
      {children}
    </FieldText>
  )
  if (!website?.url || !website.inlineLink) return text
  return (
    <SemanticLink nodeKey={nodeKeys.link(header, 'inline-website')} src={website.url}>
      {text}
    </SemanticLink>
  )
}

interface SplitRowProps {
  start?: ReactNode
  end?: ReactNode
  style?: StyleList
}

/** What stands at both ends of a line; nothing at the start leaves the other at its end. */
export function SplitRow({ start, end, style }: SplitRowProps) {
  const { splitRow } = useTemplateStyles()
  if (!start && !end) return null
  return (
    <View style={[splitRow, !start && { justifyContent: 'flex-end' }, style]}>
      {start}
      {end}
    </View>
  )
}

/** The same as a part of the template, which stylesheets can find. */
export function ItemHeaderRow({ start, end, style }: SplitRowProps) {
  const { splitRow } = useTemplateStyles()
  const header = nodeKeys.itemHeader(useCurrentNodeKey())
  return (
    <TemplatePart owner={header} parts={['item-header-row']} style={[splitRow, style]}>
      {start}
      {end}
    </TemplatePart>
  )
}

/** One field at the end of a line. */
export function EndText({ field, children }: { field: string; children: string }) {
  const { alignEnd } = useTemplateStyles()
  return <CombinedText runs={[{ field, value: children }]} style={alignEnd} />
}

interface Run {
  field: string
  value: string
  prefix?: string
  suffix?: string
}

interface CombinedTextProps {
  runs: readonly Run[]
  separator?: string
  style?: StyleList
}

/** Several fields in one text that wraps as a whole; blank ones leave no trace. */
export function CombinedText({ runs, separator = ' • ', style }: CombinedTextProps) {
  const tree = useSemanticResolver()
  const styles = useTemplateStyles()
  const item = useCurrentNodeKey()
  const entries = runs.map((run) => {
    const nodeKey = tree.fieldKey(item, run.field)
    return { nodeKey, value: { ...run, nodeKey } }
  })
  const shown = tree.orderByRenderedKeys(entries)
  const [first] = shown
  if (!first) return null
  const presentation = tree.resolveNode(tree.combinedTextKey(first.nodeKey))
  return (
    <Text
      {...textFlow(presentation)}
      style={[styles.text, style, presentation.style, shrinkingText]}
    >
      {shown.map(({ nodeKey, value, prefix = '', suffix = '' }, index) => (
        <Fragment key={nodeKey}>
          {index > 0 && separator}
          <Text data-resume-node={nodeKey} style={tree.resolveNode(nodeKey).style}>
            {prefix + value + suffix}
          </Text>
        </Fragment>
      ))}
    </Text>
  )
}

interface InlineItemHeaderProps {
  leading?: ReactNode
  middle: ReactNode
  trailing?: ReactNode
}

/** Up to three columns in one line, in templates whose tree has them. */
export function InlineItemHeader({ leading, middle, trailing }: InlineItemHeaderProps) {
  const tree = useSemanticResolver()
  const styles = useTemplateStyles()
  const header = nodeKeys.itemHeader(useCurrentNodeKey())
  const slots = [
    ['inline-item-header-leading', styles.inlineItemHeaderLeading, leading],
    ['inline-item-header-middle', styles.inlineItemHeaderMiddle, middle],
    ['inline-item-header-trailing', styles.inlineItemHeaderTrailing, trailing],
  ] as const
  const filled = slots.filter(([, , content]) => content)
  const parts = filled.map(([part, style, content]) => ({
    nodeKey: nodeKeys.templatePart(header, part),
    value: (
      <TemplatePart key={part} owner={header} parts={[part]} style={style}>
        {content}
      </TemplatePart>
    ),
  }))
  return <View style={styles.inlineItemHeader}>{tree.orderByRenderedKeys(parts)}</View>
}

export function useInlineItemHeader(): boolean {
  const header = nodeKeys.itemHeader(useCurrentNodeKey())
  return useSemanticResolver().isNodeInSource(
    nodeKeys.templatePart(header, 'inline-item-header-leading'),
  )
}

function WebsiteLine({ website }: { website: ResumeItemLink }) {
  const { direction } = useRender()
  const key = nodeKeys.link(useCurrentNodeKey(), 'website')
  return (
    <SemanticLink nodeKey={key} src={website.url} style={direction.latin}>
      {isPresentText(website.label) ? website.label.trim() : website.url}
    </SemanticLink>
  )
}

interface EntryProps {
  item: { description: string; website: ResumeItemLink; roles?: readonly ResumeRole[] }
  header: ReactNode
  /** Of the template's own, between header and text. */
  afterHeader?: ReactNode
}

/** An entry's head, its roles, its text and its address. */
export function Entry({ item, header, afterHeader }: EntryProps) {
  const tree = useSemanticResolver()
  const key = useCurrentNodeKey()
  const headerKey = nodeKeys.itemHeader(key)
  const head = (
    <Fragment key="header">
      <ItemHeader>{header}</ItemHeader>
      {afterHeader}
    </Fragment>
  )
  const parts = [
    { nodeKey: tree.isNodeInSource(headerKey) ? headerKey : key, value: head },
    ...(item.roles ?? []).map((role) => ({
      nodeKey: nodeKeys.item(key, role.id),
      value: <Role key={role.id} role={role} nodeKey={nodeKeys.item(key, role.id)} />,
    })),
    {
      nodeKey: tree.fieldKey(key, 'description'),
      value: <RichTextField key="description" field="description" html={item.description} />,
    },
    {
      nodeKey: nodeKeys.link(key, 'website'),
      value: <WebsiteLine key="website" website={item.website} />,
    },
  ]
  return tree.orderByRenderedKeys(parts)
}

function Role({ role, nodeKey }: { role: ResumeRole; nodeKey: string }) {
  return (
    <CurrentNodeProvider nodeKey={nodeKey}>
      <SemanticView nodeKey={nodeKey}>
        <ItemHeader>
          <SplitRow
            start={<FieldText field="position">{role.position}</FieldText>}
            end={<EndText field="period">{role.period}</EndText>}
          />
        </ItemHeader>
        <RichTextField field="description" html={role.description} />
      </SemanticView>
    </CurrentNodeProvider>
  )
}
