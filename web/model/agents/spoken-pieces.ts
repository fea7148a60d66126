/** A part of what somebody has written. */
export interface Piece {
  text: string
  /** As it was written. */
  said: string
  /** What parts it from the piece before. */
  mark: string
  /** Where it is numbered. */
  place?: number
}

/** Where one answer may end and the next begin, the surest first. */
const CUTS = [/(\n+)/, /([\n。；;]+)/, /([。；;，,]+|(?<![a-z])\s+|\s+(?![a-z]))/i]

function piecesOf(said: string, cut: RegExp): Piece[] {
  const parts = said.split(cut)
  return parts.flatMap((part, at): Piece[] => {
    const text = part.trim()
    return at % 2 === 0 && text ? [{ text, said: text, mark: parts[at - 1] ?? '' }] : []
  })
}

/** "1.女 2.汉族", "1女 2汉族 3 7月2号": without marks no count is taken for one. */
function numberedIn(said: string): Piece[] {
  const starts: { at: number; end: number }[] = []
  for (let end = 0; ;) {
    const number = `(?:^|\\s)${starts.length + 1}(?:[.、．)）](?!\\d)|(?![\\d月日号天年个篇人分元%点块.:：-]))\\s*(?=\\S)`
    const found = new RegExp(number).exec(said.slice(end))
    if (!found) break
    starts.push({ at: end + found.index, end: end + found.index + found[0].length })
    end = starts.at(-1)!.end
  }
  const isList = starts[0]?.at === 0 && (starts.length > 2 || /^1[.、．)）]/.test(said))
  return (isList ? starts : []).map(({ end }, place) => {
    const text = said.slice(end, starts[place + 1]?.at).trim()
    return { text, said: text, mark: ' ', place }
  })
}

const SPACED_PHONE = /(?<!\d)(1\d{2})[\s-](\d{4})[\s-](\d{4})(?!\d)/g
/** "韩立新15244443333" */
const NAMED_PHONE =
  /(?<=\p{Script=Han})(?=1[3-9]\d{9}(?!\d))|(?<=(?<!\d)1[3-9]\d{9})(?=\p{Script=Han})/gu
const THANKS = /[，,。！!\s]*(?:谢谢.{0,2}|多谢|谢了|麻烦了|辛苦了)[。！!~～\s]*$/

/** In a text of several sentences they are a part of it. */
export const withoutThanks = (said: string): string =>
  /[。！\n].*[。！\n]/su.test(said.trim()) ? said.trim() : said.trim().replace(THANKS, '')

/** All ways to take a message apart. */
export function readingsOf(said: string): Piece[][] {
  const text = withoutThanks(said).replaceAll(SPACED_PHONE, '$1$2$3').replaceAll(NAMED_PHONE, ' ')
  return [numberedIn(text), ...CUTS.map((cut) => piecesOf(text, cut))].filter(
    (pieces) => pieces.length > 0,
  )
}
