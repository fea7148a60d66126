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
  commonBlockStyles,
  contactItem,
  contactRow,
  headerName,
} from '@/web/resume-renderer/templates/shared/styles'
import {
  MainColumn,
  SidebarColumn,
  sidebarWidth,
  stackedInSidebar,
  verticalMargins,
} from '@/web/resume-renderer/templates/shared/two-columns'
import type { ResumeTemplate, TemplatePageProps } from '@/web/resume-renderer/templates/template'

/** A filled band across the page, from which the photograph hangs over the sidebar. */
export const ditto: ResumeTemplate = {
  manifest: templateManifest('ditto', {
    parts: [
      {
        name: 'header-band',
        owner: { kind: 'header' },
        primitive: 'View',
        at: 'start',
        take: [{ kind: 'picture' }, { kind: 'name' }, { kind: 'headline' }],
      },
      {
        name: 'picture-anchor',
        owner: { kind: 'header' },
        primitive: 'View',
        inside: 'header-band',
        at: 'start',
        take: [{ kind: 'picture' }],
      },
      {
        name: 'contact-offset',
        owner: { kind: 'header' },
        primitive: 'View',
        at: { before: { kind: 'contact-list' } },
      },
    ],
  }),
  blockStyles: (render, placement) => ({
    ...commonBlockStyles(render),
    sectionHeading: { color: render.colors.accent },
    ...stackedInSidebar(render, placement),
  }),
  pageStyle: verticalMargins,
  Page,
}

function Page({ page, showHeader }: TemplatePageProps) {
  const render = useRender()
  const { direction } = render
  const { marginX, marginY } = render.spacing
  const sections = { rowGap: marginY }
  const belowPicture = showHeader && showsPicture(render) ? marginY : 0
  return (
    <>
      {showHeader && <Header besideSidebar={!page.fullWidth} />}
      <View style={{ ...direction.columns, paddingTop: showHeader ? marginY : 0 }}>
        {!page.fullWidth && (
          <SidebarColumn style={[direction.columnInset(marginX, 0), { paddingTop: belowPicture }]}>
            <Region region="sidebar" style={sections} />
          </SidebarColumn>
        )}
        <MainColumn
          style={[
            direction.columnInset(marginX, marginX),
            page.fullWidth && { paddingTop: belowPicture },
          ]}
        >
          <Region region="main" style={sections} />
        </MainColumn>
      </View>
    </>
  )
}

function Header({ besideSidebar }: { besideSidebar: boolean }) {
  const render = useRender()
  const { colors, direction, picture, spacing } = render
  const { marginX, marginY } = spacing
  const height = picture.size / picture.aspectRatio
  const onPrimary = { color: colors.onPrimary }
  const besidePicture = showsPicture(render) ? picture.size + 2 * marginX : 0
  const anchor = { width: besideSidebar ? sidebarWidth(render) : besidePicture, flexShrink: 0 }
  return (
    <HeaderFrame style={{ marginTop: -marginY, position: 'relative' }}>
      <TemplatePart
        parts={['header-band']}
        style={{
          ...onPrimary,
          ...direction.columns,
          backgroundColor: colors.primary,
          minHeight: showsPicture(render) ? height * 0.6 : 0,
        }}
      >
        <TemplatePart
          parts={['header-band', 'picture-anchor']}
          style={{ ...anchor, position: 'relative' }}
        >
          <ProfilePicture
            style={{
              position: 'absolute',
              top: marginY * 0.75,
              left: '50%',
              marginLeft: -picture.size / 2,
            }}
          />
        </TemplatePart>
        <View
          style={{
            flex: 1,
            justifyContent: 'center',
            paddingHorizontal: marginX,
            paddingVertical: marginY,
          }}
        >
          <View style={{ ...direction.startAligned, rowGap: spacing.gapY(0.35) }}>
            <HeaderName style={{ ...headerName(render), ...onPrimary }} />
            <HeaderHeadline style={onPrimary} />
          </View>
        </View>
      </TemplatePart>
      <View style={{ ...direction.columns, alignItems: 'flex-start' }}>
        <TemplatePart parts={['contact-offset']} style={anchor} />
        <ContactList
          style={{
            ...contactRow(render, 2 / 3),
            flex: 1,
            paddingHorizontal: marginX,
            paddingTop: marginY,
          }}
        >
          <ContactItems item={contactItem(render)} />
        </ContactList>
      </View>
    </HeaderFrame>
  )
}
