import { IconGlyph } from '@/web/resume-renderer/drawing/icons'
import {
  Link,
  type LinkProps,
  Text,
  type TextProps,
  View,
  type ViewProps,
} from '@/web/resume-renderer/drawing/primitives'
import type { StyleList } from '@/web/resume-renderer/drawing/style'
import { nodeKeys, type SemanticNodeKey } from '@/web/resume-renderer/semantic/node'
import { shrinkingText } from './base-styles'
import { useRender } from './render-context'
import { boxFlow, textFlow, useCurrentNodeKey, useSemanticResolver } from './semantic-runtime'
import { useTemplateStyles } from './template-context'

/** Each block draws one node of the tree, and nothing when the tree doesn't hold it. */
interface NodeBlock {
  nodeKey: SemanticNodeKey
}

export function SemanticView({ nodeKey, style, ...view }: ViewProps & NodeBlock) {
  const tree = useSemanticResolver()
  const { div } = useTemplateStyles()
  if (!tree.isNodeVisible(nodeKey)) return null
  const presentation = tree.resolveNode(nodeKey)
  return (
    <View
      {...view}
      {...boxFlow(presentation)}
      data-resume-node={nodeKey}
      style={[div, style, presentation.style]}
    />
  )
}

type SemanticTextProps = TextProps & NodeBlock & { variant?: 'text' | 'heading' | 'small' | 'bold' }

export function SemanticText({ nodeKey, variant = 'text', style, ...text }: SemanticTextProps) {
  const tree = useSemanticResolver()
  const styles = useTemplateStyles()
  if (!tree.isNodeVisible(nodeKey)) return null
  const presentation = tree.resolveNode(nodeKey)
  const own = variant === 'heading' ? styles.heading : [styles.text, styles[variant]]
  return (
    <Text
      {...text}
      {...textFlow(presentation)}
      data-resume-node={nodeKey}
      style={[own, style, presentation.style, shrinkingText]}
    />
  )
}

/** A field of the item that is being drawn, in the item's header or beside it. */
export function FieldText({
  field,
  ...text
}: Omit<SemanticTextProps, 'nodeKey'> & { field: string }) {
  const nodeKey = useSemanticResolver().fieldKey(useCurrentNodeKey(), field)
  return <SemanticText nodeKey={nodeKey} {...text} />
}

export function SemanticLink({ nodeKey, style, src, ...link }: LinkProps & NodeBlock) {
  const tree = useSemanticResolver()
  const styles = useTemplateStyles()
  const { hideLinkUnderline } = useRender().metadata.page
  if (!tree.isNodeVisible(nodeKey)) return null
  const presentation = tree.resolveNode(nodeKey)
  return (
    <Link
      {...link}
      src={src || undefined}
      {...textFlow(presentation)}
      style={[
        styles.link,
        style,
        { textDecoration: hideLinkUnderline || !src ? 'none' : 'underline' },
        presentation.style,
        shrinkingText,
      ]}
    />
  )
}

interface SemanticIconProps extends NodeBlock {
  name: string
  color?: string
  size?: number
  opacity?: number
  style?: StyleList
}

export function SemanticIcon({ nodeKey, name, color, size, opacity, style }: SemanticIconProps) {
  const tree = useSemanticResolver()
  const { icon } = useTemplateStyles()
  const { body } = useRender().typography
  if (!tree.isNodeVisible(nodeKey)) return null
  const presentation = tree.resolveNode(nodeKey).style
  return (
    <IconGlyph
      name={name}
      color={presentation?.color ?? (color || icon.color)}
      size={numberOf(presentation?.fontSize) ?? size ?? body.fontSize}
      opacity={presentation?.opacity ?? opacity}
      style={[{ flexShrink: 0 }, style, presentation]}
    />
  )
}

export const numberOf = (value: unknown): number | undefined =>
  typeof value === 'number' && Number.isFinite(value) ? value : undefined

interface PartProps extends ViewProps {
  /** The node that the part belongs to; the one being drawn, unless given. */
  owner?: SemanticNodeKey
  /** From the outermost part inwards. */
  parts: string[]
}

/** A box of the template's own around content, or an ornament. */
export function TemplatePart({ owner, parts, style, ...view }: PartProps) {
  const tree = useSemanticResolver()
  const current = useCurrentNodeKey()
  const key = nodeKeys.templatePart(owner ?? current, ...parts)
  if (!tree.isNodeVisible(key)) return null
  const presentation = tree.resolveNode(key)
  return <View {...view} {...boxFlow(presentation)} style={[style, presentation.style]} />
}
