import { toHexColor } from '@/web/resume-renderer/drawing/colors'
import type { Style } from '@/web/resume-renderer/drawing/style'
import type { RenderContextValue } from './render-context'

/** The line height of the large name in every header. */
export const headerNameLineHeight = 1.3

/** What a text needs so that it can shrink in a row. */
export const shrinkingText: Style = { minWidth: 0, maxWidth: '100%', flexShrink: 1 }

/** The styles that the shared blocks read; a template lays its own over them. */
export interface BlockStyles {
  page: Style
  text: Style
  heading: Style
  /** Of every box that stands for a node. */
  div: Style
  /** An icon with its text. */
  inline: Style
  link: Style
  small: Style
  bold: Style
  icon: { color: string }
  /** Where it differs from the other icons. */
  sectionHeadingIcon: { color?: string }
  richParagraph: Style
  richListItemRow: Style
  richListItemMarker: Style
  richListItemContent: Style
  section: Style
  sectionHeading: Style
  sectionItems: Style
  item: Style
  sectionItemHeader: Style
  /** A title with its date at the other end. */
  splitRow: Style
  alignEnd: Style
  inlineItemHeader: Style
  inlineItemHeaderLeading: Style
  inlineItemHeaderMiddle: Style
  inlineItemHeaderTrailing: Style
  levelContainer: Style
  levelItem: Style
  levelItemActive: Style
  /** Templates whose tree has the parts of a timeline. */
  timeline?: { items: Style; line: Style; item: Style; marker: Style; dot: Style; content: Style }
}

export function templateBaseStyles(render: RenderContextValue): BlockStyles {
  const { colors, direction, spacing } = render
  const { body, heading, boldWeight } = render.typography
  const text: Style = {
    fontFamily: body.fontFamily,
    fontSize: body.fontSize,
    fontWeight: body.fontWeights[0] ?? '400',
    lineHeight: body.lineHeight,
    color: colors.text,
    ...direction.text,
  }
  return {
    page: {
      color: colors.text,
      backgroundColor: colors.background,
      fontFamily: body.fontFamily,
      fontSize: body.fontSize,
      lineHeight: body.lineHeight,
      direction: render.rtl ? 'rtl' : 'ltr',
    },
    text,
    heading: {
      fontFamily: heading.fontFamily,
      fontSize: heading.fontSize,
      fontWeight: heading.fontWeights.at(-1) ?? '600',
      lineHeight: heading.lineHeight,
      color: colors.text,
      ...direction.text,
    },
    div: { rowGap: spacing.gapY(0.125), columnGap: spacing.gapX(1 / 3) },
    inline: { ...direction.row, alignItems: 'center', columnGap: spacing.iconGap(1 / 3) },
    link: { textDecoration: 'none', color: colors.text },
    small: { fontSize: body.fontSize * 0.875 },
    bold: { fontWeight: boldWeight },
    icon: { color: colors.accent },
    sectionHeadingIcon: {},
    richParagraph: { margin: 0, ...text },
    richListItemRow: {
      flexDirection: 'row',
      columnGap: spacing.iconGap(1 / 3),
      alignItems: 'flex-start',
    },
    richListItemMarker: { ...text, width: body.fontSize, textAlign: direction.end },
    richListItemContent: { ...text, flex: 1, minWidth: 0 },
    section: {},
    sectionHeading: {},
    sectionItems: {},
    item: {},
    sectionItemHeader: {},
    splitRow: {
      ...direction.wrappingRow,
      alignItems: 'flex-start',
      justifyContent: 'space-between',
      // A date that nearly touches its title reads as part of it: rather the next line.
      columnGap: Math.max(spacing.gapX(2 / 3), body.fontSize),
    },
    alignEnd: { textAlign: direction.end, ...shrinkingText },
    inlineItemHeader: {},
    inlineItemHeaderLeading: {},
    inlineItemHeaderMiddle: {},
    inlineItemHeaderTrailing: {},
    levelContainer: {},
    levelItem: {},
    levelItemActive: {},
  }
}

/** The photograph's frame, as the author set it. */
export function pictureStyle({ picture }: RenderContextValue): Style {
  return {
    width: picture.size,
    height: picture.size / picture.aspectRatio,
    objectFit: picture.fit,
    borderRadius: picture.borderRadius,
    borderColor: toHexColor(picture.borderColor),
    borderWidth: picture.borderWidth,
    shadowColor: toHexColor(picture.shadowColor),
    shadowWidth: picture.shadowWidth,
    transform: `rotate(${picture.rotation}deg)`,
  }
}
