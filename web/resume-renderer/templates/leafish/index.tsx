import {
  ContactItems,
  ContactList,
  HeaderFrame,
  HeaderHeadline,
  HeaderName,
} from '@/web/resume-renderer/blocks/header'
import { ProfilePicture } from '@/web/resume-renderer/blocks/picture'
import { TemplatePart } from '@/web/resume-renderer/blocks/primitives'
import { HeaderSummary, Region } from '@/web/resume-renderer/blocks/regions'
import { useRender } from '@/web/resume-renderer/blocks/render-context'
import { View } from '@/web/resume-renderer/drawing/primitives'
import {
  headerRegion,
  mainRegion,
  sidebarRegion,
  templateManifest,
} from '@/web/resume-renderer/semantic/manifest'
import {
  commonBlockStyles,
  contactItem,
  contactRow,
  headerName,
  underlinedHeading,
} from '@/web/resume-renderer/templates/shared/styles'
import {
  MainColumn,
  SidebarColumn,
  verticalMargins,
} from '@/web/resume-renderer/templates/shared/two-columns'
import { withAlpha } from '@/web/resume-renderer/templates/shared/with-alpha'
import type { ResumeTemplate, TemplatePageProps } from '@/web/resume-renderer/templates/template'

/** Two tinted bands across the page hold the author with the summary, and the contact details. */
export const leafish: ResumeTemplate = {
  manifest: templateManifest('leafish', {
    regions: [headerRegion, mainRegion, sidebarRegion],
    specialSummary: { region: 'header', placement: 'main', source: 'always' },
    parts: [
      {
        name: 'header-intro',
        owner: { kind: 'header' },
        primitive: 'View',
        at: 'start',
        take: [
          { kind: 'picture' },
          { kind: 'name' },
          { kind: 'headline' },
          { kind: 'section', name: 'summary' },
        ],
      },
      {
        name: 'header-body',
        owner: { kind: 'header' },
        primitive: 'View',
        inside: 'header-intro',
        at: 'start',
        take: 'all',
      },
      {
        name: 'header-contact-band',
        owner: { kind: 'header' },
        primitive: 'View',
        at: 'end',
        take: [{ kind: 'contact-list' }],
      },
    ],
  }),
  blockStyles: (render) => ({
    ...commonBlockStyles(render),
    sectionHeading: underlinedHeading(render),
  }),
  pageStyle: verticalMargins,
  Page,
}

function Page({ page, showHeader }: TemplatePageProps) {
  const { direction, spacing } = useRender()
  const { marginX, marginY } = spacing
  const sections = { rowGap: marginY }
  return (
    <>
      {showHeader && <Header />}
      <View
        style={{
          ...direction.columns,
          columnGap: marginX,
          paddingHorizontal: marginX,
          paddingTop: showHeader ? marginY : 0,
        }}
      >
        <MainColumn>
          <Region region="main" style={sections} />
        </MainColumn>
        {!page.fullWidth && (
          <SidebarColumn>
            <Region region="sidebar" style={sections} />
          </SidebarColumn>
        )}
      </View>
    </>
  )
}

function Header() {
  const render = useRender()
  const { direction, spacing } = render
  const { primary } = render.metadata.design.colors
  const band = { paddingHorizontal: spacing.marginX, paddingVertical: spacing.marginY }
  return (
    <HeaderFrame style={{ marginTop: -spacing.marginY }}>
      <TemplatePart
        parts={['header-intro']}
        style={{ ...band, backgroundColor: withAlpha(primary, 0.1) }}
      >
        <TemplatePart
          parts={['header-intro', 'header-body']}
          style={{ ...direction.row, alignItems: 'center', columnGap: spacing.pictureGap(1) }}
        >
          <ProfilePicture />
          <View style={{ flex: 1, rowGap: spacing.gapY(0.5) }}>
            <View style={{ ...direction.startAligned, rowGap: spacing.gapY(0.35) }}>
              <HeaderName style={headerName(render)} />
              <HeaderHeadline />
            </View>
            <HeaderSummary />
          </View>
        </TemplatePart>
      </TemplatePart>
      <TemplatePart
        parts={['header-contact-band']}
        style={{ ...band, backgroundColor: withAlpha(primary, 0.2) }}
      >
        <ContactList style={contactRow(render, 1)}>
          <ContactItems item={contactItem(render)} />
        </ContactList>
      </TemplatePart>
    </HeaderFrame>
  )
}
