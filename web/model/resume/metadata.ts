import { z } from 'zod'
import { ResumeDateFormat } from './dates'
import { ResumeFontWeight, ResumeStyleRules } from './style-rules'
import { ResumeTemplateId } from './templates'

/** Lengths are points (72 to the inch). */

export const ResumeLayoutPage = z.object({
  /** Prints the main column only. */
  fullWidth: z.boolean(),
  /** Sections by fixed key, "summary" or an added section's id. */
  main: z.array(z.string()),
  sidebar: z.array(z.string()),
})
export type ResumeLayoutPage = z.infer<typeof ResumeLayoutPage>

export const ResumeLayout = z.object({
  /** Percent of the page's width. */
  sidebarWidth: z.number().min(10).max(50).catch(35),
  /** Without it the template's own side, mirrored for scripts that run from the right. */
  sidebarSide: z.enum(['left', 'right']).optional().catch(undefined),
  pages: z.array(ResumeLayoutPage),
})
export type ResumeLayout = z.infer<typeof ResumeLayout>

export const ResumePageSettings = z.object({
  /** Between the columns and rows of an item grid, and the unit of smaller gaps. */
  gapX: z.number().min(0),
  gapY: z.number().min(0),
  /** Also between the page's columns, and between sections. */
  marginX: z.number().min(0).max(100).catch(14),
  marginY: z.number().min(0).max(100).catch(12),
  /** "free-form" is one page as high as its content. */
  format: z.enum(['a4', 'letter', 'free-form']).catch('a4'),
  locale: z.string().catch('en-US'),
  dateFormat: ResumeDateFormat.optional().catch(undefined),
  hideLinkUnderline: z.boolean().catch(false),
  /** Of items and contact lines. */
  hideIcons: z.boolean().catch(false),
  hideSectionIcons: z.boolean().catch(true),
})
export type ResumePageSettings = z.infer<typeof ResumePageSettings>

export const ResumeDesign = z.object({
  level: z.object({
    icon: z.string(),
    type: z.enum([
      'hidden',
      'circle',
      'square',
      'rectangle',
      'rectangle-full',
      'progress-bar',
      'icon',
    ]),
  }),
  colors: z.object({ primary: z.string(), text: z.string(), background: z.string() }),
})
export type ResumeDesign = z.infer<typeof ResumeDesign>

export const ResumeFontSettings = z.object({
  fontFamily: z.string(),
  fontWeights: z.array(ResumeFontWeight).catch(() => [ResumeFontWeight.enum['400']]),
  fontSize: z.number().min(6).max(24).catch(11),
  /** A multiple of the size. */
  lineHeight: z.number().min(0.5).max(4).catch(1.5),
})
export type ResumeFontSettings = z.infer<typeof ResumeFontSettings>

export const ResumeTypography = z.object({
  body: ResumeFontSettings,
  heading: ResumeFontSettings,
  hyphenation: z.boolean().optional(),
})
export type ResumeTypography = z.infer<typeof ResumeTypography>

export const SemanticCssSource = z.strictObject({
  languageVersion: z.number().int().min(1),
  text: z.string(),
})
export type SemanticCssSource = z.infer<typeof SemanticCssSource>

const ResumeStylesheet = z.strictObject({
  mode: z.enum(['legacy', 'semantic']),
  source: SemanticCssSource,
})
export type ResumeStylesheet = z.infer<typeof ResumeStylesheet>

/** Older documents also hold the source that was applied last. */
function dropApplied(value: unknown): unknown {
  if (typeof value !== 'object' || value === null || !('applied' in value)) return value
  const { applied, ...rest } = value
  return SemanticCssSource.safeParse(applied).success ? rest : value
}

export const ResumeCheckChoices = z.object({
  ignored: z.array(z.string()).catch(() => []),
  hiddenTerms: z.array(z.string()).catch(() => []),
})
export type ResumeCheckChoices = z.infer<typeof ResumeCheckChoices>

export const ResumeMetadata = z.object({
  template: ResumeTemplateId.catch('onyx'),
  layout: ResumeLayout,
  page: ResumePageSettings,
  design: ResumeDesign,
  typography: ResumeTypography,
  /** The author's own; never printed. */
  notes: z.string(),
  styleRules: ResumeStyleRules,
  stylesheet: z.preprocess(dropApplied, ResumeStylesheet).optional(),
  check: ResumeCheckChoices.optional().catch(undefined),
})
export type ResumeMetadata = z.infer<typeof ResumeMetadata>
