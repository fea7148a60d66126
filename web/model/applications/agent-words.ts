/** Marks that hide or turn text, and blanks that pass for letters. */
const UNSEEN = /[\p{Default_Ignorable_Code_Point}\p{Cc}\p{Cf}\u2800]/gu

const cut = (text: string, longest: number) =>
  text.length > longest ? `${text.slice(0, longest - 1)}…` : text

/** What an agent writes by itself, which a page may have told it to say: one line that looks as it reads. */
export const plainLine = (text: string, longest = 200): string =>
  cut(text.replaceAll(UNSEEN, ' ').replaceAll(/\s+/g, ' ').trim(), longest)

/** The same with lines of its own. */
export const plainLines = (text: string, longest = 600): string =>
  cut(
    text
      .split(/\r?\n/)
      .map((line) => plainLine(line, longest))
      .filter(Boolean)
      .join('\n'),
    longest,
  )
