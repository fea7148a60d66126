import {
  ContactItems,
  ContactList,
  HeaderFrame,
  HeaderHeadline,
  HeaderName,
} from '@/web/resume-renderer/blocks/header'
import { ProfilePicture } from '@/web/resume-renderer/blocks/picture'
import { type RenderContextValue, useRender } from '@/web/resume-renderer/blocks/render-context'
import { View } from '@/web/resume-renderer/drawing/primitives'
import type { Style } from '@/web/resume-renderer/drawing/style'
import { showsPicture } from '@/web/resume-renderer/semantic/build-header'
import {
  headerRegion,
  joinedRegion,
  templateManifest,
} from '@/web/resume-renderer/semantic/manifest'
import { oneColumnPage } from '@/web/resume-renderer/templates/shared/one-column-page'
import {
  commonBlockStyles,
  contactItem,
  headerName,
  pageMargins,
} from '@/web/resume-renderer/templates/shared/styles'
import { withAlpha } from '@/web/resume-renderer/templates/shared/with-alpha'
import type { BlockStyleChanges, ResumeTemplate } from '@/web/resume-renderer/templates/template'

const HAIRLINE = 0.75

/** A form: entries and contact details in hairline cells under filled titles. */
export const porygon: ResumeTemplate = {
  manifest: templateManifest('porygon', { regions: [headerRegion, joinedRegion] }),
  blockStyles,
  pageStyle: pageMargins,
  Page: oneColumnPage(Header),
}

const hairline = ({ metadata }: RenderContextValue): string =>
  withAlpha(metadata.design.colors.primary, 0.3)

const cellPadding = ({ spacing }: RenderContextValue, factor = 1): Style => ({
  paddingVertical: spacing.gapY(0.75) * factor,
  paddingHorizontal: spacing.gapX(0.75),
})

function blockStyles(render: RenderContextValue): BlockStyleChanges {
  const { colors, rtl, spacing } = render
  const { fontSize, fontWeights } = render.typography.heading
  return {
    ...commonBlockStyles(render),
    heading: { fontWeight: fontWeights.at(-1) ?? '700' },
    section: { flexDirection: 'column' },
    sectionHeading: {
      backgroundColor: colors.primary,
      borderBottomColor: colors.text,
      color: colors.onPrimary,
      fontSize: fontSize * 0.8,
      letterSpacing: rtl ? 0 : fontSize * 0.1,
      textTransform: 'uppercase',
      paddingVertical: spacing.gapY(0.4),
      paddingHorizontal: spacing.gapX(0.75),
    },
    sectionHeadingIcon: { color: colors.onPrimary },
    sectionItems: { rowGap: 0, paddingTop: HAIRLINE / 2 },
    item: {
      rowGap: spacing.gapY(0.125),
      borderWidth: HAIRLINE,
      borderColor: hairline(render),
      ...cellPadding(render),
    },
  }
}

function Header() {
  const render = useRender()
  const { colors, direction, spacing } = render
  const startLine = direction.border(direction.start, HAIRLINE, hairline(render))
  return (
    <HeaderFrame style={{ ...direction.row, borderWidth: 1, borderColor: colors.primary }}>
      <View style={{ flex: 1 }}>
        <View
          style={{
            ...direction.startAligned,
            rowGap: spacing.gapY(0.35),
            ...cellPadding(render, 1.25),
          }}
        >
          <HeaderName style={headerName(render, 2)} />
          <HeaderHeadline style={{ color: colors.accent }} />
        </View>
        <ContactList
          style={{
            ...direction.wrappingRow,
            // The first cell's line lies under the header's own border.
            ...direction.margin(direction.start, -HAIRLINE),
          }}
        >
          <ContactItems
            item={{
              ...contactItem(render),
              columnGap: spacing.iconGap(1 / 3),
              flexBasis: '50%',
              flexGrow: 1,
              borderTopWidth: HAIRLINE,
              borderTopColor: hairline(render),
              ...startLine,
              ...cellPadding(render, 0.6),
            }}
          />
        </ContactList>
      </View>
      {showsPicture(render) && (
        <View style={{ justifyContent: 'center', padding: spacing.gapX(0.75), ...startLine }}>
          <ProfilePicture />
        </View>
      )}
    </HeaderFrame>
  )
}
