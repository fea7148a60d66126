import {
  ContactItems,
  ContactList,
  HeaderFrame,
  HeaderHeadline,
  HeaderName,
} from '@/web/resume-renderer/blocks/header'
import { ProfilePicture } from '@/web/resume-renderer/blocks/picture'
import { FeaturedSummary, Region } from '@/web/resume-renderer/blocks/regions'
import { type RenderContextValue, useRender } from '@/web/resume-renderer/blocks/render-context'
import { TemplateProvider, useTemplateContext } from '@/web/resume-renderer/blocks/template-context'
import { View } from '@/web/resume-renderer/drawing/primitives'
import type { Style } from '@/web/resume-renderer/drawing/style'
import {
  featuredSummary,
  headerRegion,
  joinedRegion,
  templateManifest,
} from '@/web/resume-renderer/semantic/manifest'
import {
  column,
  commonBlockStyles,
  contactItem,
  contactRow,
  pageMargins,
} from '@/web/resume-renderer/templates/shared/styles'
import type { ResumeTemplate, TemplatePageProps } from '@/web/resume-renderer/templates/template'

/** A magazine page: a large light name, and the summary as its lead paragraph. */
export const smeargle: ResumeTemplate = {
  manifest: templateManifest('smeargle', {
    regions: [headerRegion, featuredSummary.region, joinedRegion],
    specialSummary: featuredSummary.special,
    parts: [featuredSummary.part],
  }),
  blockStyles: (render) => ({
    ...commonBlockStyles(render),
    section: column(render.spacing.gapY(0.5)),
    sectionHeading: { fontWeight: nameWeight(render), ...slanted(render) },
  }),
  pageStyle: pageMargins,
  Page,
}

const nameWeight = ({ typography }: RenderContextValue): string =>
  typography.heading.fontWeights[0] ?? '400'

/** Chinese, Japanese and Korean texts have no italics of their own. */
const slanted = ({ metadata }: RenderContextValue): Style =>
  /^(zh|ja|ko)\b/i.test(metadata.page.locale) ? {} : { fontStyle: 'italic' }

function Page({ showHeader }: TemplatePageProps) {
  const { spacing } = useRender()
  return (
    <>
      {showHeader && <Header />}
      <Standfirst />
      <Region region="main" style={{ rowGap: spacing.marginY }} />
    </>
  )
}

function Standfirst() {
  const render = useRender()
  const { direction, typography } = render
  const { styles, ...template } = useTemplateContext()
  const lead: Style = {
    fontSize: typography.body.fontSize * 1.15,
    ...slanted(render),
    lineHeight: 1.45,
  }
  const main = {
    ...styles.main,
    richParagraph: { ...styles.main.richParagraph, ...lead },
    richListItemMarker: { ...styles.main.richListItemMarker, ...lead },
    richListItemContent: { ...styles.main.richListItemContent, ...lead },
  }
  return (
    <TemplateProvider {...template} styles={{ ...styles, main }}>
      <FeaturedSummary
        style={{ width: '85%', alignSelf: direction.startAligned.alignItems }}
        showHeading={false}
      />
    </TemplateProvider>
  )
}

function Header() {
  const render = useRender()
  const { colors, direction, rtl, spacing } = render
  const { body, boldWeight, heading } = render.typography
  const small = body.fontSize * 0.85
  return (
    <HeaderFrame
      style={{
        ...direction.row,
        alignItems: 'flex-end',
        columnGap: spacing.pictureGap(1.5),
        borderBottomWidth: 0.5,
        borderBottomColor: colors.text,
        paddingBottom: spacing.gapY(1.25),
      }}
    >
      <View style={{ ...direction.startAligned, flex: 1, rowGap: spacing.gapY(0.6) }}>
        <HeaderHeadline
          style={{
            fontSize: small,
            fontWeight: boldWeight,
            letterSpacing: rtl ? 0 : small * 0.18,
            textTransform: 'uppercase',
            color: colors.accent,
          }}
        />
        <HeaderName
          style={{
            fontSize: heading.fontSize * 2.25,
            fontWeight: nameWeight(render),
            lineHeight: 1.05,
            letterSpacing: rtl ? 0 : heading.fontSize * -0.02,
          }}
        />
        <ContactList
          style={{
            ...contactRow(render, 1),
            rowGap: spacing.gapY(0.25),
            marginTop: spacing.gapY(0.25),
          }}
        >
          <ContactItems item={contactItem(render)} text={{ fontSize: small }} />
        </ContactList>
      </View>
      <ProfilePicture />
    </HeaderFrame>
  )
}
