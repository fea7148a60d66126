import { headingOf } from './headings'
import { isName } from './names'
import { findDate } from './period'
import type { TextLine } from './text-line'

const TITLE = /^(?:自荐|求职|应聘)(?:信|书|函)$|^coverletter$/i
const SALUTATION = /^(?:尊敬|敬爱|亲爱)的.{2,20}[:：]|^dear .{2,40}[,:]$/i
const FAREWELL =
  /^(?:此致)?敬礼$|^(?:yours|best|kind|warm|sincerely)(?:truly|sincerely|faithfully|regards)?$/i

const lettersOf = (text: string) => text.replace(/[^\p{Letter}]/gu, '')

const isSigner = ({ text }: TextLine) => isName(text) || /^(?:自荐|求职|应聘|申请)[人者]/.test(text)
const isDate = ({ text }: TextLine) => findDate(text)?.rest === ''

/** Where the letter that begins at `from` is over: below its signature, else at the next heading. */
function endOf(lines: TextLine[], from: number): number {
  const farewell = lines.findIndex(({ text }, at) => at > from && FAREWELL.test(lettersOf(text)))
  if (farewell < 0) {
    const heading = lines.findIndex(({ text }, at) => at > from && headingOf(text))
    return heading < 0 ? lines.length : heading
  }
  let end = farewell + 1
  for (const isSigned of [isSigner, isDate]) if (lines[end] && isSigned(lines[end]!)) end++
  return end
}

/** A letter to the employer is often kept in the résumé's file; it tells none of its facts. */
export function withoutCoverLetter(lines: TextLine[]): TextLine[] {
  const from = lines.findIndex(({ text }) => TITLE.test(lettersOf(text)) || SALUTATION.test(text))
  return from < 0 ? lines : lines.toSpliced(from, endOf(lines, from) - from)
}
