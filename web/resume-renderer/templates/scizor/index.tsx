import {
  ContactItems,
  ContactList,
  HeaderFrame,
  HeaderHeadline,
  HeaderName,
} from '@/web/resume-renderer/blocks/header'
import { ProfilePicture } from '@/web/resume-renderer/blocks/picture'
import { TemplatePart } from '@/web/resume-renderer/blocks/primitives'
import { type RenderContextValue, useRender } from '@/web/resume-renderer/blocks/render-context'
import { View } from '@/web/resume-renderer/drawing/primitives'
import {
  headerRegion,
  joinedRegion,
  templateManifest,
} from '@/web/resume-renderer/semantic/manifest'
import { oneColumnPage } from '@/web/resume-renderer/templates/shared/one-column-page'
import {
  column,
  commonBlockStyles,
  contactItem,
  contactRow,
  headerName,
  pageMargins,
} from '@/web/resume-renderer/templates/shared/styles'
import type { BlockStyleChanges, ResumeTemplate } from '@/web/resume-renderer/templates/template'

const RULE = '#D8DCE2'

/** A coloured edge above, and grey rules between the sections. */
export const scizor: ResumeTemplate = {
  manifest: templateManifest('scizor', {
    regions: [headerRegion, joinedRegion],
    parts: [
      {
        name: 'header-name-rule',
        owner: { kind: 'header' },
        primitive: 'View',
        at: { before: { kind: 'headline' } },
      },
    ],
  }),
  blockStyles,
  pageStyle: (render) => ({
    ...pageMargins(render),
    borderTopWidth: render.spacing.gapY(0.45),
    borderTopColor: render.colors.primary,
  }),
  Page: oneColumnPage(Header),
}

function blockStyles(render: RenderContextValue): BlockStyleChanges {
  const { colors, spacing } = render
  const { fontSize, fontWeights } = render.typography.heading
  const fontWeight = fontWeights.at(-1) ?? '700'
  return {
    ...commonBlockStyles(render),
    heading: { fontWeight },
    section: {
      ...column(spacing.gapY(0.25)),
      borderTopWidth: 1,
      borderTopColor: RULE,
      paddingTop: spacing.gapY(0.65),
    },
    sectionHeading: {
      color: colors.text,
      fontSize: fontSize * 0.9,
      fontWeight,
      textTransform: 'uppercase',
    },
  }
}

function Header() {
  const render = useRender()
  const { direction, spacing } = render
  return (
    <HeaderFrame
      style={{
        ...direction.row,
        alignItems: 'flex-start',
        columnGap: spacing.pictureGap(1),
        paddingBottom: spacing.gapY(0.35),
      }}
    >
      <View style={{ ...direction.startAligned, flex: 1, rowGap: spacing.gapY(0.45) }}>
        <HeaderName style={headerName(render, 1.85)} />
        <TemplatePart
          parts={['header-name-rule']}
          style={{ width: '72%', borderBottomWidth: 2, borderBottomColor: RULE }}
        />
        <HeaderHeadline />
        <ContactList style={contactRow(render, 0.55)}>
          <ContactItems
            names={['location', 'email', 'phone', 'website', 'custom']}
            item={contactItem(render)}
          />
        </ContactList>
      </View>
      <ProfilePicture />
    </HeaderFrame>
  )
}
