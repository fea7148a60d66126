import type { HostNode } from '@/web/resume-renderer/drawing/element-tree'
import { type StyleList, mergeStyle } from '@/web/resume-renderer/drawing/style'
import { convertStyleValues } from '@/web/resume-renderer/drawing/style-values'
import { toBase64 } from '@/web/resume-renderer/layout/base64'
import type { LoadedFont } from '@/web/resume-renderer/layout/engine-nodes'
import { printable } from '@/web/resume-renderer/layout/printable'
import { scriptFallbackFonts } from './catalog'
import type { OpenFont } from './cut-font'
import { startFontCutter } from './font-cutter'
import type { PlannedFont } from './plan'
import { slantedFont } from './slant'
import { isWoff, woffToSfnt } from './woff'

/** A font file in the worker, and its last cuts, for upright and for slanted texts. */
interface FontFile {
  font: OpenFont
  /** Only large files hold the usual Chinese, Japanese or Korean letters. */
  isLarge: boolean
  cuts: { upright?: Cut; slanted?: Cut }
}

interface Cut {
  characters: ReadonlySet<number>
  src: Uint8Array
}

export interface LoadedFace extends PlannedFont {
  file: FontFile
}

interface LoadedFonts {
  faces: LoadedFace[]
  warnings: string[]
  /** Families of the faces that could not be loaded. */
  missing: string[]
}

/** Never fails: the render decides what a missing face means. */
export async function loadResumeFonts(planned: readonly PlannedFont[]): Promise<LoadedFonts> {
  const loaded: LoadedFonts = { faces: [], warnings: [], missing: [] }
  const results = await Promise.allSettled(
    planned.map(({ family, src }) =>
      readFontFile(src, family === EMOJI_FONT ? SHORT_WAIT : LONG_WAIT),
    ),
  )
  for (const [index, result] of results.entries()) {
    const face = planned[index]
    if (!face) continue
    if (result.status === 'fulfilled') loaded.faces.push({ ...face, file: result.value })
    else {
      const reason: unknown = result.reason
      const told = reason instanceof Error ? reason.message : ''
      loaded.warnings.push(told || `Font ${face.src} could not be loaded.`)
      loaded.missing.push(face.family)
    }
  }
  return loaded
}

const files = new Map<string, Promise<FontFile>>()

/** Each address is fetched once; one that failed is fetched again when it is next needed. */
function readFontFile(address: string, wait: number): Promise<FontFile> {
  const earlierRead = files.get(address)
  if (earlierRead) return earlierRead
  const reading = fetchFont(address, wait).catch((error: unknown) => {
    const forget = () => files.delete(address)
    // Each typed character would wait again for one that is out of reach.
    if (error instanceof Error && error.name === 'TimeoutError') setTimeout(forget, 60_000)
    else forget()
    throw error
  })
  files.set(address, reading)
  return reading
}

const LARGE = 1_000_000

const LONG_WAIT = 15_000
/** A page without its emoji is better than none. */
const SHORT_WAIT = 3000
const [EMOJI_FONT] = scriptFallbackFonts.emoji

/**
 * Some networks never answer for addresses that they don't let through. Once an answer has begun, and
 * from our own server, even a slow one is worth waiting for.
 */
async function request(address: string, wait: number): Promise<Response> {
  if (address.startsWith('/')) return fetch(address)
  const limit = new AbortController()
  const reason = new DOMException(`Font ${address}: no answer`, 'TimeoutError')
  const timer = setTimeout(() => limit.abort(reason), wait)
  try {
    return await fetch(address, { signal: limit.signal })
  } finally {
    clearTimeout(timer)
  }
}

async function fetchFont(address: string, wait: number): Promise<FontFile> {
  const [response, cutter] = await Promise.all([request(address, wait), startFontCutter()])
  if (!response.ok) throw new Error(`Font ${address}: HTTP ${response.status}`)
  const bytes = new Uint8Array(await response.arrayBuffer())
  const font = isWoff(bytes) ? await woffToSfnt(bytes) : bytes
  return { font: cutter.open(font), isLarge: font.length > LARGE, cuts: {} }
}

