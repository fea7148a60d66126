import { type RenderContextValue, useRender } from '@/web/resume-renderer/blocks/render-context'
import type { Style } from '@/web/resume-renderer/drawing/style'
import { templateManifest } from '@/web/resume-renderer/semantic/manifest'
import { oneColumnPage } from '@/web/resume-renderer/templates/shared/one-column-page'
import {
  cardRadius,
  commonBlockStyles,
  contactItem,
  contactRow,
  headerName,
  pageMargins,
} from '@/web/resume-renderer/templates/shared/styles'
import { TemplateHeader } from '@/web/resume-renderer/templates/shared/TemplateHeader'
import type { BlockStyleChanges, ResumeTemplate } from '@/web/resume-renderer/templates/template'

const sectionGap = ({ spacing }: RenderContextValue): number => spacing.gapY(1.5)

/** Sections are cards whose titles stand in the upper border. */
export const lapras: ResumeTemplate = {
  manifest: templateManifest('lapras'),
  blockStyles,
  pageStyle: (render) => ({ ...pageMargins(render), rowGap: sectionGap(render) }),
  Page: oneColumnPage(Header, sectionGap),
}

const card = (render: RenderContextValue): Style => ({
  borderWidth: 1,
  borderColor: '#CCCCCC',
  borderRadius: cardRadius(render),
  backgroundColor: render.colors.background,
  padding: render.spacing.gapX(1),
})

function blockStyles(render: RenderContextValue): BlockStyleChanges {
  const { colors, direction, spacing } = render
  const { fontSize, lineHeight } = render.typography.heading
  const common = commonBlockStyles(render)
  const padding = spacing.gapX(1)
  /** How far the title reaches above the text. */
  const tab = fontSize + 6
  return {
    ...common,
    section: {
      ...common.section,
      ...card(render),
      paddingTop: padding - tab + fontSize * lineHeight + spacing.gapY(0.25),
      marginTop: Math.max(0, tab - padding),
    },
    sectionHeading: {
      position: 'absolute',
      top: padding - tab,
      [direction.start]: padding,
      backgroundColor: colors.background,
      paddingHorizontal: padding,
    },
  }
}

function Header() {
  const render = useRender()
  const { direction, spacing } = render
  return (
    <TemplateHeader
      styles={{
        header: {
          ...card(render),
          ...direction.row,
          alignItems: 'center',
          columnGap: spacing.pictureGap(1),
        },
        title: { flex: 1, rowGap: spacing.gapY(0.5) },
        identity: { ...direction.startAligned, rowGap: spacing.gapY(0.35) },
        name: headerName(render),
        contactList: contactRow(render, 0.5),
        contactItem: contactItem(render),
      }}
    />
  )
}
