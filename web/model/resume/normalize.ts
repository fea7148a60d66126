import { zhCN } from 'zod/locales'
import type { ResumeDates } from './dates'
import { ResumeDocument } from './document'
import type { ExperienceItem, ResumeSectionType } from './items'
import { presentLabel } from './present-words'
import { formatPeriod } from './print-dates'
import { inferDateFormat, parseResumeDateRange } from './read-dates'
import { resumeSectionKeys } from './sections'

/** The field that holds an entry's printed dates. */
export type DateKind = 'period' | 'date'
/** An item or a role; it has the field that its kind names. */
export type DatedEntry = { dates?: ResumeDates } & { [Kind in DateKind]?: string }

const dateKinds: Partial<Record<ResumeSectionType, DateKind>> = {
  experience: 'period',
  education: 'period',
  projects: 'period',
  volunteer: 'period',
  awards: 'date',
  certifications: 'date',
  publications: 'date',
}

/** The visitor may change the entries. Hidden and unfinished ones come too. */
export function visitDatedEntries(
  document: ResumeDocument,
  visit: (entry: DatedEntry, kind: DateKind) => void,
): void {
  const sections = [
    ...resumeSectionKeys.map((type) => ({ type, items: document.sections[type].items })),
    ...document.customSections,
  ]
  for (const { type, items } of sections) {
    const kind = dateKinds[type]
    if (!kind) continue
    for (const item of items) {
      visit(item as DatedEntry, kind)
      if (type !== 'experience') continue
      for (const role of (item as ExperienceItem).roles) visit(role, 'period')
    }
  }
}

function readDocument(input: unknown): ResumeDocument {
  const read = ResumeDocument.safeParse(input, { error: zhCN().localeError })
  if (read.success) return read.data
  const faults = read.error.issues.map(({ path, message }) => `${path.join('.')}：${message}`)
  throw new Error(`简历内容有误\n${faults.join('\n')}`, { cause: read.error })
}

/**
 * Checks and repairs a document of any origin, in a copy. Afterwards structured dates decide and
 * their printed texts follow; an editor of the text removes `dates`, so that the text is read anew.
 */
export function normalizeResume(input: unknown): ResumeDocument {
  const document = readDocument(input)
  const { page } = document.metadata
  const { locale } = page

  if (!page.dateFormat) {
    const texts: string[] = []
    visitDatedEntries(document, (entry, kind) => {
      if (!entry.dates && entry[kind]) texts.push(entry[kind])
    })
    page.dateFormat = inferDateFormat(texts, locale)
  }

  const format = page.dateFormat
  const present = presentLabel(locale)
  visitDatedEntries(document, (entry, kind) => {
    const mode = kind === 'date' ? 'single' : 'range'
    entry.dates ??= parseResumeDateRange(entry[kind] ?? '', locale, mode)
    entry[kind] = formatPeriod(entry.dates, locale, format, present)
  })
  return document
}