/**
 * The layout engine reads its fonts anew for each document, which takes ten times as long with whole
 * Chinese fonts as with the glyphs in use. A cut takes less time than each render would lose to
 * glyphs cut in advance.
 */
export function cutFonts(
  faces: readonly LoadedFace[],
  texts: readonly PrintedText[],
): LoadedFont[] {
  return faces.map(({ family, weight, italic, file }) => {
    const printed = texts.filter((text) => {
      const own = faces.find((face) => face.family === family && isAlike(face, text))
      // Texts without a face of their own are printed with the nearest one.
      return !own || isAlike(own, { weight, italic })
    })
    const characters = printed.flatMap((text) => [...text.characters])
    const stands = faces.some((face) => face.file === file && !face.italic)
    const cut = italic && stands ? slantedCut : uprightCut
    const src = cutFile(file, cut, file.isLarge ? characters : characters.filter(isSmall))
    return { family, weight, italic, src }
  })
}

type Look = Pick<PrintedText, 'weight' | 'italic'>

const isAlike = (one: Look, other: Look) =>
  one.weight === other.weight && one.italic === other.italic

const uprightCut = { look: 'upright', draw: (font: Uint8Array) => font } as const
/** Where a family has no italics, its upright file stands in for them. */
const slantedCut = { look: 'slanted', draw: slantedFont } as const

/** A cut serves as long as it has the characters. */
function cutFile(
  { font, cuts }: FontFile,
  { look, draw }: typeof uprightCut | typeof slantedCut,
  characters: readonly number[],
) {
  const cut = cuts[look]
  if (cut && characters.every((character) => cut.characters.has(character))) return cut.src
  const wanted = new Set([...characters, ...ALWAYS])
  const src = toBase64(draw(font.cut(wanted)))
  cuts[look] = { characters: wanted, src }
  return src
}

/** All but Chinese, Japanese and Korean letters; the rare ones among them have a small file. */
const isSmall = (character: number) => character < 0x2e80 || character > 0xd7ff

/** What is typed most, and what the engine adds by itself: hyphens, dots of a cut text. */
const ALWAYS: readonly number[] = [
  ...Array.from({ length: 95 }, (_, index) => 0x20 + index),
  ...codePoints(
    '\u00A0\u2010\u2013\u2014\u2018\u2019\u201C\u201D\u2022\u2026·，。、；：？！（）《》「」【】～％／',
  ),
]

/** What a drawing prints in one weight, upright or slanted. */
export interface PrintedText {
  weight: number
  italic: boolean
  /** In both cases: styles turn one into the other. */
  characters: Set<number>
}

export function printedTexts(nodes: readonly HostNode[]): PrintedText[] {
  const texts = new Map<string, PrintedText>()
  const read = (node: HostNode, { weight, italic }: Look) => {
    if (node.type !== '#text') {
      const { fontWeight, fontStyle } = mergeStyle(node.props.style as StyleList)
      const { style } = convertStyleValues({ fontWeight, fontStyle }, { fontSize: 0 })
      const own = {
        weight: style.fontWeight ?? weight,
        italic: style.fontStyle ? style.fontStyle !== 'normal' : italic,
      }
      for (const child of node.children) read(child, own)
      return
    }
    const look = `${weight} ${italic}`
    const text = texts.get(look) ?? { weight, italic, characters: new Set() }
    texts.set(look, text)
    // Chinese letters have one form.
    const written = printable(node.text)
    for (const form of new Set([written, written.toUpperCase(), written.toLowerCase()])) {
      for (const character of codePoints(form)) text.characters.add(character)
    }
  }
  for (const node of nodes) read(node, { weight: 400, italic: false })
  return [...texts.values()]
}

function codePoints(text: string): number[] {
  return Array.from(text, (character) => character.codePointAt(0) ?? 0)
}
