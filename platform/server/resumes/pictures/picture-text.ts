import type { Canvas } from '@napi-rs/canvas'
import type { PageText } from '@/platform/server/resumes/pages/page-text'
import { SEEN } from '@/platform/server/resumes/text-line'
import { joinPeriods } from './join-periods'
import { sizesOf } from './letter-sizes'
import { type Narrowing, narrowingOf } from './narrowing'
import type { ReadStrip, Recognition } from './recognition'

/** Less is no text but a drawing that looks like some. */
const CERTAIN = 0.6
/** Pages that can be read come to 0.95 and more; below this half of the fields would be wrong. */
const CLEAR = 0.9
/** Times the usual letters. */
const LARGE = 1.4

/** Dashes and bars look like Chinese letters. */
const inProperMarks = (text: string) =>
  text
    .replace(/(?<=[\d月日]\s?)[一－—–-](?=\s?(?:\d|至今|今))/g, '-')
    .replaceAll('丨', '|')
    .replace(/(?<=^|\s)一{1,2}(?=\s)/g, '—')
    .replace(/(?<=\d)x(?=\d)/g, '×')
    .replaceAll('丶', '、')
    .replace(/(?<=CET-?[46])(?=\d{3}(?!\d))/gi, ' ')
    .replace(/^((?:19|20)\d{2})(0[1-9]|1[0-2])(?=\s?\p{Script=Han})/u, '$1.$2')
    // Among letters, a nought or a one is one of them.
    .replace(/(?<=[a-z])1(?=[a-z])|(?<![\w.-])1(?=[a-z]{3}[\w.-]*@)/g, 'l')
    .replace(/(?<=[a-z])0(?=[a-z])/g, 'o')
    .replace(/(?<=[A-Z])0(?=[A-Z])/g, 'O')
    .replace(/[(（]([^()（）]*)[)）]/g, (_, inner: string) =>
      /\p{Script=Han}/u.test(inner) ? `（${inner}）` : `(${inner})`,
    )
    .replace(/(?<=[([]) | (?=[)\],.;])/g, '')

/** No line begins with such a mark: it is a bullet. */
const withBullet = (text: string) => text.replace(/^[，,。、；;：:?？!！]\s*(?!\d)/, '• ').trim()

/** A dash before a line looks like a Chinese one: several lines tell that it is none. */
const DASHED = /^一(?=[\p{Script=Han}A-Z]{2})/u
function withDashes(texts: PageText[]): PageText[] {
  const isList = texts.filter(({ text }) => DASHED.test(text)).length > 2
  return isList ? texts.map((one) => ({ ...one, text: one.text.replace(DASHED, '- ') })) : texts
}

const isClear = (lines: ReadStrip[]): boolean => {
  const length = lines.reduce((sum, { width }) => sum + width, 0)
  const certainty = lines.reduce((sum, line) => sum + line.certainty * line.width, 0) / length
  return lines.length > 0 && certainty >= CLEAR
}

/** The text in a picture of a page, laid straight, in the picture's own pixels; none if unclear. */
export async function textOfPicture(
  page: Canvas,
  { find, read }: Recognition,
): Promise<{ texts: PageText[]; narrowing: Narrowing }> {
  const { strips, lean } = await find(page)
  const lines: ReadStrip[] = []
  for (const strip of strips) {
    const line = await read(page, strip)
    if (line.certainty > CERTAIN && line.words.length > 0) lines.push(line)
  }
  const narrowing = narrowingOf(lines, page.height)
  if (!isClear(lines)) return { texts: [], narrowing }
  const sizeOf = sizesOf(lines, narrowing)
  const levelled = lines
    .map((line) => ({
      ...line,
      x: line.x + lean.slope * (line.y - page.height / 2) - line.width / 2,
      y: line.y - line.slope * (line.x - page.width / 2),
      size: sizeOf(line),
    }))
    .toSorted((a, b) => a.y - b.y)
  const sizes = levelled.map(({ size }) => size).toSorted((a, b) => a - b)
  const usual = sizes[sizes.length >> 1]!
  let level = -Infinity
  const texts = levelled.flatMap(({ words, x, y, size, height }) => {
    // What stands on one line has one base.
    if (y - level > size * 0.35) level = y
    const base = level + size * 0.38
    return words.map(({ text, start, end }, at) => ({
      text: at === 0 ? withBullet(inProperMarks(text)) : inProperMarks(text),
      x: x + start * height,
      y: base,
      width: (end - start) * height,
      size,
      // Names are much larger than headings; how much those are tells their size.
      look: size > usual * LARGE ? `${SEEN} large` : SEEN,
    }))
  })
  return { texts: joinPeriods(withDashes(texts)), narrowing }
}
