import { type RenderContextValue, useRender } from '@/web/resume-renderer/blocks/render-context'
import { headerRegion, templateManifest } from '@/web/resume-renderer/semantic/manifest'
import { oneColumnPage } from '@/web/resume-renderer/templates/shared/one-column-page'
import {
  centered,
  contactItem,
  contactRow,
  headerName,
  pageMargins,
} from '@/web/resume-renderer/templates/shared/styles'
import { TemplateHeader } from '@/web/resume-renderer/templates/shared/TemplateHeader'
import { sidebarWidth } from '@/web/resume-renderer/templates/shared/two-columns'
import type { BlockStyleChanges, ResumeTemplate } from '@/web/resume-renderer/templates/template'

/** Every section is a row: its title at the start, its items beside it. */
export const bronzor: ResumeTemplate = {
  manifest: templateManifest('bronzor', {
    regions: [
      headerRegion,
      { name: 'main', placement: 'main', origins: ['sidebar', 'main'], interleaved: true },
    ],
    parts: [{ token: 'interleaved-section-row', owner: { kind: 'section', placement: 'main' } }],
  }),
  blockStyles,
  pageStyle: pageMargins,
  Page: oneColumnPage(Header),
}

function blockStyles(render: RenderContextValue): BlockStyleChanges {
  const { colors, direction, spacing } = render
  const { heading } = render.typography
  return {
    heading: { fontWeight: heading.fontWeights[0] ?? '500' },
    section: {
      ...direction.row,
      // A title as high as its section would stand where the section ends.
      alignItems: 'flex-start',
      columnGap: spacing.marginX,
      borderTopWidth: 1,
      borderTopColor: colors.primary,
      paddingTop: spacing.gapY(0.5),
    },
    sectionHeading: {
      width: sidebarWidth(render),
      flexShrink: 0,
      fontSize: heading.fontSize * 0.75,
      color: colors.accent,
      textAlign: direction.start,
    },
    sectionItems: { flex: 1 },
  }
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
        contactList: { ...contactRow(render, 5 / 6), justifyContent: 'center' },
        contactItem: { ...contactItem(render), columnGap: spacing.iconGap(0.25) },
      }}
    />
  )
}
