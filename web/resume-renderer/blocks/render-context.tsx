import { createContext, type ReactNode, useContext } from 'react'
import type { ResumeDocument } from '@/web/model/resume/document'
import type { ResumePageSettings } from '@/web/model/resume/metadata'
import { resumeTemplateCatalogue } from '@/web/model/resume/templates'
import { toHexColor } from '@/web/resume-renderer/drawing/colors'
import type { ResolvedTypography } from '@/web/resume-renderer/fonts/plan'
import { isRightToLeftLocale } from '@/web/resume-renderer/semantic/shown-content'
import { type DirectionStyles, directionStyles } from './direction'
import type { SectionTitleResolver } from './section-title'

/** Distances in points, as the page settings give them. */
const spacingMetrics = ({ gapX, gapY, marginX, marginY }: ResumePageSettings) => ({
  marginX,
  marginY,
  itemGapX: gapX,
  itemGapY: gapY,
  gapX: (factor: number) => gapX * factor,
  gapY: (factor: number) => gapY * factor,
  // With the default settings icons, photograph and text would nearly touch: hence the least gaps.
  iconGap: (factor: number) => Math.max(gapX * factor, 2.5),
  contactGap: (factor: number) => Math.max(gapX * factor, 8),
  pictureGap: (factor: number) => Math.max(gapX * factor, 10),
})

export interface RenderContextValue extends ResumeDocument {
  resolveSectionTitle?: SectionTitleResolver
  /** The résumé reads from right to left. */
  rtl: boolean
  /** The sidebar stands opposite to the template's own side. */
  columnsReversed: boolean
  typography: ResolvedTypography
  direction: DirectionStyles
  colors: { text: string; background: string; primary: string }
  spacing: ReturnType<typeof spacingMetrics>
}

const Render = createContext<RenderContextValue | null>(null)

function areColumnsReversed({ metadata }: ResumeDocument, rtl: boolean): boolean {
  const own = resumeTemplateCatalogue[metadata.template].sidebarSide
  const wanted = metadata.layout.sidebarSide
  return own && wanted ? own !== wanted : rtl
}

interface RenderProviderProps {
  data: ResumeDocument
  typography: ResolvedTypography
  resolveSectionTitle?: SectionTitleResolver
  children: ReactNode
}

export function RenderProvider({
  data,
  typography,
  resolveSectionTitle,
  children,
}: RenderProviderProps) {
  const { design, page } = data.metadata
  const rtl = isRightToLeftLocale(page.locale)
  const columnsReversed = areColumnsReversed(data, rtl)
  const value: RenderContextValue = {
    ...data,
    typography,
    resolveSectionTitle,
    rtl,
    columnsReversed,
    direction: directionStyles(rtl, columnsReversed),
    colors: {
      text: toHexColor(design.colors.text),
      background: toHexColor(design.colors.background, '#ffffff'),
      primary: toHexColor(design.colors.primary),
    },
    spacing: spacingMetrics(page),
  }
  return <Render value={value}>{children}</Render>
}

export function useRender(): RenderContextValue {
  const render = useContext(Render)
  if (!render) throw new Error('useRender must be called inside a <RenderProvider>.')
  return render
}
