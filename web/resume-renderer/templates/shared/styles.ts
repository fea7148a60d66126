import { headerNameLineHeight } from '@/web/resume-renderer/blocks/base-styles'
import type { RenderContextValue } from '@/web/resume-renderer/blocks/render-context'
import type { Style } from '@/web/resume-renderer/drawing/style'
import type { BlockStyleChanges } from '@/web/resume-renderer/templates/template'

export const column = (rowGap: number): Style => ({ flexDirection: 'column', rowGap })

/** Most templates set sections, items and levels this way. */
export function commonBlockStyles({ colors, spacing }: RenderContextValue): BlockStyleChanges {
  return {
    section: column(spacing.gapY(0.25)),
    item: { rowGap: spacing.gapY(0.125) },
    levelContainer: { width: '100%' },
    levelItem: { borderColor: colors.accent },
    levelItemActive: { backgroundColor: colors.accent },
  }
}

export const pageMargins = ({ spacing }: RenderContextValue): Style => ({
  paddingHorizontal: spacing.marginX,
  paddingVertical: spacing.marginY,
  rowGap: spacing.marginY,
})

export function headerName({ typography }: RenderContextValue, factor = 1.5): Style {
  return { fontSize: typography.heading.fontSize * factor, lineHeight: headerNameLineHeight }
}

/** An icon with its text; the text stands first where the script runs from the right. */
export const contactItem = ({ spacing }: RenderContextValue): Style => ({
  flexDirection: 'row',
  alignItems: 'center',
  columnGap: spacing.iconGap(1 / 6),
  maxWidth: '100%',
})

/** Contact items side by side, as many as fit into a line. */
export const contactRow = (
  { direction, spacing }: RenderContextValue,
  columnGap: number,
): Style => ({
  ...direction.wrappingRow,
  rowGap: spacing.gapY(0.125),
  columnGap: spacing.contactGap(columnGap),
})

/** Cards are as round as the photograph, but not so round that they cut off their text. */
export const cardRadius = ({ picture }: RenderContextValue): number =>
  Math.min(picture.borderRadius, 30)

export const centered: Style = { alignItems: 'center', textAlign: 'center' }

export const underlinedHeading = ({ colors, spacing }: RenderContextValue): Style => ({
  color: colors.accent,
  borderBottomWidth: 1,
  borderBottomColor: colors.primary,
  paddingBottom: spacing.gapY(0.125),
})
