import type { FunctionComponent } from 'react'
import type { ResumeLayoutPage } from '@/web/model/resume/metadata'
import type { BlockStyles } from '@/web/resume-renderer/blocks/base-styles'
import type { RenderContextValue } from '@/web/resume-renderer/blocks/render-context'
import type { Style } from '@/web/resume-renderer/drawing/style'
import type { Placement, TemplateManifest } from '@/web/resume-renderer/semantic/manifest'

export interface TemplatePageProps {
  page: ResumeLayoutPage
  showHeader: boolean
}

export interface ResumeTemplate {
  /** What stands where; the tree follows it, and the page draws what the tree holds. */
  manifest: TemplateManifest
  /** Laid over the base styles of the shared blocks. */
  blockStyles: (render: RenderContextValue, placement: Placement) => BlockStyleChanges
  pageStyle: (render: RenderContextValue) => Style
  Page: FunctionComponent<TemplatePageProps>
}

export type BlockStyleChanges = Partial<BlockStyles>
