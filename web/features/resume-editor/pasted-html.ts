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
