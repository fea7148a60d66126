import {
  ContactItems,
  ContactList,
  HeaderFrame,
  HeaderHeadline,
  HeaderName,
} from '@/web/resume-renderer/blocks/header'
import { ProfilePicture } from '@/web/resume-renderer/blocks/picture'
import { TemplatePart } from '@/web/resume-renderer/blocks/primitives'
import { Region } from '@/web/resume-renderer/blocks/regions'
import { useRender } from '@/web/resume-renderer/blocks/render-context'
import { View } from '@/web/resume-renderer/drawing/primitives'
import { showsPicture } from '@/web/resume-renderer/semantic/build-header'
import { templateManifest } from '@/web/resume-renderer/semantic/manifest'
import {
  cardRadius,
  commonBlockStyles,
  contactItem,
  contactRow,
  headerName,
  pageMargins,
  underlinedHeading,
} from '@/web/resume-renderer/templates/shared/styles'
import {
  MainColumn,
  SidebarColumn,
  stackedInSidebar,
} from '@/web/resume-renderer/templates/shared/two-columns'
import type { ResumeTemplate, TemplatePageProps } from '@/web/resume-renderer/templates/template'

/** A filled card with the author's name above the main column; the photograph leads the sidebar. */
export const pikachu: ResumeTemplate = {
  manifest: templateManifest('pikachu', {
    parts: [
      {
        name: 'header-divider',
        owner: { kind: 'header' },
        primitive: 'View',
        at: 'start',
        take: [{ kind: 'name' }, { kind: 'headline' }],
      },
    ],
  }),
  blockStyles: (render, placement) => ({
    ...commonBlockStyles(render),
    sectionHeading: underlinedHeading(render),
    ...stackedInSidebar(render, placement),
  }),
  pageStyle: pageMargins,
  Page,
}

function Page({ page, showHeader }: TemplatePageProps) {
  const render = useRender()
  const { direction, spacing } = render
  const sections = { rowGap: spacing.marginY }
  return (
    <View style={{ ...direction.columns, columnGap: spacing.marginX }}>
      {!page.fullWidth && (
        <SidebarColumn style={sections}>
          {showHeader && showsPicture(render) && (
            <View style={direction.row}>
              <ProfilePicture />
            </View>
          )}
          <Region region="sidebar" style={sections} />
        </SidebarColumn>
      )}
      <MainColumn style={sections}>
        {showHeader && (
          <View
            style={{ ...direction.row, alignItems: 'center', columnGap: spacing.pictureGap(1) }}
          >
            {page.fullWidth && <ProfilePicture />}
            <Header />
          </View>
        )}
        <Region region="main" style={sections} />
      </MainColumn>
    </View>
  )
}

function Header() {
  const render = useRender()
  const { colors, direction, spacing } = render
  const onPrimary = { color: colors.onPrimary }
  return (
    <HeaderFrame
      style={{
        ...onPrimary,
        flex: 1,
        rowGap: spacing.gapY(0.5),
        backgroundColor: colors.primary,
        borderRadius: cardRadius(render),
        paddingHorizontal: spacing.marginX,
        paddingVertical: spacing.marginY,
      }}
    >
      <TemplatePart
        parts={['header-divider']}
        style={{
          borderBottomWidth: 1,
          borderBottomColor: colors.onPrimary,
          paddingBottom: spacing.gapY(0.5),
        }}
      >
        <View style={{ ...direction.startAligned, rowGap: spacing.gapY(0.35) }}>
          <HeaderName style={{ ...headerName(render), ...onPrimary }} />
          <HeaderHeadline style={onPrimary} />
        </View>
      </TemplatePart>
      <ContactList style={contactRow(render, 0.75)}>
        <ContactItems item={contactItem(render)} text={onPrimary} iconColor={colors.onPrimary} />
      </ContactList>
    </HeaderFrame>
  )
}
