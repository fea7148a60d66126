import { factsOf } from './naming/name-phrases'
import { findDate } from './period'
import { joinLines, type TextLine } from './text-line'

const isPatent = (line: string) => /专利|著作权|\bZL/.test(line)

export function readPublications(parts: { heading: string; lines: TextLine[] }[]) {
  const texts = parts.map(({ lines }) => joinLines(lines, '\t'))
  const titles = factsOf('papers', texts).flatMap((facts, at) => {
    // What a heading says about all of them they needn't say themselves.
    const about = /论文|成果/.test(parts[at]!.heading) ? '' : parts[at]!.heading
    return facts
      .filter(({ name }) => name === 'title')
      .map((one) => ({
        title: one.text.replace(/^《([^《》]+)》$/, '$1'),
        line: `${about} ${texts[at]!.split('\n')[one.line] ?? ''}`,
      }))
  })
  return {
    publications: titles
      .filter(({ line }) => !isPatent(line))
      .map(({ title, line }) => ({ title, publication_date: findDate(line)?.date ?? '' })),
    patents: titles
      .filter(({ line }) => isPatent(line))
      .map(({ title, line }) => ({
        patent_name: title,
        patent_number: /ZL[\d.X]+/.exec(line)?.[0] ?? '',
      })),
  }
}
