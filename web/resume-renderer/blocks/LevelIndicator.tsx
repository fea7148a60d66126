import { View } from '@/web/resume-renderer/drawing/primitives'
import type { Style } from '@/web/resume-renderer/drawing/style'
import { isLevelActive } from '@/web/resume-renderer/semantic/build-section'
import { nodeKeys } from '@/web/resume-renderer/semantic/node'
import { numberOf, SemanticIcon } from './primitives'
import { useRender } from './render-context'
import { boxFlow, useCurrentNodeKey, useSemanticResolver } from './semantic-runtime'
import { useTemplateStyles } from './template-context'

interface LevelIndicatorProps {
  level: number
  /** Beside other fields: as wide as its marks, whatever width the template gives to levels. */
  isInline?: boolean
}

/** The level of a skill or a language, as five marks. */
export function LevelIndicator({ level, isInline = false }: LevelIndicatorProps) {
  const { direction, metadata, spacing } = useRender()
  const tree = useSemanticResolver()
  const styles = useTemplateStyles()
  const key = nodeKeys.level(useCurrentNodeKey())
  if (!tree.isNodeVisible(key)) return null
  const { type, icon } = metadata.design.level
  const presentation = tree.resolveNode(key)
  const ownSize = numberOf(presentation.style?.fontSize)
  const bodySize = metadata.typography.body.fontSize
  const size = ownSize ?? bodySize - 2
  const gap = spacing.itemGapX / 3
  const gaps: Record<string, number> = { 'progress-bar': 0, 'rectangle-full': gap / 2 }

  const marks = [1, 2, 3, 4, 5].map((step) => {
    const nodeKey = nodeKeys.icon(key, `level-${step}`)
    const active = isLevelActive(step, level)
    const mark = tree.resolveNode(nodeKey)
    const color = styles.icon.color
    const value =
      type === 'icon' ? (
        <SemanticIcon
          key={step}
          nodeKey={nodeKey}
          name={icon}
          size={ownSize ?? bodySize + 2}
          opacity={active ? 1 : 0.35}
        />
      ) : (
        <View
          key={step}
          {...boxFlow(mark)}
          style={[
            {
              height: size,
              borderWidth: 0.75,
              borderColor: color,
              ...markShape(type, size, isInline),
            },
            active && { backgroundColor: color },
            styles.levelItem,
            active && styles.levelItemActive,
            mark.style,
          ]}
        />
      )
    return { nodeKey, value }
  })
  return (
    <View
      wrap={false}
      {...boxFlow(presentation)}
      style={[
        { ...direction.row, alignItems: 'center', marginTop: 2, columnGap: gaps[type] ?? gap },
        styles.levelContainer,
        isInline && { width: undefined },
        presentation.style,
      ]}
    >
      {tree.orderByRenderedKeys(marks)}
    </View>
  )
}

function markShape(type: string, size: number, isInline: boolean): Style {
  const fills = type === 'progress-bar' || type === 'rectangle-full'
  if (fills && !isInline) return { flex: 1 }
  if (fills || type === 'rectangle') return { width: 16 }
  return { width: size, flexShrink: 0, borderRadius: type === 'circle' ? 999 : 0 }
}
