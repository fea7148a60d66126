import { joined } from '@/web/resume-renderer/layout/bytes'

/** How far a point moves to the right for each unit that it lies above the baseline. */
const SLANT = 0.2

interface Table {
  tag: string
  bytes: Uint8Array
}

const viewOf = ({ buffer, byteOffset, byteLength }: Uint8Array) =>
  new DataView(buffer, byteOffset, byteLength)

/**
 * A TrueType font with its glyphs leaning, as browsers show families without italics: Chinese ones
 * have none.
 */
export function slantedFont(font: Uint8Array): Uint8Array {
  const tables = readTables(font)
  const table = (tag: string) => tables.find((one) => one.tag === tag)?.bytes
  const [head, loca, glyf, hhea, hmtx] = ['head', 'loca', 'glyf', 'hhea', 'hmtx'].map(table)
  if (!head || !loca || !glyf || !hhea || !hmtx) return font
  const isLong = viewOf(head).getInt16(50) === 1
  const places = viewOf(loca)
  const placeOf = (glyph: number) =>
    isLong ? places.getUint32(glyph * 4) : places.getUint16(glyph * 2) * 2
  const count = loca.length / (isLong ? 4 : 2) - 1
  const glyphs = Array.from({ length: count }, (_, glyph) =>
    slantedGlyph(glyf.subarray(placeOf(glyph), placeOf(glyph + 1))),
  )

  const newLoca = new Uint8Array((count + 1) * 4)
  let end = 0
  for (const [glyph, { bytes }] of glyphs.entries()) {
    end += bytes.length
    viewOf(newLoca).setUint32((glyph + 1) * 4, end)
  }
  const newHead = head.slice()
  viewOf(newHead).setInt16(50, 1)
  const changed: Record<string, Uint8Array> = {
    head: newHead,
    loca: newLoca,
    glyf: joined(glyphs.map(({ bytes }) => bytes)),
    hmtx: shiftedBearings(hmtx, viewOf(hhea).getUint16(34), glyphs),
  }
  return writeFont(
    font,
    tables.map(({ tag, bytes }) => ({ tag, bytes: changed[tag] ?? bytes })),
  )
}

function readTables(font: Uint8Array): Table[] {
  const view = viewOf(font)
  return Array.from({ length: view.getUint16(4) }, (_, index) => {
    const at = 12 + 16 * index
    const start = view.getUint32(at + 8)
    return {
      tag: String.fromCharCode(...font.subarray(at, at + 4)),
      bytes: font.subarray(start, start + view.getUint32(at + 12)),
    }
  })
}

const aligned = (length: number) => Math.ceil(length / 4) * 4

function writeFont(font: Uint8Array, tables: readonly Table[]): Uint8Array {
  const start = 12 + 16 * tables.length
  const length = tables.reduce((sum, { bytes }) => sum + aligned(bytes.length), start)
  const written = new Uint8Array(length)
  written.set(font.subarray(0, start))
  let at = start
  for (const [index, { bytes }] of tables.entries()) {
    written.set(bytes, at)
    viewOf(written).setUint32(12 + 16 * index + 8, at)
    viewOf(written).setUint32(12 + 16 * index + 12, bytes.length)
    at += aligned(bytes.length)
  }
  return written
}

interface SlantedGlyph {
  bytes: Uint8Array
  /** Of its left edge. */
  shift: number
}

/** Readers place a glyph by its left edge, which must be where the metrics say. */
function shiftedBearings(hmtx: Uint8Array, wide: number, glyphs: readonly SlantedGlyph[]) {
  const shifted = hmtx.slice()
  const view = viewOf(shifted)
  for (const [glyph, { shift }] of glyphs.entries()) {
    const at = glyph < wide ? glyph * 4 + 2 : wide * 4 + (glyph - wide) * 2
    if (at + 2 <= shifted.length) view.setInt16(at, view.getInt16(at) + shift)
  }
  return shifted
}

