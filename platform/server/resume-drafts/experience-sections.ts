import type { ProfileRecord } from '@/web/model/profiles/profile-record'
import { answerIn, type DraftWords } from './draft-words'
import { entriesOf, joined, link, periodOf } from './entries'
import { listOf, pointsOf, richText, type Texts } from './rich-text'

/** What the person did, newest first as the profile has it. */
export function experienceSections(record: ProfileRecord, words: DraftWords) {
  const labelled = (label: string, text: string | null | undefined) =>
    text?.trim() ? `${label}${words.colon}${text.trim()}` : ''
  const technologies = (stack: Texts) =>
    labelled(words.technologies, listOf(stack).join(words.comma))
  return {
    education: entriesOf('education', record.education_background, (entry) => ({
      school: entry.school,
      degree: answerIn(words, entry.education_level || entry.degree),
      area: joined(' · ', entry.major, entry.institute),
      grade: joined(' / ', entry.score, entry.major_ranking || entry.ranking),
      location: entry.city ?? '',
      period: periodOf(entry),
      website: link(),
      description: richText(entry.experience_description, [
        labelled(words.courses, listOf(entry.major_courses).join(words.comma)),
        labelled(words.minor, entry.minor),
        labelled(words.field, entry.research_direction),
        labelled(words.thesis, entry.dissertation),
      ]),
    })),
    experience: entriesOf('experience', record.work_experience, (entry) => ({
      company: entry.company,
      position: joined(' · ', entry.position, entry.department),
      location: entry.location ?? '',
      period: periodOf(entry),
      website: link(),
      description: richText(entry.job_description || entry.responsibilities_and_achievements, [
        ...pointsOf(entry.achievements),
        technologies(entry.tech_stack),
      ]),
      roles: [],
    })),
    projects: entriesOf('projects', record.project_experience, (entry) => ({
      name: joined(' · ', entry.project_name, entry.role),
      period: periodOf(entry),
      website: link(entry.project_link),
      description: richText(joined('\n', entry.project_description, entry.responsibilities), [
        ...pointsOf(entry.achievements),
        technologies(entry.tech_stack),
      ]),
    })),
    volunteer: entriesOf('volunteer', record.extracurricular, (entry) => ({
      organization: joined(' · ', entry.organization, entry.activity_name, entry.position),
      location: '',
      period: periodOf(entry),
      website: link(),
      description: richText(entry.description || entry.summary),
    })),
    research: entriesOf('research', record.research_experience, (entry) => ({
      name: joined(' · ', entry.project_name, entry.lab_name, entry.role),
      period: periodOf(entry),
      website: link(),
      description: richText(
        joined('\n', entry.description, labelled(words.field, entry.research_direction)),
        entry.achievements,
      ),
    })),
    training: entriesOf('training', record.training_experience, (entry) => ({
      name: joined(' · ', entry.training_name, entry.training_org),
      period: periodOf(entry),
      website: link(),
      description: richText(joined('\n', entry.training_course, entry.training_description)),
    })),
  }
}
