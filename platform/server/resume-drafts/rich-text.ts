import type { z } from 'zod'
import type { TextOrList } from '@/web/model/field-types'
import { hasListMark, paragraph, withoutListMark } from '@/web/model/resume/plain-lines'

export type Texts = z.infer<typeof TextOrList> | null | undefined

export const listOf = (texts: Texts): string[] =>
  (typeof texts === 'string' ? texts.split(/[、，；\n]/) : (texts ?? []))
    .map((text) => text.trim())
    .filter(Boolean)

const linesOf = (text: string | null | undefined) =>
  (text ?? '')
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean)

const bullets = (lines: readonly string[]) =>
  lines.length ? `<ul>${lines.map((line) => `<li>${paragraph(line)}</li>`).join('')}</ul>` : ''

/** One for each line: whole sentences, whose commas divide nothing. */
export const pointsOf = (texts: Texts): string[] =>
  typeof texts === 'string' ? linesOf(texts) : listOf(texts)

/** Plain texts as the résumé's rich text: a list, but for a single line and one that leads to the others. */
export function richText(text: string | null | undefined, points: Texts = []): string {
  const [first = '', ...rest] = linesOf(text)
  const isAlone = rest.length === 0 || (rest.length > 1 && /[:：]$/.test(first))
  const leads = isAlone && !hasListMark(first)
  const own = leads ? rest : [first, ...rest]
  const listed = [...own, ...pointsOf(points)].map(withoutListMark)
  return (leads && first ? paragraph(first) : '') + bullets(listed)
}
