import { entriesOf, readHeads, textBelow, withoutBrackets } from './entries'
import { headingOf } from './headings'
import type { NamedLine } from './naming/name-lines'

/** "Go, gRPC, Raft" beside a project's name tells what it was made with. */
const areTools = (text: string) => /[,，、]/.test(text) && !/\p{Script=Han}/u.test(text)

const isLab = (text: string) => /(实验室|课题组|研究院|研究所|中心|\blab)$/i.test(text)

/** Projects, and apart from them research in a laboratory. */
export function readProjects(named: NamedLine[]) {
  const entries = entriesOf(named)
  const heads = readHeads(
    'projects',
    entries.map(({ head }) => head),
  )
  const all = entries.map(({ heading, start, end, lines }, at) => {
    const { name, role, text = [], remark = [], place = [], lost = [] } = heads[at]!
    return {
      known: {
        project_name: name?.[0] ?? '',
        role: withoutBrackets(role?.[0] ?? ''),
        start_time: start,
        end_time: end,
      },
      lab_name:
        headingOf(heading) === 'research' ? [...remark, ...place, ...lost].find(isLab) : undefined,
      text: textBelow([...remark.filter(areTools), ...text, ...lost], lines),
    }
  })
  return {
    project_experience: all.flatMap(({ known, lab_name, text }) =>
      lab_name ? [] : [{ ...known, project_description: text }],
    ),
    research_experience: all.flatMap(({ known, lab_name, text }) =>
      lab_name ? [{ ...known, lab_name, description: text }] : [],
    ),
  }
}
