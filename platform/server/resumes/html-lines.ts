import { type AnyNode, isTag, isText } from 'domhandler'
import { parseDocument } from 'htmlparser2'
import { linesOfText, type TextLine } from './text-line'

const SKIPPED = new Set(['head', 'style', 'script', 'template', 'xml'])
const BLOCKS = new Set(
  'address article aside blockquote body center dd div dl dt footer form h1 h2 h3 h4 h5 h6 header html li main nav ol p pre section table tbody tfoot thead tr ul'.split(
    ' ',
  ),
)

/** Web pages and what some editors save as Word files. */
export function linesOfHtml(html: string): TextLine[] {
  const lines: TextLine[] = []
  let text = ''
  let looks: Partial<TextLine> = {}
  const end = () => {
    lines.push(...linesOfText(text, looks))
    text = ''
  }
  const read = (node: AnyNode): void => {
    if (isText(node)) text += node.data.replace(/[ \t\r\n]+/g, ' ')
    if (!isTag(node) || SKIPPED.has(node.name)) return
    if (node.name === 'br') end()
    const isBlock = BLOCKS.has(node.name)
    const isCell = node.name === 'td' || node.name === 'th'
    const outer = looks
    if (isBlock) {
      end()
      looks = { isItem: node.name === 'li', look: /^h\d$/.test(node.name) ? node.name : '' }
    }
    node.children.forEach(read)
    if (isCell) text += '\t'
    if (isBlock) end()
    looks = outer
  }
  parseDocument(html).children.forEach(read)
  end()
  return lines
}
