/**
 * A font that holds only a document's own glyphs is named "ABCDEF+Name" in a PDF, with other letters
 * in every document: programs that join PDFs would else print one with the glyphs of the other. The
 * engine takes no "+", so the place is kept free and filled in afterwards.
 */
const PLACE = 'SUBSETX'

export const withSubsetPlace = (family: string) => `${PLACE}${family}`

export function nameSubsets(pdf: Uint8Array): void {
  const text = new TextDecoder('latin1').decode(pdf)
  const tag = new TextEncoder().encode(`${lettersOf(pdf)}+`)
  const name = `/${PLACE}`
  for (let at = text.indexOf(name); at >= 0; at = text.indexOf(name, at + 1)) pdf.set(tag, at + 1)
}

const SAMPLES = 4096

/** Six letters that another text would change. */
function lettersOf(pdf: Uint8Array): string {
  const step = Math.max(1, Math.floor(pdf.length / SAMPLES))
  let hash = pdf.length
  for (let at = 0; at < pdf.length; at += step) hash = (Math.imul(hash, 31) + (pdf[at] ?? 0)) | 0
  return Array.from({ length: 6 }, (_, index) =>
    String.fromCodePoint(65 + (Math.floor((hash >>> 0) / 26 ** index) % 26)),
  ).join('')
}
