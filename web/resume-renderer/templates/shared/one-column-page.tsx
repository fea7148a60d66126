import type { FunctionComponent } from 'react'
import { Region } from '@/web/resume-renderer/blocks/regions'
import { type RenderContextValue, useRender } from '@/web/resume-renderer/blocks/render-context'
import type { TemplatePageProps } from '@/web/resume-renderer/templates/template'

/** A header above one column; templates that keep the sidebar's sections apart have them below. */
export function oneColumnPage(
  Header: FunctionComponent,
  sectionGap = ({ spacing }: RenderContextValue) => spacing.marginY,
): FunctionComponent<TemplatePageProps> {
  return function OneColumnPage({ showHeader }) {
    const style = { rowGap: sectionGap(useRender()) }
    return (
      <>
        {showHeader && <Header />}
        <Region region="main" style={style} />
        <Region region="sidebar" below="main" style={style} />
      </>
    )
  }
}
