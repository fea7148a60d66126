import type { PageText } from '@/platform/server/resumes/pages/page-text'

const DATE = /(?:19|20)\d{2}\s?(?:[./-]\s?\d{1,2}|年\s?\d{1,2}\s?月)/
/** Long dashes are read as several, as a Chinese one, or not at all. */
const DASH = /[-~～一—–2\s]*/
const PERIOD = new RegExp(`(${DATE.source})${DASH.source}(?=${DATE.source})`, 'g')
const ENDS_IN_DATE = new RegExp(`${DATE.source}${DASH.source}$`)
const BEGINS_WITH_DATE = new RegExp(`^${DASH.source}${DATE.source}`)

/** In letters; without a dash dates are as far apart only in columns of their own. */
const WIDEST_GAP = { dashed: 2.5, plain: 1.3 }
const DASHED = /[-~～一—–]\s*$|^\s*[-~～一—–]/

/** What a period goes on with behind a dash that parts it in a picture. */
function endOf(start: PageText, texts: PageText[]): PageText | undefined {
  const isWhole = start.text.replace(PERIOD, '') !== start.text
  if (isWhole || !ENDS_IN_DATE.test(start.text)) return undefined
  return texts.find((end) => {
    const isDashed = DASHED.test(start.text) || DASHED.test(end.text)
    const gap = (end.x - start.x - start.width) / start.size
    return (
      Math.abs(end.y - start.y) < start.size * 0.3 &&
      end.x > start.x &&
      gap < (isDashed ? WIDEST_GAP.dashed : WIDEST_GAP.plain) &&
      BEGINS_WITH_DATE.test(end.text)
    )
  })
}

/** Periods in one piece, with a plain dash. */
export function joinPeriods(texts: PageText[]): PageText[] {
  const ends = new Set<PageText>()
  const joined = texts.map((start) => {
    const end = endOf(start, texts)
    if (end) ends.add(end)
    const text = start.text + (end?.text ?? '')
    const width = end ? end.x + end.width - start.x : start.width
    return { ...start, text: text.replace(PERIOD, '$1 - '), width }
  })
  return joined.filter((_, at) => !ends.has(texts[at]!))
}
