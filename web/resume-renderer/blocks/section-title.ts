import type { ResumeSectionType } from '@/web/model/resume/items'
import { isResumeLocale } from '@/web/model/resume/present-words'
import { isPresentText } from '@/web/resume-renderer/semantic/shown-content'
import { englishTitles, localizedSectionTitles } from './section-title-texts'

interface SectionTitleRequest {
  sectionId: string
  /** The résumé's language tag. */
  locale: string
  sectionType: ResumeSectionType
  defaultEnglishTitle: string
}

/** Answers the title of a section that the author left without one. */
export type SectionTitleResolver = (request: SectionTitleRequest) => string | undefined

const defaultSectionTitleResolver: SectionTitleResolver = ({ locale, sectionType }) =>
  isResumeLocale(locale) ? localizedSectionTitles[locale][sectionType] : undefined

export function sectionDisplayTitle(
  section: { id: string; type: ResumeSectionType; title: string },
  locale: string,
  resolve: SectionTitleResolver = defaultSectionTitleResolver,
): string {
  if (isPresentText(section.title)) return section.title
  const defaultEnglishTitle = englishTitles[section.type]
  const title = resolve({
    sectionId: section.id,
    locale,
    sectionType: section.type,
    defaultEnglishTitle,
  })
  return isPresentText(title) ? title : defaultEnglishTitle
}
