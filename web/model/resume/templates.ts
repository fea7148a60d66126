import { z } from 'zod'

/** In the order of the gallery. */
export const ResumeTemplateId = z.enum([
  'azurill',
  'bronzor',
  'chikorita',
  'ditgar',
  'ditto',
  'gengar',
  'glalie',
  'kakuna',
  'lapras',
  'leafish',
  'meowth',
  'onyx',
  'pikachu',
  'porygon',
  'rhyhorn',
  'scizor',
  'smeargle',
])
export type ResumeTemplateId = z.infer<typeof ResumeTemplateId>
export const resumeTemplateCount = ResumeTemplateId.options.length

export interface ResumeTemplateTraits {
  columns: 1 | 2
  /** The template's own side; none with one column. */
  sidebarSide?: 'left' | 'right'
  headerPlacement: 'full-width' | 'main-only' | 'sidebar-only'
  /** Applicant-tracking systems read its output well. */
  atsSafe: boolean
}

const oneColumn: ResumeTemplateTraits = {
  columns: 1,
  headerPlacement: 'full-width',
  atsSafe: true,
}

const twoColumns = (
  sidebarSide: 'left' | 'right',
  headerPlacement: ResumeTemplateTraits['headerPlacement'],
): ResumeTemplateTraits => ({ columns: 2, sidebarSide, headerPlacement, atsSafe: false })

export const resumeTemplateCatalogue: Record<ResumeTemplateId, ResumeTemplateTraits> = {
  azurill: twoColumns('left', 'full-width'),
  bronzor: oneColumn,
  chikorita: twoColumns('right', 'main-only'),
  ditgar: twoColumns('left', 'sidebar-only'),
  ditto: twoColumns('left', 'full-width'),
  gengar: twoColumns('left', 'sidebar-only'),
  glalie: twoColumns('left', 'sidebar-only'),
  kakuna: oneColumn,
  lapras: oneColumn,
  leafish: twoColumns('right', 'full-width'),
  meowth: oneColumn,
  onyx: oneColumn,
  pikachu: twoColumns('left', 'main-only'),
  porygon: oneColumn,
  rhyhorn: oneColumn,
  scizor: oneColumn,
  smeargle: oneColumn,
}
