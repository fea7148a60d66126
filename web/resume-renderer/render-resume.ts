import { createElement } from 'react'
import { normalizeResume } from '@/web/model/resume/normalize'
import type { ResumeTemplateId } from '@/web/model/resume/templates'
import type { SectionTitleResolver } from './blocks/section-title'
import { startLayoutEngine } from './layout/engine'
import type { ReadImage } from './layout/images'
import { assertNoTextLoss } from './layout/layout-checks'
import { layoutResumeDocument } from './layout/layout-resume-document'
import type { RenderOptions } from './semantic/shown-content'
import { ResumeRoot } from './templates/ResumeRoot'

interface ResumePdfOptions {
  /** As received: it is repaired first. */
  data: unknown
  template?: ResumeTemplateId
  renderOptions?: RenderOptions
  resolveSectionTitle?: SectionTitleResolver
  readImage?: ReadImage
}

/** Prints a résumé document with its template, and tells of characters that no font has. */
export async function renderResumePdf(options: ResumePdfOptions) {
  const data = normalizeResume(options.data)
  if (options.template) data.metadata.template = options.template
  const { renderOptions, resolveSectionTitle, readImage } = options
  const { outcome, metrics } = await layoutResumeDocument(startLayoutEngine(), {
    data,
    readImage,
    draw: (typography) =>
      createElement(ResumeRoot, { data, typography, renderOptions, resolveSectionTitle }),
  })
  assertNoTextLoss(outcome.missingFonts, outcome.warnings)
  const { pdf, pageMap, leftOut } = outcome
  return { pdf, pageMap, leftOut, metrics }
}
