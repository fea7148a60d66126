import {
  ContactItems,
  ContactList,
  HeaderFrame,
  HeaderHeadline,
  HeaderName,
  useHeaderKey,
} from '@/web/resume-renderer/blocks/header'
import { ProfilePicture } from '@/web/resume-renderer/blocks/picture'
import { TemplatePart } from '@/web/resume-renderer/blocks/primitives'
import { Region } from '@/web/resume-renderer/blocks/regions'
import { type RenderContextValue, useRender } from '@/web/resume-renderer/blocks/render-context'
import { View } from '@/web/resume-renderer/drawing/primitives'
import { showsPicture } from '@/web/resume-renderer/semantic/build-header'
import { type Placement, templateManifest } from '@/web/resume-renderer/semantic/manifest'
import { nodeKeys } from '@/web/resume-renderer/semantic/node'
import {
  column,
  contactItem,
  contactRow,
  headerName,
} from '@/web/resume-renderer/templates/shared/styles'
import {
  MainColumn,
  SideBand,
  SidebarColumn,
  stackedInSidebar,
  verticalMargins,
} from '@/web/resume-renderer/templates/shared/two-columns'
import type {
  BlockStyleChanges,
  ResumeTemplate,
  TemplatePageProps,
} from '@/web/resume-renderer/templates/template'

/** A filled sidebar with light text, beside header and main sections. */
export const chikorita: ResumeTemplate = {
  manifest: templateManifest('chikorita', {
    parts: [
      {
        name: 'contact-row-primary',
        owner: { kind: 'contact-list' },
        primitive: 'View',
        at: 'start',
        take: ['email', 'phone', 'location'].map((name) => ({ kind: 'contact-item', name })),
      },
      {
        name: 'contact-row-secondary',
        owner: { kind: 'contact-list' },
        primitive: 'View',
        at: 'end',
        take: ['website', 'custom'].map((name) => ({ kind: 'contact-item', name })),
      },
    ],
  }),
  blockStyles,
  pageStyle: (render) => ({ ...verticalMargins(render), ...render.direction.columns }),
  Page,
}

function blockStyles(render: RenderContextValue, placement: Placement): BlockStyleChanges {
  const { colors, spacing } = render
  const isSidebar = placement === 'sidebar'
  const color = isSidebar ? colors.onPrimary : colors.text
  const accent = isSidebar ? colors.onPrimary : colors.accent
  return {
    text: { color },
    heading: { color },
    link: { color },
    richParagraph: { color },
    richListItemMarker: { color },
    richListItemContent: { color },
    icon: { color: accent },
    inline: { columnGap: spacing.iconGap(0.25) },
    section: column(spacing.gapY(0.25)),
    sectionHeading: {
      fontSize: render.typography.heading.fontSize * 0.85,
      color: accent,
      borderBottomWidth: 1,
      borderBottomColor: accent,
      paddingBottom: spacing.gapY(0.125),
    },
    sectionItems: { paddingTop: spacing.gapY(0.375) },
    item: { rowGap: spacing.gapY(0.125) },
    levelContainer: { width: render.rtl ? '100%' : '70%' },
    levelItem: { borderColor: accent },
    levelItemActive: { backgroundColor: accent },
    ...stackedInSidebar(render, placement),
  }
}

function Page({ page, showHeader }: TemplatePageProps) {
  const render = useRender()
  const { colors, picture, spacing } = render
  const { marginX, marginY } = spacing
  const sections = { rowGap: marginY }
  // The sidebar's text begins below the photograph beside it.
  const besidePicture =
    showHeader && showsPicture(render)
      ? picture.size / picture.aspectRatio + 3 * spacing.itemGapY
      : 0
  return (
    <>
      {!page.fullWidth && <SideBand atEnd color={colors.primary} />}
      <MainColumn style={{ ...sections, paddingHorizontal: marginX }}>
        {showHeader && <Header />}
        <Region region="main" style={sections} />
      </MainColumn>
      {!page.fullWidth && (
        <SidebarColumn style={{ paddingTop: besidePicture, paddingHorizontal: marginX }}>
          <Region region="sidebar" style={sections} />
        </SidebarColumn>
      )}
    </>
  )
}

function Header() {
  const render = useRender()
  const { direction, spacing } = render
  const list = nodeKeys.contactList(useHeaderKey())
  const row = contactRow(render, 2 / 3)
  return (
    <HeaderFrame
      style={{ ...direction.row, alignItems: 'flex-start', columnGap: spacing.pictureGap(0.5) }}
    >
      <ProfilePicture />
      <View style={{ flex: 1, rowGap: spacing.gapY(0.5) }}>
        <View style={{ ...direction.startAligned, rowGap: spacing.gapY(0.35) }}>
          <HeaderName style={headerName(render)} />
          <HeaderHeadline />
        </View>
        <ContactList style={{ rowGap: spacing.gapY(0.125) }}>
          <TemplatePart owner={list} parts={['contact-row-primary']} style={row}>
            <ContactItems names={['email', 'phone', 'location']} item={contactItem(render)} />
          </TemplatePart>
          <TemplatePart owner={list} parts={['contact-row-secondary']} style={row}>
            <ContactItems names={['website', 'custom']} item={contactItem(render)} />
          </TemplatePart>
        </ContactList>
      </View>
    </HeaderFrame>
  )
}
