import type { ResumeDocument } from '@/web/model/resume/document'
import type { ExperienceItem, ResumeItemOf, ResumeSectionType } from '@/web/model/resume/items'
import type { ResumeSectionKey, ResumeSectionSettings } from '@/web/model/resume/sections'

/** Switches of a render, beside the document. */
export interface RenderOptions {
  /** Shows the header also above a résumé that holds nothing but cover letters. */
  includeCoverLetterHeader?: boolean
}

/** Any section of the document in one form; its items are those that are printed. */
export type PrintedSection = {
  [Type in ResumeSectionType]: ResumeSectionSettings & {
    id: string
    type: Type
    items: ResumeItemOf<Type>[]
    keywordLayout?: 'inline' | 'list'
    /** Skills only: "inline" prints an item's fields beside its name. */
    layout?: 'default' | 'inline'
  }
}[ResumeSectionType]

/** An item without it is unfinished and not printed. */
const primaryItemField: Partial<Record<ResumeSectionType, string>> = {
  profiles: 'network',
  experience: 'company',
  education: 'school',
  projects: 'name',
  skills: 'name',
  languages: 'language',
  interests: 'name',
  awards: 'title',
  certifications: 'title',
  publications: 'title',
  volunteer: 'organization',
  references: 'name',
}

export const isPresentText = (value: unknown): value is string =>
  typeof value === 'string' && value.trim() !== ''

/** A text that its author has emptied may keep its paragraphs. */
export const isPresentHtml = (value: unknown): value is string =>
  typeof value === 'string' && isPresentText(value.replaceAll(/<[^>]*>|&nbsp;/g, ''))

/** The field for want of which an item isn't printed. */
export function missingField(type: ResumeSectionType, item: { hidden: boolean }): string | null {
  const field = primaryItemField[type]
  const { recipient, content, ...fields } = item as Record<string, unknown>
  const isFilled = field
    ? isPresentText(fields[field])
    : isPresentHtml(recipient) || isPresentHtml(content)
  return isFilled ? null : (field ?? 'content')
}

const isPrinted = (type: ResumeSectionType, item: { hidden: boolean }): boolean =>
  !item.hidden && missingField(type, item) === null

/** A title that one of the roles repeats is printed once, with the role. */
function withPrintedRoles(item: ExperienceItem): ExperienceItem {
  const roles = item.roles.filter((role) => isPresentText(role.position))
  const position = item.position.trim()
  const repeated = roles.some((role) => role.position.trim() === position)
  return { ...item, roles, position: repeated ? '' : item.position }
}

function findSection(document: ResumeDocument, id: string): PrintedSection | null {
  if (id === 'summary') {
    const { content, ...settings } = document.summary
    const items = [{ id: 'content', hidden: false, content }]
    return { ...settings, id, type: 'summary', columns: 1, items }
  }
  if (Object.hasOwn(document.sections, id)) {
    const type = id as ResumeSectionKey
    return { ...document.sections[type], id, type } as PrintedSection
  }
  const added = document.customSections.find((section) => section.id === id)
  // A letter is one text, however many columns the section asks for.
  return added?.type === 'cover-letter' ? { ...added, columns: 1 } : (added ?? null)
}

/** None when the id names nothing, the section is hidden or nothing in it is printed. */
export function resolveSection(document: ResumeDocument, id: string): PrintedSection | null {
  const section = findSection(document, id)
  if (!section || section.hidden) return null
  const printed = section.items.filter((item) => isPrinted(section.type, item))
  if (printed.length === 0) return null
  const items =
    section.type === 'experience'
      ? printed.map((item) => withPrintedRoles(item as ExperienceItem))
      : printed
  return { ...section, items } as PrintedSection
}

export const visibleSectionIds = (document: ResumeDocument, ids: readonly string[]): string[] =>
  ids.filter((id) => resolveSection(document, id) !== null)

/** The header stands on the first page, and not above mere cover letters. */
export function pageShowsHeader(
  document: ResumeDocument,
  pageIndex: number,
  options: RenderOptions = {},
): boolean {
  if (pageIndex !== 0) return false
  const types = document.metadata.layout.pages
    .flatMap((page) => [...page.main, ...page.sidebar])
    .flatMap((id) => resolveSection(document, id)?.type ?? [])
  const lettersOnly = types.length > 0 && types.every((type) => type === 'cover-letter')
  return !lettersOnly || Boolean(options.includeCoverLetterHeader)
}

export const isRightToLeftLocale = (locale: string): boolean =>
  /^(ar|fa|he|ur|ps|yi|dv|ckb)\b/i.test(locale)
