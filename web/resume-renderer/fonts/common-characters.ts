const LATIN_AND_SIGNS = [
  [0x20, 0x24f],
  [0x2000, 0x2044],
] as const

let common: ReadonlySet<number> | undefined

/** What nearly every Chinese text is written with: the letters and signs of GB 2312, and Latin ones. */
export function commonCharacters(): ReadonlySet<number> {
  common ??= new Set(listCharacters())
  return common
}

function* listCharacters(): Generator<number> {
  for (const [first, last] of LATIN_AND_SIGNS) {
    for (let character = first; character <= last; character += 1) yield character
  }
  const decoder = new TextDecoder('gbk')
  for (let row = 0xa1; row <= 0xf7; row += 1) {
    for (let cell = 0xa1; cell <= 0xfe; cell += 1) {
      const character = decoder.decode(new Uint8Array([row, cell])).codePointAt(0) ?? 0
      if (!isUnknown(character)) yield character
    }
  }
}

/** Cells without a letter decode to a mark for it, or into the private area. */
const isUnknown = (character: number) =>
  character === 0xfffd || (character >= 0xe000 && character < 0xf900)

export function areCommon(characters: Iterable<number>): boolean {
  const inFont = commonCharacters()
  for (const character of characters) {
    if (character >= 0x20 && !inFont.has(character)) return false
  }
  return true
}
