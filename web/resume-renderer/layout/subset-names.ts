/**
 * A font that holds only a document's own glyphs is named "ABCDEF+Name" in a PDF, with other letters
 * in every document: programs that join PDFs would else print one with the glyphs of the other. The
 * engine takes no "+", so the place is kept free and filled in afterwards.
 */
const PLACE = 'SUBSETX'

export const withSubsetPlace = (family: string) => `${PLACE}${family}`

const SLASH = 0x2f
const place = new TextEncoder().encode(PLACE)

export function nameSubsets(pdf: Uint8Array): void {
  const tag = new TextEncoder().encode(`${lettersOf(pdf)}+`)
  for (let at = pdf.indexOf(SLASH); at >= 0; at = pdf.indexOf(SLASH, at + 1)) {
    if (place.every((byte, index) => pdf[at + 1 + index] === byte)) pdf.set(tag, at + 1)
  }
}

const SAMPLES = 4096

/** Six letters that another text would change. */
function lettersOf(pdf: Uint8Array): string {
  let hash = pdf.length
  for (let sample = 0; sample < SAMPLES; sample += 1) {
    const byte = pdf[Math.floor((sample * pdf.length) / SAMPLES)] ?? 0
    hash = (hash * 31 + byte) % 26 ** 6
  }
  return Array.from({ length: 6 }, (_, index) =>
    String.fromCodePoint(65 + (Math.floor(hash / 26 ** index) % 26)),
  ).join('')
}
