import { resumeSectionKeys } from '@/web/model/resume/sections'
import type { RenderContextValue } from '@/web/resume-renderer/blocks/render-context'
import { type Placement, templateManifest } from '@/web/resume-renderer/semantic/manifest'
import {
  tintedSidebarManifest,
  TintedSidebarPage,
  tintedSidebarPageStyle,
  tintedSidebarStyles,
} from '@/web/resume-renderer/templates/shared/tinted-sidebar'
import type { BlockStyleChanges, ResumeTemplate } from '@/web/resume-renderer/templates/template'

/** A rule beside the head of each entry in the main column. */
export const ditgar: ResumeTemplate = {
  manifest: templateManifest('ditgar', {
    ...tintedSidebarManifest,
    parts: [
      ...tintedSidebarManifest.parts,
      {
        token: 'item-header-border',
        owner: { kind: 'item-header', sectionTypes: resumeSectionKeys },
      },
    ],
  }),
  blockStyles,
  pageStyle: tintedSidebarPageStyle,
  Page: (props) => <TintedSidebarPage {...props} emailIcon="at" contactGap={0.125} />,
}

function blockStyles(render: RenderContextValue, placement: Placement): BlockStyleChanges {
  const { colors, direction, spacing } = render
  const padding = spacing.gapX(0.5)
  return {
    ...tintedSidebarStyles(render, placement),
    sectionItemHeader: {
      rowGap: 0,
      ...(placement === 'main' && {
        ...direction.border(direction.start, 2, colors.primary),
        ...direction.padding(direction.start, padding),
        // In the gutter, so that the text keeps to the column.
        ...direction.margin(direction.start, -(2 + padding)),
        paddingVertical: spacing.gapY(0.125),
      }),
    },
  }
}