function slantedGlyph(glyph: Uint8Array): SlantedGlyph {
  if (glyph.length === 0) return { bytes: glyph, shift: 0 }
  const view = viewOf(glyph)
  const contours = view.getInt16(0)
  const body = contours < 0 ? slantedParts(glyph) : slantedOutline(glyph, contours)
  const [left, bottom, right, top] = [2, 4, 6, 8].map((at) => view.getInt16(at)) as [
    number,
    number,
    number,
    number,
  ]
  const edges = body.edges ?? [left + lean(bottom), right + lean(top)]
  const bytes = new Uint8Array(aligned(10 + body.bytes.length))
  bytes.set(glyph.subarray(0, 10))
  bytes.set(body.bytes, 10)
  viewOf(bytes).setInt16(2, edges[0])
  viewOf(bytes).setInt16(6, edges[1])
  return { bytes, shift: edges[0] - left }
}

const lean = (height: number) => Math.round(height * SLANT)

interface GlyphBody {
  bytes: Uint8Array
  edges?: [left: number, right: number]
}

const ON_CURVE = 1
const REPEATED = 8
/** Of the flags: whether a distance takes one byte, and its sign or that it is none. */
const ACROSS = { short: 2, same: 16 }
const UPWARDS = { short: 4, same: 32 }

function slantedOutline(glyph: Uint8Array, contours: number): GlyphBody {
  const view = viewOf(glyph)
  if (contours === 0) return { bytes: glyph.subarray(10) }
  const count = view.getUint16(10 + (contours - 1) * 2) + 1
  let at = 10 + contours * 2
  at += 2 + view.getUint16(at)
  const before = glyph.subarray(10, at)

  const flags: number[] = []
  while (flags.length < count) {
    const flag = glyph[at++] ?? 0
    const times = flag & REPEATED ? (glyph[at++] ?? 0) : 0
    for (let time = 0; time <= times; time += 1) flags.push(flag)
  }
  const readPlaces = ({ short, same }: typeof ACROSS) => {
    let place = 0
    return flags.map((flag) => {
      if (flag & short) place += (flag & same ? 1 : -1) * (glyph[at++] ?? 0)
      else if (!(flag & same)) {
        place += view.getInt16(at)
        at += 2
      }
      return place
    })
  }
  const across = readPlaces(ACROSS)
  const heights = readPlaces(UPWARDS)
  const leaning = across.map((place, point) => place + lean(heights[point] ?? 0))

  const bytes = new Uint8Array(before.length + count * 5)
  bytes.set(before)
  bytes.set(
    flags.map((flag) => flag & ON_CURVE),
    before.length,
  )
  const written = viewOf(bytes)
  for (const [row, places] of [leaning, heights].entries()) {
    const start = before.length + count + row * count * 2
    for (const [point, place] of places.entries()) {
      written.setInt16(start + point * 2, place - (places[point - 1] ?? 0))
    }
  }
  return { bytes, edges: [Math.min(...leaning), Math.max(...leaning)] }
}

const WORDS = 1
const ARE_PLACES = 2
const MORE = 32
const SCALES: readonly [flag: number, bytes: number][] = [
  [8, 2],
  [64, 4],
  [128, 8],
]

/** A glyph that is put together of others, which lean by themselves. */
function slantedParts(glyph: Uint8Array): GlyphBody {
  const view = viewOf(glyph)
  const pieces: Uint8Array[] = []
  let at = 10
  for (let flags = MORE; flags & MORE;) {
    flags = view.getUint16(at)
    const isWide = Boolean(flags & WORDS)
    const read = (index: number) =>
      isWide ? view.getInt16(at + 4 + index * 2) : view.getInt8(at + 4 + index)
    const scale = SCALES.find(([flag]) => flags & flag)?.[1] ?? 0
    const rest = at + (isWide ? 8 : 6)
    if (flags & ARE_PLACES) {
      const part = new Uint8Array(8 + scale)
      const written = viewOf(part)
      written.setUint16(0, flags | WORDS)
      written.setUint16(2, view.getUint16(at + 2))
      written.setInt16(4, read(0) + lean(read(1)))
      written.setInt16(6, read(1))
      part.set(glyph.subarray(rest, rest + scale), 8)
      pieces.push(part)
    } else pieces.push(glyph.subarray(at, rest + scale))
    at = rest + scale
  }
  return { bytes: joined([...pieces, glyph.subarray(at)]) }
}
