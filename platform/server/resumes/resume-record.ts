import { readAbilities } from './abilities'
import { readAbout } from './about'
import { withoutCoverLetter } from './cover-letter'
import { readFamily } from './family'
import { readHonors } from './honors'
import { readActivities, readWork } from './jobs'
import { splitList } from './lists'
import { nameLines } from './naming/name-lines'
import { readProjects } from './projects'
import { readPublications } from './publications'
import { levelIn, readSchools } from './schools'
import { createSections } from './sections'
import { joinLines, type TextLine } from './text-line'

/** Finds in a résumé's lines what a profile asks for. */
export function readResume(written: TextLine[]) {
  const lines = withoutCoverLetter(written)
  const sections = createSections(nameLines(lines))
  const { basic_info, position, schooling, level, hobbies, introduction } = readAbout(
    sections,
    lines,
  )
  const [latest, ...earlier] = readSchools(sections.of('edu'))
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
    ...readPublications(sections.textOf('paper')),
    ...withHobbies(
      readAbilities(
        { skills: sections.textOf('skill'), certificates: sections.textOf('cert') },
        readHonors(sections.textOf('honor')),
      ),
      [...hobbies, ...splitList(joinLines(sections.textOf('hobby')))],
    ),
    self_evaluation: {
      content: joinLines(sections.textOf('eval')) || joinLines(introduction),
    },
    family_members: readFamily(sections.textOf('family')),
    ...(others && { supplementary: { content: others } }),
    ...(position && { job_intentions: [{ intended_position: position }] }),
  }
}

const withHobbies = (abilities: ReturnType<typeof readAbilities>, hobbies: string[]) => ({
  ...abilities,
  skills: { ...abilities.skills, hobbies },
})
