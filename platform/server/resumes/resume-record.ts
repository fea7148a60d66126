import { readAbout } from './about'
import { readFamily } from './family'
import { readActivities, readWork } from './jobs'
import { splitList } from './lists'
import { readMerits } from './merits'
import { type NamedLine, nameLines } from './naming/name-lines'
import { joinTitles } from './naming/whole-titles'
import { inOneLanguage } from './one-language'
import { readProjects } from './projects'
import { readPublications } from './publications'
import { levelIn, readSchools } from './schools'
import { createSections } from './sections'
import { joinLines, type TextLine } from './text-line'

/** Cover letters are left out; one word below a heading is none. */
const withoutLetters = (named: NamedLine[]) =>
  named.flatMap((one, at) => {
    const [above, below] = [named[at - 1], named[at + 1]]
    const isHeaded = above?.role === 'H' && (!below || below.role === 'H')
    if (one.section !== 'letter') return one
    return isHeaded && above.section !== 'letter' ? { ...one, section: above.section } : []
  })

/** Finds in a résumé's lines what a profile asks for. */
export function readResume(written: TextLine[]) {
  const named = withoutLetters(inOneLanguage(joinTitles(nameLines(written, 'bt'))))
  const lines = named.map(({ line }) => line)
  const sections = createSections(named)
  const { basic_info, position, schooling, level, hobbies, introduction } = readAbout(
    sections,
    lines,
  )
  const [latest, ...earlier] = readSchools(sections.of('edu'))
  const merits = readMerits(sections)
  const others = joinLines(sections.textOf('other'))
  return {
    profile_schema_version: 2,
    basic_info,
    // Forms ask for the level beside the person.
    education_background: latest
      ? [{ ...latest, ...(!latest.education_level && levelIn(level ?? '')) }, ...earlier]
      : [schooling],
    work_experience: readWork(sections.of('work')),
    ...readProjects(sections.of('project')),
    extracurricular: readActivities(sections.of('campus')),
    ...readPublications(sections.partsOf('paper')),
    ...merits,
    skills: {
      ...merits.skills,
      hobbies: [...hobbies, ...splitList(joinLines(sections.textOf('hobby')))],
    },
    self_evaluation: {
      content: joinLines(sections.textOf('eval')) || joinLines(introduction),
    },
    family_members: readFamily(sections.textOf('family')),
    ...(others && { supplementary: { content: others } }),
    ...(position && { job_intentions: [{ intended_position: position }] }),
  }
}
