import { factsOf } from './naming/name-phrases'
import { findDate } from './period'
import { joinLines, type TextLine } from './text-line'

const isPatent = (line: string) => /专利|著作权|\bZL/.test(line)

export function readPublications(lines: TextLine[]) {
  const text = joinLines(lines, '\t')
  const whole = text.split('\n')
  const titles = (factsOf('papers', [text])[0] ?? [])
    .filter(({ name }) => name === 'title')
    .map((one) => ({
      title: one.text.replace(/^《([^《》]+)》$/, '$1'),
      line: whole[one.line] ?? '',
    }))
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
