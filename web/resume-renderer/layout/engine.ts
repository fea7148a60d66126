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
import { joined } from './bytes'
import { compileEngine } from './engine-module'
import type {
  LoadedFont,
  EngineDocument,
  EngineFixed,
  EngineImage,
  EngineNode,
  EnginePage,
  EngineText,
  LaidOutBox,
  LayoutResult,
  SourceMarker,
} from './engine-nodes'
import { type EngineProgram, type Json, startEngineProgram } from './engine-program'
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
  if (written.markers.length > MOST_MARKERS) written = nothingWritten()
  const whole: Omit<FormeDocument, 'fonts' | 'children'> = {
    metadata: document.metadata,
    defaultPage: { size: 'A4', margin: { top: 0, right: 0, bottom: 0, left: 0 }, wrap: true },
  }
  const { pdf, layout, warnings } = program([
    JSON.stringify(whole).slice(0, -1),
    ',"fonts":[',
    ...listed(fonts.map(fontJson)),
    '],"children":[',
    ...listed(document.pages.map(pageJson)),
    ']}',
  ])
  nameSubsets(pdf)
  for (const { elements } of layout.pages) {
    for (const box of elements) restoreMarkers(box, written.markers)
  }
  return { pdf, layout, warnings }
}

/** What the engine has been given: most of it comes again with the next letter that is typed. */
interface Written {
  nodes: WeakMap<Exclude<EngineNode, string>, Json>
  /** They stay here: only their numbers travel through the engine, and come back with the boxes. */
  markers: SourceMarker[]
}

const MOST_MARKERS = 20_000
const nothingWritten = (): Written => ({ nodes: new WeakMap(), markers: [] })
let written = nothingWritten()

const listed = (items: readonly Json[]): Json =>
  items.flatMap((item, index) => (index === 0 ? item : [',', ...item]))

/** Fonts and photos are long: they are handed on as they are kept. */
const withSource = (object: object, src: Uint8Array): Json => [
  `${JSON.stringify(object).slice(0, -1)},"src":"`,
  src,
  '"}',
]

const fontJson = ({ family, weight, italic, src }: LoadedFont): Json =>
  withSource({ family: withSubsetPlace(family), weight, italic }, src)

function pageJson(page: EnginePage): Json {
  const { width, height, margin } = page
  const { style, children } = framedPage(page)
  const kind: FormeNodeKind = {
    type: 'Page',
    config: { size: { Custom: { width, height } }, margin, wrap: true },
  }
  const node = JSON.stringify({ kind, style: engineStyle(style) }).slice(0, -1)
  return [node, ',"children":[', ...listed(children.map(nodeJson)), ']}']
}

function nodeJson(element: EngineNode): Json {
  if (typeof element === 'string') {
    return [JSON.stringify({ kind: { type: 'Text', content: element }, style: {}, children: [] })]
  }
  const writtenBefore = written.nodes.get(element)
  if (writtenBefore?.length === 1) return writtenBefore
  const json = writtenBefore ? [joined(writtenBefore)] : newNodeJson(element)
  written.nodes.set(element, json)
  return json
}

function newNodeJson(element: Exclude<EngineNode, string>): Json {
  const node: Omit<FormeNode, 'kind' | 'children'> = {
    style: 'style' in element ? engineStyle(painted(element)) : {},
  }
  if (element.type === 'box' && element.href) node.href = element.href
  if (element.marker) {
    node.sourceLocation = { file: '', line: written.markers.push(element.marker), column: 0 }
  }
  const children = 'children' in element ? element.children : []
  return [
    `${JSON.stringify(node).slice(0, -1)},"kind":`,
    ...kindJson(element),
    ',"children":[',
    ...listed(children.map(nodeJson)),
    ']}',
  ]
}

/**
 * The layout leaves out a box that paints nothing and splits over two pages, and stretches what
 * stands in it down to the page's foot.
 */
function painted({ type, style }: Exclude<EngineNode, string | EngineFixed>): EngineStyle {
  return type === 'box' ? { backgroundColor: 'rgba(0, 0, 0, 0)', ...style } : style
}

function kindJson(element: Exclude<EngineNode, string>): Json {
  if (element.type !== 'image') return [JSON.stringify(nodeKind(element))]
  const { src, width, height } = element
  return withSource({ type: 'Image', width, height }, src)
}

function nodeKind(element: Exclude<EngineNode, string | EngineImage>): FormeNodeKind {
  switch (element.type) {
    case 'box':
      return { type: 'View' }
    case 'fixed':
      return { type: 'Fixed', position: 'Header' }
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
  const translatedBefore = styles.get(look)
  if (translatedBefore) return translatedBefore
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
