import type { ReactElement } from 'react'
import type { ResumeDocument } from '@/web/model/resume/document'
import { renderElementTree } from '@/web/resume-renderer/drawing/element-tree'
import { loadIconSet } from '@/web/resume-renderer/drawing/icons'
import { scriptFallbackFonts } from '@/web/resume-renderer/fonts/catalog'
import { areCommon } from '@/web/resume-renderer/fonts/common-characters'
import { fontDisplayName } from '@/web/resume-renderer/fonts/font-names'
import {
  type PrintedText,
  cutFonts,
  loadResumeFonts,
  printedTexts,
} from '@/web/resume-renderer/fonts/load'
import { commonCut } from '@/web/resume-renderer/fonts/local-fonts'
import {
  type PlannedFont,
  type ResolvedTypography,
  planResumeFonts,
} from '@/web/resume-renderer/fonts/plan'
import { detectScripts, emojiIn, hasCjkText } from '@/web/resume-renderer/fonts/scripts'
import type { RenderMetrics } from '@/web/resume-renderer/messages'
import { convertToEngineDocument } from './convert-document'
import type { LayoutEngine } from './engine'
import type { LoadedFont, Layout, LayoutResult } from './engine-nodes'
import { fittedDocument, isFreeForm } from './free-form'
import { type ReadImage, collectImageSources, loadResumeImages } from './images'
import {
  findMisplacedSections,
  findOverlongBoxes,
  hasRenderDefect,
  lostCharacters,
} from './layout-checks'
import { AddressBreaks, textsIn } from './long-words'
import { PageBreaks } from './page-breaks'
import { type PageMap, buildPageMap } from './page-map'
import { printable } from './printable'

export interface ResumeDrawing {
  /** Its text and typography decide which fonts are loaded. */
  data: ResumeDocument
  /** The `Document` element, drawn with the fonts that have been settled. */
  draw: (typography: ResolvedTypography) => ReactElement
  readImage?: ReadImage
}

export interface LayoutOutcome {
  pdf: Uint8Array
  pageMap: PageMap
  /** What no font has, and the page therefore lacks. */
  leftOut: string[]
  /** Families whose files failed to load, each once. */
  missingFonts: string[]
  layout: Layout
  warnings: string[]
}

type LayoutMetrics = Omit<RenderMetrics, 'workerMs'>

const [EMOJI_FONT] = scriptFallbackFonts.emoji
const MOST_PASSES = 12

/** Draws a résumé and lays it out, again and again while a page break tears something apart. */
export async function layoutResumeDocument(
  starting: Promise<LayoutEngine>,
  { data, draw, readImage }: ResumeDrawing,
): Promise<{ outcome: LayoutOutcome; metrics: LayoutMetrics }> {
  const watch = new Stopwatch()
  const { typography, page } = data.metadata
  const plan = planResumeFonts(typography, page.locale, hasCjkText(data), detectScripts(data))
  await loadIconSet()
  let resourcesMs = watch.lap()
  const tree = renderElementTree(draw(plan.typography))
  const treeMs = watch.lap()
  const texts = printedTexts(tree)
  const needed = neededFonts(plan.fonts, texts)
  const [fonts, engine] = await Promise.all([loadResumeFonts(needed), starting])
  const cut = cutFonts(fonts.faces, texts)
  resourcesMs += watch.lap()
  const pictures = await loadResumeImages(collectImageSources(tree), readImage)
  const imagesMs = watch.lap()

  const writtenTexts = textsIn(tree).map(printable)
  const withoutEmoji = fonts.missing.includes(EMOJI_FONT)
  const unprintable = new Set<string>()
  const passes = new LayoutPasses(engine, cut, new AddressBreaks(writtenTexts), (options) =>
    convertToEngineDocument(tree, {
      ...options,
      isChineseFont: fontDisplayName(typography.body.fontFamily) !== undefined,
      withoutEmoji,
      unprintable,
      images: pictures.images,
    }),
  )
  let { result, warnings } = passes.settleAll()
  for (const character of lostCharacters(result.warnings)) unprintable.add(character)
  if (unprintable.size > 0) ({ result, warnings } = passes.settleAll())
  const written = writtenTexts.join('\n')
  const leftOut = Array.from(written).filter((character) => unprintable.has(character))
  if (withoutEmoji) leftOut.push(...emojiIn(written))
  return {
    outcome: {
      pdf: result.pdf,
      pageMap: buildPageMap(result.layout),
      leftOut: [...new Set(leftOut)],
      missingFonts: [...new Set(fonts.missing)].filter((family) => family !== EMOJI_FONT),
      layout: result.layout,
      warnings: [...fonts.warnings, ...pictures.warnings, ...warnings, ...result.warnings],
    },
    metrics: {
      resourcesMs,
      treeMs,
      imagesMs,
      convertMs: passes.convertMs,
      engineMs: passes.engineMs,
      passes: passes.runs,
      totalMs: watch.total(),
    },
  }
}

