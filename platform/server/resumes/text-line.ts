/** A line of a résumé in reading order. Pieces that stand well apart are parted by a tab. */
export interface TextLine {
  text: string
  /** Height of its letters, 0 where the file does not tell. */
  size: number
  /** Began with a bullet or a number, which is left out of the text. */
  isItem: boolean
  /** Reaches the edge of its column, where a sentence may have been broken. */
  isFull?: boolean
  /** Stands at the top of a second column, and goes on with nothing. */
  opensColumn?: boolean
}

const BULLET =
  /^\s*(?:[•·●○▪■◆◇◦►▶➢✓★*\u{F000}-\u{F8FF}]|[-–—](?=\s)|[(（]?\d{1,2}[)）、.．](?!\d))\s*/u

/** Some fonts draw a character as the radical of the same shape, which means another letter. */
const RADICALS =
  '⻅见⻆角⻉贝⻋车⻓长⻔门⻘青⻙韦⻚页⻛风⻜飞⻝食⻢马⻣骨⻤鬼⻥鱼⻦鸟⻧卤⻨麦⻩黄⻬齐⻮齿⻰龙⻳龟⺠民⺟母⻄西⻁虎⼾户'
const plainCharacters = new Map(
  Array.from(RADICALS.matchAll(/(.)(.)/gu), ([, radical = '', plain = '']) => [radical, plain]),
)
const withoutRadicals = (text: string) =>
  text.replace(
    /[\u2E80-\u2FD5]/g,
    (radical) => plainCharacters.get(radical) ?? radical.normalize('NFKC'),
  )

/** Pictures and keys written out as text, which would keep every pattern busy for minutes. */
const NO_WORDS = /[!-~]{200,}/g

export function textLine(letters: string, size = 0): TextLine {
  const raw = withoutRadicals(letters.replace(NO_WORDS, ' '))
  const isItem = BULLET.test(raw)
  const text = raw.replace(BULLET, '').replace(/[^\S\t]+/g, ' ')
  return { text: text.replace(/ *\t[\t ]*/g, '\t').trim(), size, isItem }
}

/** Texts without a layout: runs of blanks stand for the gaps. */
export const linesOfText = (text: string): TextLine[] =>
  text
    .split(/\r?\n/)
    .map((line) => textLine(line.replace(/[^\S\t]{3,}|\u3000{2,}/g, '\t')))
    .filter((line) => line.text !== '')
