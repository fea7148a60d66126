import { createContext, type ReactNode, useContext } from 'react'
import type { ResumeDocument } from '@/web/model/resume/document'
import type { ResumePageSettings } from '@/web/model/resume/metadata'
import { resumeTemplateCatalogue } from '@/web/model/resume/templates'
import { toHexColor } from '@/web/resume-renderer/drawing/colors'
import { inkOn, readableOn } from '@/web/resume-renderer/drawing/contrast'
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
  colors: {
    text: string
    background: string
    /** Fills and lines. */
    primary: string
    /** Texts and icons in the theme's colour, which a light one is too pale for. */
    accent: string
    /** Texts on what `primary` fills. */
    onPrimary: string
  }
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
  const text = toHexColor(design.colors.text)
  const background = toHexColor(design.colors.background, '#ffffff')
  const primary = toHexColor(design.colors.primary)
  const value: RenderContextValue = {
    ...data,
    typography,
    resolveSectionTitle,
    rtl,
    columnsReversed,
    direction: directionStyles(rtl, columnsReversed),
    colors: {
      text,
      background,
      primary,
      accent: readableOn(background, primary),
      onPrimary: inkOn(primary, background, text),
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
