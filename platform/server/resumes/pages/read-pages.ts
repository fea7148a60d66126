import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import type { PDFPageProxy } from 'pdfjs-dist/legacy/build/pdf.mjs'
import { findPictureReader } from '@/platform/server/resumes/pictures'
import { type Drawing, drawingOf } from './drawing'
import { drawnBullets, drawnHeadings } from './drawn-marks'
import type { PageText } from './page-text'
import type { Box } from './shapes'

const MOST_PAGES = 20
/** Each takes some seconds. */
const MOST_PICTURES = 6
/** Scanners write a line of their own below a page. */
const FEW_LETTERS = 60

export interface Page {
  texts: PageText[]
  width: number
  /** Thin lines, as tables have them. */
  rules: Box[]
}

/** What the pages of a PDF say, with its place and look. */
export async function readPages(bytes: Uint8Array): Promise<Page[]> {
  const { getDocument } = await import('pdfjs-dist/legacy/build/pdf.mjs')
  const folder = dirname(createRequire(import.meta.url).resolve('pdfjs-dist/package.json'))
  const loading = getDocument({
    // The reader takes the bytes away from whoever hands them over.
    data: new Uint8Array(bytes),
    cMapUrl: join(folder, 'cmaps/'),
    cMapPacked: true,
    standardFontDataUrl: join(folder, 'standard_fonts/'),
    verbosity: 0,
  })
  try {
    const file = await loading.promise
    const pages: Page[] = []
    for (let number = 1; number <= Math.min(file.numPages, MOST_PAGES); number++) {
      pages.push(await readPage(await file.getPage(number)))
    }
    return pages
  } finally {
    await loading.destroy()
  }
}

const BOLD = /bold|black|heavy|semi|medium|demi|[-_]w[6-9]|hei$|simhei/i
const weightOf = (font: string) =>
  BOLD.test(font) ? 'Bold' : /italic|oblique/i.test(font) ? 'Italic' : 'Regular'

/** The name that a font was given by its maker; a file need not tell it. */
function fontNamed(page: PDFPageProxy, id: string): string {
  try {
    return (page.commonObjs.get(id) as { name?: string } | null)?.name ?? ''
  } catch {
    return ''
  }
}

function usualColour({ inks }: Drawing): string {
  const counts = new Map<string, number>()
  for (const { colour } of inks) counts.set(colour, (counts.get(colour) ?? 0) + 1)
  return Array.from(counts).toSorted(([, a], [, b]) => b - a)[0]?.[0] ?? ''
}

/** Tells the colour of letters by where they stand: texts come without it. */
function colourAt({ inks }: Drawing, usual: string) {
  return (x: number, y: number): string => {
    let [best, nearest] = [usual, Infinity]
    for (const ink of inks) {
      const distance = Math.abs(ink.y - y) * 20 + (ink.x <= x + 1 ? x - ink.x : 1000)
      if (distance < nearest) [best, nearest] = [ink.colour, distance]
    }
    return best
  }
}

/** Headings that are drawn tell what they say only in a picture of the page. */
async function seeHeadings(page: PDFPageProxy, headings: PageText[]): Promise<PageText[]> {
  const pictures = headings.length > 0 ? await findPictureReader() : null
  const seen = (await pictures?.seeDrawnPage(page))?.texts ?? []
  return headings.map((heading) => {
    const { x, y, width, size } = heading
    const text = seen
      .filter((one) => Math.abs(one.y - y) < size && one.x < x + width && one.x + one.width > x)
      .map((one) => one.text)
      .join(' ')
    return text ? { ...heading, text } : heading
  })
}

const lettersIn = (texts: PageText[]) => texts.reduce((sum, { text }) => sum + text.length, 0)

async function readPage(page: PDFPageProxy): Promise<Page> {
  const { height, width } = page.getViewport({ scale: 1 })
  const { items } = await page.getTextContent()
  const drawing = await drawingOf(page, height)
  const usual = usualColour(drawing)
  const inkAt = colourAt(drawing, usual)
  const texts = items.flatMap((item): PageText[] => {
    if (!('str' in item) || item.str.trim() === '') return []
    const [, , skew = 0, letters = 0, x = 0, up = 0] = item.transform as number[]
    const [y, size] = [height - up, Math.hypot(skew, letters)]
    const colour = inkAt(x, y)
    const look = weightOf(fontNamed(page, item.fontName)) + (colour === usual ? '' : ` ${colour}`)
    return [{ text: item.str, x, y, width: item.width, size, look }]
  })
  const letters = lettersIn(texts)
  if (letters < FEW_LETTERS && page.pageNumber <= MOST_PICTURES) {
    const seen = await (await findPictureReader())?.seeDrawnPage(page)
    if (seen && lettersIn(seen.texts) > letters * 2) return { ...seen, width }
  }
  const headings = await seeHeadings(page, drawnHeadings(drawing, texts))
  const marks = [...drawnBullets(drawing, texts), ...headings]
  return { texts: [...texts, ...marks], width, rules: drawing.rules }
}