/** Most résumés slant nothing, and are written with common characters alone. */
function neededFonts(
  planned: readonly PlannedFont[],
  texts: readonly PrintedText[],
): PlannedFont[] {
  const withItalics = texts.some(({ italic }) => italic)
  const faces = withItalics ? [...planned] : planned.filter(({ italic }) => !italic)
  if (!texts.every(({ characters }) => areCommon(characters))) return faces
  return faces.map((face) => ({ ...face, src: commonCut(face.src) }))
}

interface Pass {
  result: LayoutResult
  /** Of the conversion. */
  warnings: string[]
}

type Convert = (options: {
  keepNestedRowsWhole: boolean
  breakBeforeListItems: ReadonlySet<number>
  breakBeforeSections: ReadonlySet<string>
  splitBoxes: ReadonlySet<number>
  brokenAddresses: readonly (readonly [string, string])[]
}) => ReturnType<typeof convertToEngineDocument>

class LayoutPasses {
  convertMs = 0
  engineMs = 0
  runs = 0
  readonly #engine: LayoutEngine
  readonly #fonts: readonly LoadedFont[]
  readonly #addresses: AddressBreaks
  readonly #convert: Convert
  readonly #breaks = new PageBreaks()
  readonly #splitBoxes = new Set<number>()

  constructor(
    engine: LayoutEngine,
    fonts: readonly LoadedFont[],
    addresses: AddressBreaks,
    convert: Convert,
  ) {
    this.#engine = engine
    this.#fonts = fonts
    this.#addresses = addresses
    this.#convert = convert
  }

  settleAll(): Pass {
    let pass = this.#settle(false)
    if (hasRenderDefect(pass.result)) pass = this.#settle(true)
    if (this.#breaks.startPageWith(findMisplacedSections(pass.result.layout))) {
      pass = this.#settle(true)
    }
    if (!hasRenderDefect(pass.result)) return pass
    const defect = "render defect: the engine couldn't place a box; a page may be laid out wrong"
    return { ...pass, warnings: [...pass.warnings, defect] }
  }

  #settle(keepNestedRowsWhole: boolean): Pass {
    for (let count = 1; ; count += 1) {
      const pass = this.#pass(keepNestedRowsWhole)
      if (count === MOST_PASSES) return pass
      const { layout } = pass.result
      const overlong = findOverlongBoxes(layout).filter((box) => !this.#splitBoxes.has(box))
      for (const box of overlong) this.#splitBoxes.add(box)
      const mended =
        overlong.length > 0 || this.#addresses.mend(layout) || this.#breaks.mend(layout)
      if (!mended) return pass
    }
  }

  #pass(keepNestedRowsWhole: boolean): Pass {
    const watch = new Stopwatch()
    const { document, warnings } = this.#convert({
      keepNestedRowsWhole,
      breakBeforeListItems: this.#breaks.breakBeforeListItems,
      breakBeforeSections: this.#breaks.breakBeforeSections,
      splitBoxes: this.#splitBoxes,
      brokenAddresses: this.#addresses.broken,
    })
    this.convertMs += watch.lap()
    const result = this.#run(document)
    if (!document.pages.some(isFreeForm)) return { result, warnings }
    return { result: this.#run(fittedDocument(document, result.layout)), warnings }
  }

  #run(document: Parameters<LayoutEngine['layOut']>[0]) {
    const watch = new Stopwatch()
    const result = this.#engine.layOut(document, this.#fonts)
    this.engineMs += watch.lap()
    this.runs += 1
    return result
  }
}

class Stopwatch {
  readonly #start = performance.now()
  #last = this.#start

  lap() {
    const before = this.#last
    this.#last = performance.now()
    return this.#last - before
  }

  total() {
    return performance.now() - this.#start
  }
}
