import { linesOfText, type TextLine } from './text-line'

/** Groups that hold no text of the page, beside those marked with \*. */
const HIDDEN =
  /^\\(?:fonttbl|colortbl|stylesheet|info|pict|listtable|listoverridetable|themedata|footer[lrf]?|fldinst|object)(?![a-z])/

const WORDS: Record<string, string> = {
  par: '\n',
  line: '\n',
  row: '\n',
  tab: '\t',
  cell: '\t',
  emdash: '—',
  endash: '–',
  bullet: '•',
  lquote: '‘',
  rquote: '’',
  ldblquote: '“',
  rdblquote: '”',
}

const TOKEN = /\\'([0-9a-f]{2})|\\([a-z]+)(-?\d+)? ?|\\([^a-z'])|([{}])|([^\\{}\r\n]+)/giy

/** Rich text as editors save it, often under the name of a Word file. */
export function linesOfRtf(rtf: string): TextLine[] {
  const decoder = new TextDecoder(
    /\\ansicpg(950|936|65001)/.exec(rtf)?.[1] === '950' ? 'big5' : 'gb18030',
  )
  let text = ''
  let bytes: number[] = []
  /** How many characters stand in for one that older readers lack, by group. */
  let skips = 1
  const outer: number[] = []
  let toSkip = 0
  const flush = () => {
    if (bytes.length > 0) text += decoder.decode(new Uint8Array(bytes))
    bytes = []
  }
  const add = (letters: string) => {
    flush()
    text += letters
  }
  TOKEN.lastIndex = 0
  for (let found = TOKEN.exec(rtf); found; found = TOKEN.exec(rtf)) {
    const [, hex, word, number, symbol, brace, plain] = found
    if (hex) {
      if (toSkip > 0) toSkip--
      else bytes.push(Number.parseInt(hex, 16))
    } else if (word === 'u') {
      add(String.fromCharCode((Number(number) + 65_536) % 65_536))
      toSkip = skips
    } else if (word === 'uc') skips = Number(number)
    else if (word) add(WORDS[word] ?? '')
    else if (symbol) add(symbol === '~' ? ' ' : /[\\{}]/.test(symbol) ? symbol : '')
    else if (brace === '{') {
      outer.push(skips)
      const inside = rtf.slice(TOKEN.lastIndex, TOKEN.lastIndex + 30)
      if (inside.startsWith('\\*') || HIDDEN.test(inside))
        TOKEN.lastIndex = endOfGroup(rtf, TOKEN.lastIndex)
    } else if (brace === '}') skips = outer.pop() ?? 1
    else if (plain) {
      add(plain.slice(toSkip))
      toSkip = Math.max(0, toSkip - plain.length)
    }
    while (/[\r\n]/.test(rtf[TOKEN.lastIndex] ?? '')) TOKEN.lastIndex++
  }
  flush()
  return linesOfText(text)
}

/** Where the brace stands that closes the group. */
function endOfGroup(rtf: string, from: number): number {
  let depth = 1
  for (let at = from; at < rtf.length; at++) {
    if (rtf[at] === '\\') at++
    else if (rtf[at] === '{') depth++
    else if (rtf[at] === '}' && --depth === 0) return at
  }
  return rtf.length
}
