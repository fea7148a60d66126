/** A line of a résumé in reading order. Pieces that stand well apart are parted by a tab. */
export interface TextLine {
  text: string
  /** Height of its letters, 0 where the file does not tell. */
  size: number
  /** Began with a bullet or a number, which is left out of the text. */
  isItem: boolean
  /** Lines in the same letters share it. */
  look?: string | undefined
  /** How many more letters the page's edge would have left room for. */
  room?: number
  /** White above it: 1 where it is as narrow as between the lines of a paragraph. */
  gap?: number
  /** Stands at the top of a second column, and goes on with nothing. */
  opensColumn?: boolean
}

/** The look of letters that were read in a picture. */
export const SEEN = 'seen'

/** Stands for a heading that is a picture. */
export const PICTURE = '▣'

const BULLET =
  /^\s*(?:\{(?=\s)|[•·●○◎◉⚫▪▫■□◼◾◆◇❖◦‣⁃►▶▸▹▷➢➤➔→✓✔✦✧★☆※*\u{F000}-\u{F8FF}]|[-+‐‑‒–—―](?=\s)|[(（[]?\d{1,2}(?:[)）\]、]|[.．](?!\d))|[(（][一二三四五六七八九十]{1,3}[)）])\s*/u

/**
 * Fonts draw characters of the same shape once, and files then name the first of them: a radical or a
 * rare character that means something else.
 */
const SAME_SHAPES =
  '⻅见⻆角⻉贝⻋车⻓长⻔门⻘青⻙韦⻚页⻛风⻜飞⻝食⻢马⻣骨⻤鬼⻥鱼⻦鸟⻧卤⻨麦⻩黄⻬齐⻮齿⻰龙⻳龟⺠民⺟母⻄西⻁虎⼾户㬵胶胊朐晩晚'
const plainCharacters = new Map(
  Array.from(SAME_SHAPES.matchAll(/(.)(.)/gu), ([, rare = '', plain = '']) => [rare, plain]),
)
/** Radicals, compatibility characters, and letters and digits as wide as a character. */
const RARE =
  /[\u2E80-\u2FD5\uF900-\uFAFF\uFB00-\uFB06０-９Ａ-Ｚａ-ｚ＋．／＠＿㬵胊晩]|[\u{2F800}-\u{2FA1F}]/gu
const INVISIBLE = /\u00AD|[\u200B-\u200F]|\u2060|\uFE0E|\uFE0F|\uFEFF/g
export const inPlainCharacters = (text: string) =>
  text
    .replace(INVISIBLE, '')
    .replaceAll('―', '—')
    .replace(/[∕⁄]/g, '/')
    // A stroke that looks like the bar between two cells.
    .replace(/(?<=\s)丨(?=\s)/g, '|')
    .replace(RARE, (rare) => plainCharacters.get(rare) ?? rare.normalize('NFKC'))

/** Pictures and keys written out as text, which would keep every pattern busy for minutes. */
const NO_WORDS = /[!-~]{200,}/g

/** Job boards write whom they have given a résumé to, where nobody sees it. */
const MARK = /(?<!\S)(?=\S*\d)(?=\S*[a-z])[\w~=+/-]{28,}(?!\S)/gi

/** "姓    名", spaced out to the width of its neighbours. */
const SPACED_LABEL =
  /(?<!\p{Letter})([姓性民籍电手邮微学专年生政]) *[\s\u3000]+ *(名|别|族|贯|话|机|箱|信|历|业|校|龄|日)(?=$|[\s\u3000:：])/gu

export function textLine(letters: string, looks: Partial<TextLine> = {}): TextLine {
  const raw = inPlainCharacters(letters.replace(NO_WORDS, ' ').replace(MARK, ' '))
  const isItem = looks.isItem || BULLET.test(raw)
  const text = raw
    .replace(BULLET, '')
    .replace(SPACED_LABEL, '$1$2')
    .replace(/[^\S\t]+/g, ' ')
    // A mark between a date and what it is about is no letter of that.
    .replace(/\t[•●○◦] ?(?![•●○◦☆★ ])/g, '\t')
  return { size: 0, ...looks, text: text.replace(/ *\t[\t ]*/g, '\t').trim(), isItem }
}

const isWritten = ({ text }: TextLine) => text !== ''

/** Texts without a layout: runs of blanks stand for the gaps. */
export const linesOfText = (text: string, looks?: Partial<TextLine>): TextLine[] =>
  text
    .split(/\r\n?|\n/)
    .map((line) => {
      const labelled = line.replace(SPACED_LABEL, '$1$2')
      return textLine(labelled.replace(/[^\S\t]{3,}|\u3000{2,}|(?<=\S)\u3000(?=\S)/g, '\t'), looks)
    })
    .filter(isWritten)

/** Room that the first word of a line takes, in letters of full width. */
function firstWord(text: string): number {
  const [word = ''] = /^(?:[\p{Script=Han}“‘《（(]|[^\s\p{Script=Han}]+)/u.exec(text) ?? []
  return /\p{Script=Han}/u.test(word) ? word.length : word.length * 0.6
}

/** Lines that the page's edge has broken are one again. */
export function joinLines(lines: TextLine[], between = ' '): string {
  const hasItems = lines.some(({ isItem }) => isItem)
  let text = ''
  for (const [at, line] of lines.entries()) {
    const before = lines[at - 1]
    const isBroken = before?.room !== undefined && before.room < firstWord(line.text) + 0.5
    // "Java / MySQL" may break before or behind what parts it.
    const isParted = /[、/]$/.test(before?.text ?? '') || /^[、/，,|｜]/.test(line.text)
    const isHyphened = /[a-z]-$/.test(before?.text ?? '') && /^[a-z]/.test(line.text)
    const isOver = /[。；;!！:：]$/.test(before?.text ?? '') && !hasItems
    const goesOn = (isBroken || isParted || isHyphened) && !line.isItem && !isOver
    const areWords = /[\w,.)]$/.test(text) && /^[\w(/]/.test(line.text)
    const gap = goesOn ? (areWords ? ' ' : '') : '\n'
    text += (before ? gap : '') + line.text.replaceAll('\t', between)
  }
  return text
}
