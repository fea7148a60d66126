import type { ProfileRecord } from '@/web/model/profiles/profile-record'
import { answerIn, type DraftWords } from './draft-words'
import { entriesOf, joined, link, monthOf } from './entries'
import { listOf, richText } from './rich-text'

/** What the person knows, and what others have attested. */
export function abilitySections(record: ProfileRecord, words: DraftWords) {
  const { skills, basic_info: person } = record
  const hobbies = [skills?.hobbies, person.hobbies, record.self_evaluation?.hobbies]
  return {
    skills: skillEntries(record, words),
    languages: languageEntries(record, words),
    interests: interestEntries([...new Set(hobbies.flatMap(listOf))], words),
    awards: entriesOf('awards', record.honors, (honor) => ({
      title: withRank(honor.honor_name, honor.award || honor.award_grade),
      awarder: honor.awarding_body ?? '',
      date: monthOf(honor.honor_date),
      website: link(),
      description: richText(honor.description),
    })),
    certifications: [
      ...entriesOf('certificate', record.certificates, (certificate) => ({
        title: joined(' · ', certificate.certificate_name, certificate.level, certificate.score),
        issuer: certificate.issuing_organization ?? '',
        date: monthOf(certificate.obtained_date),
        website: link(),
        description: richText(certificate.description),
      })),
      ...entriesOf('test', untoldTests(record), (test) => ({
        title: joined(' ', test.test_name, test.score),
        issuer: '',
        date: monthOf(test.test_date),
        website: link(),
        description: '',
      })),
    ],
    publications: [
      ...entriesOf('publication', record.publications, (paper) => ({
        title: paper.title,
        publisher: joined(' · ', paper.journal, paper.authorship_role),
        date: monthOf(paper.publication_date),
        website: link(paper.publication_link),
        description: richText(paper.summary),
      })),
      ...entriesOf('patent', record.patents, (patent) => ({
        title: patent.patent_name,
        publisher: joined(' · ', patent.patent_type, patent.patent_number),
        date: monthOf(patent.publication_date),
        website: link(),
        description: richText(patent.patent_description),
      })),
    ],
  }
}

/** Single words: one line holds them all. */
const interestEntries = (hobbies: readonly string[], words: DraftWords) =>
  entriesOf('interests', hobbies.length > 0 ? [hobbies.join(words.comma)] : [], (name) => ({
    name,
    icon: '',
    iconColor: '',
    keywords: [],
  }))

/** Many awards have their rank in their name. */
const withRank = (award: string, rank: string | null | undefined) =>
  rank && award.includes(rank) ? award : joined(' · ', award, rank)

/** Tests whose result already stands among the languages. */
function untoldTests({ skills, standardized_tests: tests }: ProfileRecord) {
  const languages = listOf(skills?.languages)
  return tests.filter(
    ({ test_name: name, score }) =>
      !languages.some((text) => text.includes(name) && text.includes(score?.trim() || name)),
  )
}

function skillEntries(
  { skills, computer_skills_detail: known = [], ...record }: ProfileRecord,
  words: DraftWords,
) {
  const groups = [
    { name: words.computerSkills, keywords: listOf(skills?.computer_skills) },
    { name: words.otherSkills, keywords: listOf(skills?.other_skills) },
    {
      name: words.aiTools,
      keywords: (record.ai_tool_applications ?? []).flatMap((entry) =>
        listOf(entry.tools_and_models),
      ),
    },
  ].filter(({ keywords }) => keywords.length > 0)
  const single = known.map((skill) => ({
    name: skill.name,
    proficiency: joined(' · ', answerIn(words, skill.proficiency || skill.level), skill.score),
  }))
  return entriesOf('skill', [...groups, ...single], (skill) => ({
    icon: '',
    iconColor: '',
    proficiency: '',
    level: 0,
    keywords: [],
    ...skill,
  }))
}

function languageEntries(
  { skills, language_proficiency: known = [] }: ProfileRecord,
  words: DraftWords,
) {
  const detailed = known.map((entry) => ({
    language: answerIn(words, entry.language),
    fluency: joined(
      ' · ',
      entry.certificate_name,
      entry.level,
      entry.score,
      answerIn(words, entry.proficiency || entry.listening_speaking),
    ),
  }))
  const named = listOf(skills?.languages)
    .filter((text) => !known.some(({ language }) => text.startsWith(language)))
    .map((language) => ({ language: answerIn(words, language), fluency: '' }))
  return entriesOf('language', [...detailed, ...named], (entry) => ({ ...entry, level: 0 }))
}
