import MarkdownIt, { type StateInline, type Token } from 'markdown-it'
import cjkFriendly from 'markdown-it-cjk-friendly'

export interface MarkdownBlock {
  /** Where its text starts */
  at: number
  tokens: Token[]
}

export interface ReadMarkdown {
  text: string
  blocks: MarkdownBlock[]
}

const formulas = [
  { start: '$$', pattern: /\$\$([^]+?)\$\$/y, isBlock: true },
  { start: '\\[', pattern: /\\\[([^]+?)\\\]/y, isBlock: true },
  { start: '\\(', pattern: /\\\(([^]+?)\\\)/y, isBlock: false },
  // Between two prices stands no formula: "$100 和 $200".
  { start: '$', pattern: /\$(?!\s)((?:\\.|\s(?!\$)|[^\\$\s])+)\$(?!\d)/y, isBlock: false },
]

function readFormula(state: StateInline, silent: boolean): boolean {
  const kind = formulas.find(({ start }) => state.src.startsWith(start, state.pos))
  if (!kind) return false
  kind.pattern.lastIndex = state.pos
  const [whole, formula = ''] = kind.pattern.exec(state.src) ?? []
  if (!whole) return false
  if (!silent) {
    const token = state.push('formula', '', 0)
    token.content = formula.trim()
    token.block = kind.isBlock
  }
  state.pos += whole.length
  return true
}

/** Models break the lines of a table cell with this one tag; all others stay text. */
function readBreakTag(state: StateInline, silent: boolean): boolean {
  const [tag] = /^<br ?\/?>/i.exec(state.src.slice(state.pos, state.pos + 6)) ?? []
  if (!tag) return false
  if (!silent) state.push('hardbreak', 'br', 0)
  state.pos += tag.length
  return true
}

const markdown = new MarkdownIt({ html: false, linkify: true }).use(cjkFriendly)
markdown.inline.ruler.before('escape', 'formula', readFormula)
markdown.inline.ruler.before('autolink', 'break_tag', readBreakTag)
// File names such as resume.md are no addresses.
markdown.linkify.set({ fuzzyLink: false, fuzzyEmail: false })
// Chinese text follows an address without a space.
const bareAddress = /\/\/[a-z\d.-]*[a-z\d](?::\d+)?(?:[/?#][!#-;=?-_a-~]*[\w/#=&%+~@-]|\/)?/iy
for (const scheme of ['http:', 'https:']) {
  markdown.linkify.add(scheme, {
    validate(text: string, at: number) {
      bareAddress.lastIndex = at
      return bareAddress.exec(text)?.[0].length ?? 0
    },
  })
}
// What draws the tokens decides which addresses may be opened; the others keep their words.
markdown.validateLink = () => true

function lineStarts(text: string): number[] {
  const starts = [0]
  for (let at = text.indexOf('\n'); at >= 0; at = text.indexOf('\n', at + 1)) starts.push(at + 1)
  return starts
}

function splitBlocks(tokens: Token[], text: string, offset: number): MarkdownBlock[] {
  const starts = lineStarts(text)
  const blocks: MarkdownBlock[] = []
  for (const token of tokens) {
    if (token.level === 0 && token.nesting !== -1) {
      blocks.push({ at: offset + (starts[token.map?.[0] ?? 0] ?? 0), tokens: [] })
    }
    blocks.at(-1)?.tokens.push(token)
  }
  return blocks
}

const isList = ({ tokens }: MarkdownBlock) => tokens[0]?.type.endsWith('_list_open')

/** The blocks that no further text can change: a blank line ends them, and a list may go on. */
function settledBlocks({ text, blocks }: ReadMarkdown): MarkdownBlock[] {
  const next = blocks.findLastIndex(({ at }, index) => {
    const before = blocks[index - 1]
    return !before || (!isList(before) && text.startsWith('\n\n', at - 2))
  })
  return blocks.slice(0, Math.max(next, 0))
}

const isOdd = (text: string, mark: RegExp) => (text.match(mark)?.length ?? 0) % 2 === 1

/** Closes what a half-written line has opened, so that no bare marks flash up. */
export function closeMarks(line: string): string {
  const text = line.replace(/!?\[([^[\]]*)(\]\([^()\s]*)?$/, '$1')
  if (isOdd(text, /`+/g)) return text.endsWith('`') ? text.replace(/`+$/, '') : `${text}\``
  if (!isOdd(text, /\*\*/g)) return text.replace(/(^|\s)[*~]+$/, '$1')
  if (text.endsWith('**')) return text.slice(0, -2)
  return `${text.replace(/\*$/, '').trimEnd()}**`
}

function finishLastLine(tokens: Token[]) {
  const last = tokens.findLast(({ nesting }) => nesting !== -1)
  if (last?.type !== 'inline') return
  const line = closeMarks(last.content)
  if (line !== last.content) last.children = markdown.parseInline(line, {})[0]?.children ?? []
}

export function readMarkdown(source: string): ReadMarkdown {
  const text = source.replace(/\r\n?/g, '\n')
  return { text, blocks: splitBlocks(markdown.parse(text, {}), text, 0) }
}

/** Reads a reply that grows: settled blocks stay the same objects and are not drawn again. */
export function readGrowingMarkdown(source: string, earlier: ReadMarkdown): ReadMarkdown {
  const text = source.replace(/\r\n?/g, '\n')
  const settled = settledBlocks(earlier)
  const end = earlier.blocks[settled.length]?.at ?? 0
  if (!text.startsWith(earlier.text.slice(0, end))) {
    return readGrowingMarkdown(source, { text: '', blocks: [] })
  }
  const rest = text.slice(end)
  const tokens = markdown.parse(rest, {})
  finishLastLine(tokens)
  return { text, blocks: [...settled, ...splitBlocks(tokens, rest, end)] }
}
