import type { ReactNode } from 'react'
import { type RenderContextValue, useRender } from '@/web/resume-renderer/blocks/render-context'
import { useSemanticResolver } from '@/web/resume-renderer/blocks/semantic-runtime'
import { usePageNodeKey } from '@/web/resume-renderer/blocks/template-context'
import { View } from '@/web/resume-renderer/drawing/primitives'
import type { Style, StyleList } from '@/web/resume-renderer/drawing/style'
import type { Placement } from '@/web/resume-renderer/semantic/manifest'
import { nodeKeys } from '@/web/resume-renderer/semantic/node'
import type { BlockStyleChanges } from '@/web/resume-renderer/templates/template'

export const sidebarWidth = ({ metadata }: RenderContextValue): string =>
  `${metadata.layout.sidebarWidth}%`

/** In the narrow column a date stands below its title. */
export function stackedInSidebar(
  { direction }: RenderContextValue,
  placement: Placement,
): BlockStyleChanges {
  if (placement === 'main') return {}
  return {
    splitRow: {
      flexDirection: 'column',
      alignItems: direction.startAligned.alignItems,
      justifyContent: 'flex-start',
    },
    alignEnd: { textAlign: direction.start },
  }
}

interface ColumnProps {
  style?: StyleList
  children: ReactNode
}

export function SidebarColumn({ style, children }: ColumnProps) {
  const render = useRender()
  return <View style={[{ width: sidebarWidth(render), flexShrink: 0 }, style]}>{children}</View>
}

export function MainColumn({ style, children }: ColumnProps) {
  return <View style={[{ flex: 1, minWidth: 0 }, style]}>{children}</View>
}

/** Colours the sidebar down the whole of every sheet, as the résumé's stylesheet says if it does. */
export function SideBand({ color, atEnd = false }: { color: string; atEnd?: boolean }) {
  const render = useRender()
  const { columnStart, columnEnd } = render.direction
  const sidebar = nodeKeys.region(usePageNodeKey(), 'sidebar')
  const { backgroundColor = color } = useSemanticResolver().resolveNode(sidebar).style ?? {}
  const style: Style = {
    position: 'absolute',
    top: 0,
    bottom: 0,
    [atEnd ? columnEnd : columnStart]: 0,
    width: sidebarWidth(render),
    backgroundColor,
  }
  return <View fixed style={style} />
}

/** Some templates' pages have margins above and below only: colours reach the paper's edges. */
export const verticalMargins = ({ spacing }: RenderContextValue): Style => ({
  paddingVertical: spacing.marginY,
})
