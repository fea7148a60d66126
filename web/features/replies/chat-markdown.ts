// Behind backticks no further one may follow: "```npm start```" is code within a line.
const fence = /^ {0,3}(`{3,}(?![^]*`)|~{3,})([^]*)$/
const emptyComments = /<!--\s*-->|&lt;!--\s*--&gt;/g

interface OpenFence {
  run: string
  /** Where its first line stands in the output */
  at: number
}

const closes = (open: OpenFence, run: string, rest: string) =>
  run[0] === open.run[0] && run.length >= open.run.length && !rest.trim()

/** The part of a reply, complete or still being written, that is worth drawing. */
export function sanitizeStreamingMarkdown(markdown: string): string {
  const lines: string[] = []
  let open: OpenFence | null = null
  for (const line of markdown.split('\n')) {
    const [, run, rest = ''] = fence.exec(line) ?? []
    if (run && !open) open = { run, at: lines.length }
    else if (run && open && closes(open, run, rest)) open = null
    lines.push(run || open ? line : line.replace(emptyComments, ''))
  }
  // A reply cut off right after the start of a code block would show an empty one.
  if (open && lines.slice(open.at + 1).every((line) => !line.trim())) lines.length = open.at
  return lines.join('\n')
}

/** One-line previews: the words without their marks. */
export function markdownToPlainText(markdown: string): string {
  return markdown
    .replace(/!\[([^[\]]*)\]\([^)]*\)/g, '$1')
    .replace(/\[([^[\]]+)\]\([^)]*\)/g, '$1')
    .replace(/\*\*|~~|`+/g, '')
    .replace(/(^|\s)#{1,6}[ \t]+/g, '$1')
    .replace(/(^|\n)[ \t]*>[ \t]?/g, '$1')
    .trim()
}
