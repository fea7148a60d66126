/**
 * A font that holds only a document's own glyphs is named "ABCDEF+Name" in a PDF, with other letters
 * in every document: programs that join PDFs would else print one with the glyphs of the other. The
 * engine takes no "+", so the place is kept free and filled in afterwards.
 */
const PLACE = 'SUBSETX'

export const withSubsetPlace = (family: string) => `${PLACE}${family}`

const place = new TextEncoder().encode(`/${PLACE}`)
const [SLASH = 0, FIRST] = place

export function nameSubsets(pdf: Uint8Array): void {
  const tag = new TextEncoder().encode(`${lettersOf(pdf)}+`)
  for (let at = pdf.indexOf(SLASH); at >= 0; at = pdf.indexOf(SLASH, at + 1)) {
    const isPlace = pdf[at + 1] === FIRST && place.every((byte, index) => pdf[at + index] === byte)
    if (isPlace) pdf.set(tag, at + 1)
  }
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
