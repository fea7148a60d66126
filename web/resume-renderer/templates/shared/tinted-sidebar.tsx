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
import { View } from '@/web/resume-renderer/drawing/primitives'
import {
  featuredSummary,
  headerRegion,
  mainRegion,
  type Placement,
  sidebarRegion,
  type TemplateManifest,
} from '@/web/resume-renderer/semantic/manifest'
import type {
  BlockStyleChanges,
  ResumeTemplate,
  TemplatePageProps,
} from '@/web/resume-renderer/templates/template'
import { contactItem, headerName, underlinedHeading } from './styles'
import {
  MainColumn,
  SideBand,
  SidebarColumn,
  stackedInSidebar,
  verticalMargins,
} from './two-columns'
import { withAlpha } from './with-alpha'

/** Two templates have a filled header on a tinted sidebar, and the summary in a tinted box. */
export const tintedSidebarManifest = {
  regions: [headerRegion, sidebarRegion, featuredSummary.region, mainRegion],
  headerPlacement: 'sidebar',
  specialSummary: featuredSummary.special,
  parts: [
    featuredSummary.part,
    { token: 'sidebar-background', owner: { kind: 'region', region: 'sidebar' } },
  ],
} as const satisfies Partial<TemplateManifest>

const tint = ({ metadata }: RenderContextValue): string =>
  withAlpha(metadata.design.colors.primary, 0.2)

export function tintedSidebarStyles(
  render: RenderContextValue,
  placement: Placement,
): BlockStyleChanges {
  const { colors, spacing } = render
  return {
    section: { rowGap: spacing.gapY(0.25) },
    sectionHeading: {
      ...underlinedHeading(render),
      fontSize: render.typography.heading.fontSize * 0.9,
    },
    item: { rowGap: spacing.gapY(0.125) },
    icon: { color: placement === 'sidebar' ? colors.text : colors.accent },
    levelContainer: { width: render.rtl ? '100%' : '70%' },
    levelItem: { borderColor: colors.accent },
    levelItemActive: { backgroundColor: colors.accent },
    ...stackedInSidebar(render, placement),
  }
}

export const tintedSidebarPageStyle: ResumeTemplate['pageStyle'] = (render) => ({
  ...verticalMargins(render),
  ...render.direction.columns,
})

interface TintedSidebarPageProps extends TemplatePageProps {
  emailIcon?: string
  /** Between the contact details. */
  contactGap: number
}

export function TintedSidebarPage({ page, showHeader, ...header }: TintedSidebarPageProps) {
  const render = useRender()
  const { marginX, marginY } = render.spacing
  const hasSidebar = !page.fullWidth || showHeader
  const region = { paddingHorizontal: marginX, rowGap: marginY }
  const toPaperEdge = { marginTop: -marginY }
  return (
    <>
      {hasSidebar && <SideBand color={tint(render)} />}
      {hasSidebar && (
        <SidebarColumn style={toPaperEdge}>
          {showHeader && <Header {...header} />}
          <Region region="sidebar" style={{ ...region, paddingTop: marginY }} />
        </SidebarColumn>
      )}
      <MainColumn style={toPaperEdge}>
        <FeaturedSummary
          style={{
            backgroundColor: tint(render),
            paddingHorizontal: marginX,
            paddingVertical: marginY,
          }}
        />
        <Region region="main" style={{ ...region, paddingTop: marginY }} />
      </MainColumn>
    </>
  )
}

function Header({ emailIcon, contactGap }: Omit<TintedSidebarPageProps, keyof TemplatePageProps>) {
  const render = useRender()
  const { colors, direction, spacing } = render
  const onPrimary = { color: colors.onPrimary }
  return (
    <HeaderFrame
      style={{
        ...onPrimary,
        backgroundColor: colors.primary,
        paddingHorizontal: spacing.marginX,
        paddingVertical: spacing.marginY,
        rowGap: spacing.gapY(0.5),
      }}
    >
      <View style={direction.row}>
        <ProfilePicture />
      </View>
      <View style={{ ...direction.startAligned, rowGap: spacing.gapY(0.35) }}>
        <HeaderName style={{ ...headerName(render), ...onPrimary }} />
        <HeaderHeadline style={onPrimary} />
      </View>
      <ContactList style={{ rowGap: spacing.gapY(contactGap) }}>
        <ContactItems
          item={contactItem(render)}
          text={onPrimary}
          iconColor={colors.onPrimary}
          emailIcon={emailIcon}
        />
      </ContactList>
    </HeaderFrame>
  )
}
