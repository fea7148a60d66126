/** Rich text of a résumé as Markdown. Its HTML is the editor's: no parser is needed for it. */
export function htmlToMarkdown(html: string): string {
  // Entities last, once: an escaped "<String>" would pass for a tag before.
  return trimmed(withEntities(convert(html)))
}

function convert(html: string): string {
  const text = listsConverted(html)
    .replaceAll(
      /<a\b(?=[^>]*\shref="([^"]*)")[^>]*>(.*?)<\/a\s*>/gis,
      (_, href: string, content: string) => `[${convert(content)}](${href})`,
    )
    .replaceAll(/<(strong|b)>(.*?)<\/\1\s*>/gis, '**$2**')
    .replaceAll(/<(em|i)>(.*?)<\/\1\s*>/gis, '_$2_')
    .replaceAll(/<(s|strike|del)(?:\s[^>]*)?>(.*?)<\/\1\s*>/gis, '~~$2~~')
    .replaceAll(/<u(?:\s[^>]*)?>(.*?)<\/u\s*>/gis, '<u>$1</u>')
    .replaceAll(LIST_ITEM, (_, content: string) => `- ${convert(content).trim()}\n`)
    .replaceAll(/<br\s*\/?>/gi, '\n')
    .replaceAll(/<\/(?:p|div|h[1-6]|ul|ol)\s*>/gi, '\n\n')
    .replaceAll(/<(?!\/?u>)[^>]*>/g, '')
  return trimmed(text)
}

const LIST_ITEM = /<li\b[^>]*>(.*?)<\/li\s*>/gis

/** Holds no other list. */
const INNERMOST_LIST = /<(ul|ol)\b([^>]*)>((?:(?!<[uo]l\b).)*?)<\/\1\s*>/gis

function listsConverted(html: string): string {
  let text = html
  for (;;) {
    const next = text.replaceAll(
      INNERMOST_LIST,
      (_, kind: string, attributes: string, items: string) =>
        `\n${itemsConverted(kind.toLowerCase() === 'ol', attributes, items)}\n`,
    )
    if (next === text) return text
    text = next
  }
}

function itemsConverted(ordered: boolean, attributes: string, items: string) {
  let number = Number(/\bstart\s*=\s*["']?(\d+)/i.exec(attributes)?.[1] ?? 1)
  return items.replaceAll(LIST_ITEM, (_, content: string) => {
    const marker = ordered ? `${number}. ` : '- '
    number += 1
    return `${marker}${convert(content).replaceAll('\n', `\n${' '.repeat(marker.length)}`)}\n`
  })
}

const ENTITIES: Record<string, string> = {
  '&amp;': '&',
  '&lt;': '<',
  '&gt;': '>',
  '&quot;': '"',
  '&#39;': "'",
  '&nbsp;': ' ',
}

const withEntities = (text: string) =>
  text.replaceAll(/&(?:amp|lt|gt|quot|#39|nbsp);/g, (entity) => ENTITIES[entity] ?? entity)

const trimmed = (text: string) =>
  text
    .replaceAll(/[ \t]+\n/g, '\n')
    .replaceAll(/\n{3,}/g, '\n\n')
    .trim()
