import { headingOf } from './headings'
import type { NamedLine, Topic } from './naming/name-lines'
import { findDate, isOnlyDate } from './period'
import { isTest } from './tests-taken'
import type { TextLine } from './text-line'

/** "教育背景⇥2021.09 …", "技能：Python" and "证书 会计证" begin with a heading of their own. */
export function withoutHeading(line: TextLine): TextLine {
  const [date = '', tag = '', ...rest] = line.text.split('\t')
  // "2025.03 – 2026.05⇥兼职⇥…", where a line of time says what each of its points is.
  if (rest.length > 0 && tag.length <= 8 && isOnlyDate(date)) {
    return { ...line, text: [date, ...rest].join('\t') }
  }
  const [cut, heading] =
    /^([^\t:：】]{1,14})[\t:：】]\s*/.exec(line.text) ??
    /^(\p{Script=Han}{2,8}) (?=\S)/u.exec(line.text) ??
    []
  const isHeading = cut && !isTest(heading!) && !findDate(heading!)
  return isHeading ? { ...line, text: line.text.slice(cut.length) } : line
}

const TALKS = /会议|学术(?:报告|交流)|conference|presentations|\btalks/i

/** What usual headings head, where the rest of a short page tells nothing. */
const usual: Partial<Record<string, Topic>> = {
  education: 'edu',
  work: 'work',
  internship: 'work',
  projects: 'project',
  campus: 'campus',
  honors: 'honor',
  skills: 'skill',
  certificates: 'cert',
  hobbies: 'hobby',
  evaluation: 'eval',
}

/** What somebody said at a conference is neither an award nor a paper. */
function withTopics(named: NamedLine[]): NamedLine[] {
  let heading = ''
  return named.map((one) => {
    if (one.role === 'H') heading = one.line.text
    if (TALKS.test(heading)) return { ...one, section: 'other' }
    const section = (one.section === 'other' && usual[headingOf(heading) ?? '']) || one.section
    return { ...one, section }
  })
}

/** What a résumé says about one topic after another. */
export function createSections(written: NamedLine[]) {
  const named = withTopics(written)
  const of = (...topics: Topic[]) => named.filter(({ section }) => topics.includes(section))
  return {
    of,
    /** The same under each heading by itself. */
    partsOf(topic: Topic): { heading: string; lines: TextLine[] }[] {
      const parts = [{ heading: '', lines: [] as TextLine[] }]
      for (const { line, role } of of(topic)) {
        if (role === 'H') parts.push({ heading: line.text, lines: [] })
        else if (role !== 'n') parts.at(-1)!.lines.push(role === 'x' ? withoutHeading(line) : line)
      }
      return parts.filter(({ lines }) => lines.length > 0)
    },
    /** Without headings and the names of columns. */
    textOf: (topic: Topic): TextLine[] =>
      of(topic)
        .filter(({ role }) => role !== 'H' && role !== 'n')
        .map(({ line, role }) => (role === 'x' ? withoutHeading(line) : line)),
  }
}

export type Sections = ReturnType<typeof createSections>
