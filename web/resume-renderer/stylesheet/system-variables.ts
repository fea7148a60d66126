import type { ResumeDocument } from '@/web/model/resume/document'
import type { ResumeMetadata } from '@/web/model/resume/metadata'

/** What the editor's own settings tell a stylesheet. */
export type BuilderSettings = Pick<ResumeDocument, 'picture'> &
  Pick<ResumeMetadata, 'template' | 'design' | 'typography' | 'page'> & {
    layout: Pick<ResumeMetadata['layout'], 'sidebarWidth'>
  }

export interface PageSize {
  width: number
  height: number
}

export const systemCssVariableCatalogue = {
  '--resume-primary-color': { description: 'Builder primary color.' },
  '--resume-text-color': { description: 'Builder text color.' },
  '--resume-background-color': { description: 'Builder background color.' },
  '--resume-body-font-size': { description: 'Builder body font size.' },
  '--resume-body-line-height': { description: 'Builder body line-height multiplier.' },
  '--resume-heading-font-size': { description: 'Builder heading font size.' },
  '--resume-heading-line-height': { description: 'Builder heading line-height multiplier.' },
  '--resume-page-gap-x': { description: 'Builder horizontal page gap.' },
  '--resume-page-gap-y': { description: 'Builder vertical page gap.' },
  '--resume-page-margin-x': { description: 'Builder horizontal page margin.' },
  '--resume-page-margin-y': { description: 'Builder vertical page margin.' },
  '--resume-page-width': { description: 'Resolved authored page width.' },
  '--resume-page-height': { description: 'Resolved authored page height.' },
  '--resume-sidebar-width': { description: 'Builder sidebar width.' },
  '--resume-picture-size': { description: 'Builder picture size.' },
  '--resume-picture-rotation': { description: 'Builder picture rotation.' },
  '--resume-picture-aspect-ratio': { description: 'Builder picture aspect ratio.' },
  '--resume-picture-border-radius': { description: 'Builder picture border radius.' },
  '--resume-picture-border-width': { description: 'Builder picture border width.' },
  '--resume-picture-border-color': { description: 'Builder picture border color.' },
  '--resume-picture-shadow-width': { description: 'Builder picture shadow width.' },
  '--resume-picture-shadow-color': { description: 'Builder picture shadow color.' },
}
type SystemVariable = keyof typeof systemCssVariableCatalogue
export type SystemVariables = Record<SystemVariable, string>

export function systemCssVariables(
  { picture, design, typography, page, layout }: BuilderSettings,
  size: PageSize,
): SystemVariables {
  const { body, heading } = typography
  return {
    '--resume-primary-color': design.colors.primary,
    '--resume-text-color': design.colors.text,
    '--resume-background-color': design.colors.background,
    '--resume-body-font-size': `${body.fontSize}pt`,
    '--resume-body-line-height': `${body.lineHeight}`,
    '--resume-heading-font-size': `${heading.fontSize}pt`,
    '--resume-heading-line-height': `${heading.lineHeight}`,
    '--resume-page-gap-x': `${page.gapX}pt`,
    '--resume-page-gap-y': `${page.gapY}pt`,
    '--resume-page-margin-x': `${page.marginX}pt`,
    '--resume-page-margin-y': `${page.marginY}pt`,
    '--resume-page-width': `${size.width}pt`,
    '--resume-page-height': `${size.height}pt`,
    '--resume-sidebar-width': `${layout.sidebarWidth}%`,
    '--resume-picture-size': `${picture.size}pt`,
    '--resume-picture-rotation': `${picture.rotation}deg`,
    '--resume-picture-aspect-ratio': `${picture.aspectRatio}`,
    '--resume-picture-border-radius': `${picture.borderRadius}pt`,
    '--resume-picture-border-width': `${picture.borderWidth}pt`,
    '--resume-picture-border-color': picture.borderColor,
    '--resume-picture-shadow-width': `${picture.shadowWidth}pt`,
    '--resume-picture-shadow-color': picture.shadowColor,
  }
}
