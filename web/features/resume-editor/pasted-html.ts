import { hasListMark, paragraph, withoutListMark } from '@/web/model/resume/plain-lines'

/**
 * What word processors put on the clipboard, as the editor knows it. Their lists are paragraphs that
 * begin with a drawn bullet, and the editor has no tables.
 */
export function cleanPastedHtml(html: string): string {
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  for (const table of [...body.querySelectorAll('table')].toReversed()) becomeLines(table)
  let list: HTMLElement | undefined
  for (const item of body.querySelectorAll<HTMLElement>('p[style*="mso-list"]')) {
    const bullet = bulletOf(item)
    const tag = /^\s*[\da-z]{1,3}[.)、．]/i.test(bullet?.textContent ?? '') ? 'ol' : 'ul'
    bullet?.remove()
    if (item.previousElementSibling !== list || list?.localName !== tag) {
      list = body.ownerDocument.createElement(tag)
      item.before(list)
    }
    const line = body.ownerDocument.createElement('li')
    line.append(...item.childNodes)
    list.append(line)
    item.remove()
  }
  return body.innerHTML
}

const bulletOf = (item: HTMLElement) =>
  [...item.querySelectorAll('span')].find((span) =>
    /mso-list:\s*ignore/i.test(span.getAttribute('style') ?? ''),
  )

/** A line for each row, with its cells apart. */
function becomeLines(table: HTMLTableElement) {
  const lines = [...table.querySelectorAll('tr')].map((row) => {
    const line = table.ownerDocument.createElement('p')
    const cells = [...row.querySelectorAll('td, th')].map((cell) =>
      (cell.textContent ?? '').replaceAll(/\s+/g, ' ').trim(),
    )
    line.textContent = cells.filter(Boolean).join(' · ')
    return line
  })
  table.replaceWith(...lines)
}

/**
 * Plain lines, as copied out of a PDF or a chat: marked ones are a list, and within a list all are.
 * Nothing for a text that the editor takes as it is.
 */
export function listedLines(text: string, isInList: boolean): string | undefined {
  const lines = text.split(/[\r\n]+/).flatMap((line) => line.trim() || [])
  const marked = lines.filter(hasListMark)
  if (isInList ? lines.length === 0 : marked.length === 0 || lines.length === 1) return undefined
  const tag = /^\W?\d/.test(marked[0] ?? '') ? 'ol' : 'ul'
  const blocks = lines.map((line) => {
    const isListed = isInList || marked.includes(line)
    return isListed
      ? `<${tag}><li>${paragraph(withoutListMark(line))}</li></${tag}>`
      : paragraph(line)
  })
  return blocks.join('').replaceAll(`</${tag}><${tag}>`, '')
}
