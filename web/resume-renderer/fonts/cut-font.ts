/** What we call of HarfBuzz's subsetter: addresses and lengths in its own memory. */
interface Subsetter {
  memory: WebAssembly.Memory
  _initialize(): void
  malloc(size: number): number
  hb_blob_create(data: number, length: number, mode: number, user: number, destroy: number): number
  hb_blob_destroy(blob: number): void
  hb_blob_get_length(blob: number): number
  hb_blob_get_data(blob: number, length: number): number
  hb_face_create(blob: number, index: number): number
  hb_face_destroy(face: number): void
  hb_face_reference_blob(face: number): number
  hb_set_add(set: number, codePoint: number): void
  hb_subset_input_create_or_fail(): number
  hb_subset_input_destroy(input: number): void
  hb_subset_input_unicode_set(input: number): number
  hb_subset_or_fail(face: number, input: number): number
}

const WRITABLE = 2

/** The subsetter's memory has 68 MB and never grows; cuts need the rest of it. */
const FONTS_PER_MEMORY = 40_000_000

export interface FontCutter {
  /** Keeps the font in the cutter's memory: a cut then takes milliseconds. */
  open(font: Uint8Array): OpenFont
}

export interface OpenFont {
  /** A font with only the glyphs that these characters need, whatever the letters join to. */
  cut(characters: Iterable<number>): Uint8Array
}

/** Pages and the build each bring HarfBuzz's module in their own way. */
export function createFontCutter(module: WebAssembly.Module): FontCutter {
  let current: { harfbuzz: Subsetter; room: number } | undefined
  return {
    open(font) {
      if (!current || current.room < font.length) {
        const { exports } = new WebAssembly.Instance(module, {})
        const harfbuzz = exports as unknown as Subsetter
        harfbuzz['_initialize']()
        current = { harfbuzz, room: FONTS_PER_MEMORY }
      }
      current.room -= font.length
      return openFont(current.harfbuzz, font)
    },
  }
}

function openFont(harfbuzz: Subsetter, font: Uint8Array): OpenFont {
  const data = harfbuzz.malloc(font.length)
  new Uint8Array(harfbuzz.memory.buffer).set(font, data)
  const blob = harfbuzz.hb_blob_create(data, font.length, WRITABLE, 0, 0)
  const face = harfbuzz.hb_face_create(blob, 0)
  harfbuzz.hb_blob_destroy(blob)
  return {
    cut(characters) {
      const input = harfbuzz.hb_subset_input_create_or_fail()
      const wanted = harfbuzz.hb_subset_input_unicode_set(input)
      for (const character of characters) harfbuzz.hb_set_add(wanted, character)
      const cut = harfbuzz.hb_subset_or_fail(face, input)
      harfbuzz.hb_subset_input_destroy(input)
      // A font that can't be cut is printed with as it is.
      const bytes = readFace(harfbuzz, cut || face)
      if (cut) harfbuzz.hb_face_destroy(cut)
      return bytes
    },
  }
}

function readFace(harfbuzz: Subsetter, face: number): Uint8Array {
  const blob = harfbuzz.hb_face_reference_blob(face)
  const length = harfbuzz.hb_blob_get_length(blob)
  const start = harfbuzz.hb_blob_get_data(blob, 0)
  const bytes = new Uint8Array(harfbuzz.memory.buffer).slice(start, start + length)
  harfbuzz.hb_blob_destroy(blob)
  return bytes
}
