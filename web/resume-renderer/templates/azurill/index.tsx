import { Region } from '@/web/resume-renderer/blocks/regions'
import { type RenderContextValue, useRender } from '@/web/resume-renderer/blocks/render-context'
import { View } from '@/web/resume-renderer/drawing/primitives'
import { type PartNode, templateManifest } from '@/web/resume-renderer/semantic/manifest'
import {
  centered,
  contactItem,
  contactRow,
  headerName,
  pageMargins,
} from '@/web/resume-renderer/templates/shared/styles'
import { TemplateHeader } from '@/web/resume-renderer/templates/shared/TemplateHeader'
import { MainColumn, SidebarColumn } from '@/web/resume-renderer/templates/shared/two-columns'
import type {
  BlockStyleChanges,
  ResumeTemplate,
  TemplatePageProps,
} from '@/web/resume-renderer/templates/template'

const timelineItem = {
  owner: { kind: 'item', placement: 'main', singleColumn: true },
  primitive: 'View',
} as const satisfies Partial<PartNode>

/** The main column's entries hang on a line with dots. */
export const azurill: ResumeTemplate = {
  manifest: templateManifest('azurill', {
    parts: [
      {
        name: 'timeline-line',
        owner: { kind: 'section-items', placement: 'main', singleColumn: true },
        primitive: 'View',
        at: 'start',
      },
      { ...timelineItem, name: 'timeline-marker', at: 'start' },
      { ...timelineItem, name: 'timeline-dot', inside: 'timeline-marker', at: 'start' },
      { ...timelineItem, name: 'timeline-content', at: 'end', take: 'all' },
    ],
  }),
  blockStyles,
  pageStyle: pageMargins,
  Page,
}

const DOT = 9

function blockStyles({ colors, spacing, typography }: RenderContextValue): BlockStyleChanges {
  const { fontSize, lineHeight } = typography.body
  return {
    sectionHeading: { color: colors.accent },
    timeline: {
      items: { position: 'relative' },
      // Through the middle of the markers, which are 16 wide.
      line: {
        position: 'absolute',
        top: 0,
        bottom: 0,
        left: 7.5,
        width: 1,
        backgroundColor: colors.primary,
      },
      item: { flexDirection: 'row', columnGap: spacing.gapX(0.5), position: 'relative' },
      marker: { width: 16, alignItems: 'center' },
      dot: {
        width: DOT,
        height: DOT,
        // Beside the middle of the title.
        marginTop: Math.max(0, (fontSize * lineHeight - DOT) / 2),
        borderRadius: 999,
        borderWidth: 1,
        borderColor: colors.primary,
        backgroundColor: colors.background,
      },
      content: { flex: 1 },
    },
  }
}

function Page({ page, showHeader }: TemplatePageProps) {
  const { direction, spacing } = useRender()
  const sections = { rowGap: spacing.marginY }
  return (
    <>
      {showHeader && <Header />}
      <View style={{ ...direction.columns, columnGap: spacing.marginX }}>
        {!page.fullWidth && (
          <SidebarColumn>
            <Region region="sidebar" style={sections} />
          </SidebarColumn>
        )}
        <MainColumn>
          <Region region="main" style={sections} />
        </MainColumn>
      </View>
    </>
  )
}

function Header() {
  const render = useRender()
  const { spacing } = render
  return (
    <TemplateHeader
      contactListOutsideTitle
      styles={{
        header: { alignItems: 'center', rowGap: spacing.gapY(0.5) },
        title: centered,
        identity: { ...centered, rowGap: spacing.gapY(0.35) },
        name: headerName(render),
        contactList: { ...contactRow(render, 0.5), justifyContent: 'center' },
        contactItem: contactItem(render),
      }}
    />
  )
}
