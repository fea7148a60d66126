import type { ResumeDocument } from '@/web/model/resume/document'
import type { ResumeItem, ResumeSectionType } from '@/web/model/resume/items'
import type { ResumeCustomSection, ResumeSectionKey } from '@/web/model/resume/sections'
import { sectionDisplayTitle } from '@/web/resume-renderer'

/** A section of any kind in the live document: what is written here is in the résumé. */
export type EditedSection =
  | ResumeDocument['summary']
  | ResumeDocument['sections'][ResumeSectionKey]
  | ResumeCustomSection

export type Column = 'main' | 'sidebar'

export function findSection(document: ResumeDocument, id: string): EditedSection | undefined {
  if (id === 'summary') return document.summary
  if (Object.hasOwn(document.sections, id)) return document.sections[id as ResumeSectionKey]
  return document.customSections.find((section) => section.id === id)
}

/** Undefined when nothing has this id. */
export function sectionTypeOf(document: ResumeDocument, id: string): ResumeSectionType | undefined {
  if (id === 'summary' || Object.hasOwn(document.sections, id)) return id as ResumeSectionType
  return document.customSections.find((section) => section.id === id)?.type
}

/** None for the summary, which is one text. */
export const itemsOf = (section: EditedSection): ResumeItem[] =>
  'items' in section ? section.items : []

/** As the page prints it: a section without a title of its own gets the usual one. */
export function sectionTitle(document: ResumeDocument, id: string): string {
  const type = sectionTypeOf(document, id)
  const title = findSection(document, id)?.title ?? ''
  return type ? sectionDisplayTitle({ id, type, title }, document.metadata.page.locale) : id
}

/** In the order of the pages, each once. */
export function listedSections(document: ResumeDocument): string[] {
  const ids = document.metadata.layout.pages.flatMap(({ main, sidebar }) => [...main, ...sidebar])
  return [...new Set(ids)].filter((id) => findSection(document, id))
}

export function columnOf({ metadata }: ResumeDocument, id: string): Column {
  return metadata.layout.pages.some(({ main }) => main.includes(id)) ? 'main' : 'sidebar'
}

/** To the end of the column on the first page, wherever it stood. */
export function moveToColumn({ metadata }: ResumeDocument, id: string, column: Column): void {
  for (const page of metadata.layout.pages) {
    page.main = page.main.filter((other) => other !== id)
    page.sidebar = page.sidebar.filter((other) => other !== id)
  }
  metadata.layout.pages[0]?.[column].push(id)
}

/** A section that was dropped between those of the other column belongs there from now on. */
export function dropSection(document: ResumeDocument, order: readonly string[]): void {
  const before = listedSections(document)
  const others = (ids: readonly string[], id: string) => ids.filter((other) => other !== id).join()
  const dropped = order.find((id) => others(before, id) === others(order, id))
  if (dropped !== undefined) {
    const at = order.indexOf(dropped)
    const neighbours = order.filter((_, index) => Math.abs(index - at) === 1)
    const [column, other = column] = neighbours.map((id) => columnOf(document, id))
    if (column && column === other && column !== columnOf(document, dropped)) {
      moveToColumn(document, dropped, column)
    }
  }
  reorderSections(document, order)
}

/** Within the whole list; each section keeps its column, and later pages keep their order. */
export function reorderSections(document: ResumeDocument, order: readonly string[]): void {
  const [first] = document.metadata.layout.pages
  if (!first) return
  const { main, sidebar } = first
  first.main = order.filter((id) => main.includes(id))
  first.sidebar = order.filter((id) => sidebar.includes(id))
}

/** Answers the new section's id. */
export function addSection(document: ResumeDocument, type: ResumeSectionType, name: string) {
  const id = crypto.randomUUID()
  const section = {
    id,
    type,
    title: name.trim(),
    icon: '',
    columns: 1,
    hidden: false,
    showHeading: true,
    keepTogether: false,
    startOnNewPage: false,
    items: [],
  }
  document.customSections.push(section as unknown as ResumeCustomSection)
  document.metadata.layout.pages[0]?.main.push(id)
  return id
}
