import type { ResumeSectionType } from '@/web/model/resume/items'
import type { ResumeTemplateId } from '@/web/model/resume/templates'
import type { SemanticNodeKind, SemanticRole } from './catalogue'

export type Placement = 'main' | 'sidebar'
export type RegionName = 'header' | 'main' | 'sidebar' | 'featured'

export interface TemplateRegion {
  name: RegionName
  placement: Placement
  /** The lists of a layout page whose sections the region draws. */
  origins: readonly Placement[]
  /** Takes from the lists in turn instead of one after the other. */
  interleaved?: boolean
}

interface SpecialSummary {
  region: RegionName
  placement: Placement
  /** "always" puts it into the header; the other takes it from the main list of the header's page. */
  source: 'main-with-header' | 'always'
}

export interface NodeMatcher {
  kind: SemanticNodeKind
  /** The node's name or id. */
  name?: string
  sectionTypes?: readonly ResumeSectionType[]
}

/** Which nodes a part belongs to. */
export interface PartOwner {
  kind: SemanticNodeKind
  region?: RegionName
  sectionTypes?: readonly ResumeSectionType[]
  placement?: Placement
  /** Only in sections of the main column whose items stand in one column. */
  singleColumn?: boolean
  /** Only the last child of its parent. */
  last?: boolean
}

type PartPrimitive = 'View' | 'Text' | 'Link'

/** A node of the template's own, which groups others or stands alone as an ornament. */
export interface PartNode {
  name: string
  owner: PartOwner
  /** A choice takes `present` when the owner carries the role. */
  primitive:
    | PartPrimitive
    | { ownerRole: SemanticRole; present: PartPrimitive; absent: PartPrimitive }
  /** Another part of the same owner, within which this one stands. */
  inside?: string
  at: 'start' | 'end' | { before: NodeMatcher } | { after: NodeMatcher }
  /** The children that move into the part. */
  take?: 'all' | readonly NodeMatcher[]
  /** Lifts what it takes out of the owner's item header first. */
  fromItemHeader?: boolean
}

/** A word on an existing node, by which stylesheets find it. */
export interface PartToken {
  token: string
  owner: PartOwner
}

export interface TemplateManifest {
  template: ResumeTemplateId
  /** In the order of drawing. */
  regions: readonly TemplateRegion[]
  headerPlacement: Placement
  specialSummary?: SpecialSummary
  /** Their order decides among parts at the same place. */
  parts: readonly (PartNode | PartToken)[]
  skillLevelAfterName?: boolean
  /** Kinds of node that the template draws with another primitive than others do. */
  drawnAs?: Partial<Record<SemanticNodeKind, PartPrimitive>>
  /** Item headers keep their fields apart instead of joining them into one text. */
  separateHeaderFields?: boolean
}

const titledTypes = ['awards', 'certifications', 'publications'] as const

const itemHeaderRow: PartNode = {
  name: 'item-header-row',
  owner: { kind: 'item-header', sectionTypes: [...titledTypes, 'projects'] },
  primitive: 'View',
  at: 'start',
  take: [
    { kind: 'field', name: 'title', sectionTypes: titledTypes },
    { kind: 'field', name: 'date', sectionTypes: titledTypes },
    { kind: 'field', name: 'name', sectionTypes: ['projects'] },
    { kind: 'field', name: 'period', sectionTypes: ['projects'] },
    { kind: 'link', sectionTypes: [...titledTypes, 'projects'] },
  ],
}

export const headerRegion: TemplateRegion = { name: 'header', placement: 'main', origins: [] }
export const mainRegion: TemplateRegion = { name: 'main', placement: 'main', origins: ['main'] }
export const sidebarRegion: TemplateRegion = {
  name: 'sidebar',
  placement: 'sidebar',
  origins: ['sidebar'],
}
/** One column that holds the sections of both lists. */
export const joinedRegion: TemplateRegion = {
  name: 'main',
  placement: 'main',
  origins: ['main', 'sidebar'],
}

/** Header, main column and sidebar, unless the template says otherwise. */
export function templateManifest(
  template: ResumeTemplateId,
  { parts = [], ...own }: Partial<Omit<TemplateManifest, 'template'>> = {},
): TemplateManifest {
  return {
    template,
    regions: [headerRegion, mainRegion, sidebarRegion],
    headerPlacement: 'main',
    ...own,
    parts: [itemHeaderRow, ...parts],
  }
}

/** The summary of the header's page, set apart above the main sections. */
export const featuredSummary = {
  region: { name: 'featured', placement: 'main', origins: [] },
  special: { region: 'featured', placement: 'main', source: 'main-with-header' },
  part: {
    name: 'featured-summary',
    owner: { kind: 'region', region: 'featured' },
    primitive: 'View',
    at: 'start',
    take: 'all',
  },
} as const satisfies { region: TemplateRegion; special: SpecialSummary; part: PartNode }
