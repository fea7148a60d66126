import { TemplatePart } from '@/web/resume-renderer/blocks/primitives'
import { Region } from '@/web/resume-renderer/blocks/regions'
import { useRender } from '@/web/resume-renderer/blocks/render-context'
import { useSemanticResolver } from '@/web/resume-renderer/blocks/semantic-runtime'
import { usePageNodeKey } from '@/web/resume-renderer/blocks/template-context'
import { View } from '@/web/resume-renderer/drawing/primitives'
import {
  headerRegion,
  mainRegion,
  sidebarRegion,
  templateManifest,
} from '@/web/resume-renderer/semantic/manifest'
import { nodeKeys } from '@/web/resume-renderer/semantic/node'
import {
  centered,
  commonBlockStyles,
  contactItem,
  headerName,
  underlinedHeading,
} from '@/web/resume-renderer/templates/shared/styles'
import { TemplateHeader } from '@/web/resume-renderer/templates/shared/TemplateHeader'
import {
  MainColumn,
  SidebarColumn,
  sidebarWidth,
  stackedInSidebar,
  verticalMargins,
} from '@/web/resume-renderer/templates/shared/two-columns'
import { withAlpha } from '@/web/resume-renderer/templates/shared/with-alpha'
import type { ResumeTemplate, TemplatePageProps } from '@/web/resume-renderer/templates/template'

/** A tinted sidebar that begins with photograph, name and framed contact details. */
export const glalie: ResumeTemplate = {
  manifest: templateManifest('glalie', {
    regions: [headerRegion, sidebarRegion, mainRegion],
    headerPlacement: 'sidebar',
    parts: [
      {
        name: 'sidebar-background',
        owner: { kind: 'region', region: 'sidebar' },
        primitive: 'View',
        at: 'start',
      },
    ],
  }),
  blockStyles: (render, placement) => ({
    ...commonBlockStyles(render),
    sectionHeading: underlinedHeading(render),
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
  const region = nodeKeys.region(usePageNodeKey(), 'sidebar')
  const tint = withAlpha(render.metadata.design.colors.primary, 0.36)
  const { backgroundColor = tint } = useSemanticResolver().resolveNode(region).style ?? {}
  const padding = { paddingHorizontal: marginX, paddingTop: marginY }
  return (
    <>
      <TemplatePart
        fixed
        owner={region}
        parts={['sidebar-background']}
        style={{
          position: 'absolute',
          top: 0,
          bottom: 0,
          [direction.columnStart]: 0,
          width: sidebarWidth(render),
          backgroundColor,
        }}
      />
      <View style={{ ...direction.columns, marginTop: -marginY }}>
        {(!page.fullWidth || showHeader) && (
          <SidebarColumn style={{ ...padding, ...sections }}>
            {showHeader && <Header />}
            <Region region="sidebar" style={sections} />
          </SidebarColumn>
        )}
        <MainColumn style={padding}>
          <Region region="main" style={sections} />
        </MainColumn>
      </View>
    </>
  )
}

function Header() {
  const render = useRender()
  const { colors, spacing } = render
  return (
    <TemplateHeader
      contactListOutsideTitle
      styles={{
        header: { alignItems: 'center', rowGap: spacing.gapY(0.5) },
        title: centered,
        identity: { ...centered, rowGap: spacing.gapY(0.35) },
        name: headerName(render),
        contactList: {
          width: '100%',
          borderWidth: 1,
          borderColor: colors.primary,
          padding: spacing.gapX(0.75),
          rowGap: spacing.gapY(0.125),
        },
        contactItem: contactItem(render),
        contactText: { flexGrow: 1, flexBasis: 0 },
      }}
    />
  )
}
