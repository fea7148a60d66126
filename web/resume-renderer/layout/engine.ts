import {
  type FormeDocument,
  type FormeNode,
  type FormeNodeKind,
  type FormeStyle,
  type Style as FormeInputStyle,
  type TextRun,
  mapStyle,
} from '@formepdf/shared'
import type { EngineStyle } from '@/web/resume-renderer/drawing/style-values'
import { compileEngine } from './engine-module'
import type {
  LoadedFont,
  EngineDocument,
  EngineFixed,
  EngineNode,
  EnginePage,
  EngineText,
  LaidOutBox,
  LayoutResult,
  SourceMarker,
} from './engine-nodes'
import { type EngineProgram, startEngineProgram } from './engine-program'
import { framedPage } from './page-frame'
import { nameSubsets, withSubsetPlace } from './subset-names'
import { warmUpDocument } from './warm-up'

/** All that the renderer knows of its layout engine: it starts, and it lays out one document. */
export interface LayoutEngine {
  layOut(document: EngineDocument, fonts: readonly LoadedFont[]): LayoutResult
}

let starting: Promise<LayoutEngine> | undefined

/** Starts once, with the module that a page has compiled, if any; what failed can be tried again. */
export function startLayoutEngine(
  compiled?: Promise<WebAssembly.Module | undefined>,
): Promise<LayoutEngine> {
  starting ??= start(compiled).catch((error: unknown) => {
    starting = undefined
    throw error
  })
  return starting
}

async function start(compiled?: Promise<WebAssembly.Module | undefined>): Promise<LayoutEngine> {
  const program = await startEngineProgram((await compiled) ?? (await compileEngine()))
  // Browsers compile its functions when they are first called: better while the fonts still load.
  layOut(program, warmUpDocument, [])
  return { layOut: (document, fonts) => layOut(program, document, fonts) }
}

function layOut(
  program: EngineProgram,
  document: EngineDocument,
  fonts: readonly LoadedFont[],
): LayoutResult {
  const kept: Kept = { markers: [], pictures: [] }
  const serialised: Omit<FormeDocument, 'fonts'> = {
    metadata: document.metadata,
    children: document.pages.map((page) => pageNode(page, kept)),
    defaultPage: { size: 'A4', margin: { top: 0, right: 0, bottom: 0, left: 0 }, wrap: true },
  }
  const { pdf, layout, warnings } = program([
    ...withPictures(JSON.stringify(serialised).slice(0, -1), kept.pictures),
    ',"fonts":[',
    ...fonts.flatMap((font, index) => fontJson(font, index === 0)),
    ']}',
  ])
  nameSubsets(pdf)
  for (const { elements } of layout.pages) {
    for (const box of elements) restoreMarkers(box, kept.markers)
  }
  return { pdf, layout, warnings }
}

/** What stays here while a document is written for the engine, which gets only its number. */
interface Kept {
  markers: SourceMarker[]
  pictures: Uint8Array[]
}

/** Only pictures have an `src`: in the author's texts the quotes around it are escaped. */
const PICTURE = /"src":"(\d+)"/

/** Photos are long: as a part of the text each letter of them would be read three times. */
function withPictures(json: string, pictures: readonly Uint8Array[]) {
  return json
    .split(PICTURE)
    .flatMap((piece, index) =>
      index % 2 ? ['"src":"', pictures[Number(piece)] ?? '', '"'] : [piece],
    )
}

function fontJson({ family, weight, italic, src }: LoadedFont, isFirst: boolean) {
  const face = JSON.stringify({ family: withSubsetPlace(family), weight, italic })
  return [`${isFirst ? '' : ','}${face.slice(0, -1)},"src":"`, src, '"}']
}

function pageNode(page: EnginePage, kept: Kept): FormeNode {
  const { width, height, margin } = page
  const { style, children } = framedPage(page)
  return {
    kind: { type: 'Page', config: { size: { Custom: { width, height } }, margin, wrap: true } },
    style: engineStyle(style),
    children: children.map((child) => node(child, kept)),
  }
}

function node(element: EngineNode, kept: Kept): FormeNode {
  if (typeof element === 'string') {
    return { kind: { type: 'Text', content: element }, style: {}, children: [] }
  }
  const drawn: FormeNode = {
    kind: nodeKind(element, kept),
    style: 'style' in element ? engineStyle(painted(element)) : {},
    children: 'children' in element ? element.children.map((child) => node(child, kept)) : [],
  }
  if (element.type === 'box' && element.href) drawn.href = element.href
  // Only a number travels through the engine; the marker itself comes back with the laid-out box.
  if (element.marker) {
    drawn.sourceLocation = { file: '', line: kept.markers.push(element.marker), column: 0 }
  }
  return drawn
}

/**
 * The layout leaves out a box that paints nothing and splits over two pages, and stretches what
 * stands in it down to the page's foot.
 */
function painted({ type, style }: Exclude<EngineNode, string | EngineFixed>): EngineStyle {
  return type === 'box' ? { backgroundColor: 'rgba(0, 0, 0, 0)', ...style } : style
}

function nodeKind(element: Exclude<EngineNode, string>, kept: Kept): FormeNodeKind {
  switch (element.type) {
    case 'box':
      return { type: 'View' }
    case 'fixed':
      return { type: 'Fixed', position: 'Header' }
    case 'image': {
      const { src, width, height } = element
      return { type: 'Image', src: `${kept.pictures.push(src) - 1}`, width, height }
    }
    case 'drawing':
      return {
        type: 'Svg',
        width: element.width,
        height: element.height,
        content: element.content,
        view_box: element.viewBox,
      }
    default:
      return element.runs.every((run) => typeof run === 'string')
        ? { type: 'Text', content: element.runs.join(''), href: element.href }
        : { type: 'Text', content: '', href: element.href, runs: textRuns(element.runs, {}) }
  }
}

/** Nested texts become one row of runs, each with all that it inherits within its text. */
function textRuns(runs: EngineText['runs'], inherited: EngineStyle, href?: string): TextRun[] {
  return runs.flatMap((run) =>
    typeof run === 'string'
      ? { content: run, style: engineStyle(inherited), href }
      : textRuns(run.runs, { ...inherited, ...run.style }, run.href ?? href),
  )
}

/** Fonts that every PDF reader has. */
const BUILT_IN = new Set(['Helvetica', 'Courier', 'Times'])

const MOST_STYLES = 2000
const styles = new Map<string, FormeStyle>()

/** Most boxes of a résumé look like others, and as they did before the last letter was typed. */
function engineStyle(style: EngineStyle): FormeStyle {
  const look = JSON.stringify(style)
  const known = styles.get(look)
  if (known) return known
  if (styles.size === MOST_STYLES) styles.clear()
  const translated = translateStyle(style)
  styles.set(look, translated)
  return translated
}

function translateStyle(style: EngineStyle): FormeStyle {
  const { fontFamily } = style
  if (fontFamily === undefined) return mapStyle(style as FormeInputStyle)
  const families = fontFamily
    .split(', ')
    .map((family) => (BUILT_IN.has(family) ? family : withSubsetPlace(family)))
  return mapStyle({ ...style, fontFamily: families.join(', ') } as FormeInputStyle)
}

function restoreMarkers(box: LaidOutBox, markers: readonly SourceMarker[]) {
  if (box.sourceLocation) box.sourceLocation = markers[box.sourceLocation.line - 1]
  for (const child of box.children) restoreMarkers(child, markers)
}
