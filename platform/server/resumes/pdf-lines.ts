import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import type { PDFPageProxy } from 'pdfjs-dist/legacy/build/pdf.mjs'
import { drawnBullets } from './drawn-bullets'
import { linesOfPages, type PageText } from './page-lines'
import type { TextLine } from './text-line'

const MOST_PAGES = 20

export async function linesOfPdf(bytes: Uint8Array): Promise<TextLine[]> {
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
    const pages: PageText[][] = []
    for (let number = 1; number <= Math.min(file.numPages, MOST_PAGES); number++) {
      pages.push(await readPage(await file.getPage(number)))
    }
    const { width } = (await file.getPage(1)).getViewport({ scale: 1 })
    return linesOfPages(pages, width)
  } finally {
    await loading.destroy()
  }
}

async function readPage(page: PDFPageProxy): Promise<PageText[]> {
  const { height } = page.getViewport({ scale: 1 })
  const { items } = await page.getTextContent()
  const texts = items.flatMap((item): PageText[] => {
    if (!('str' in item) || item.str.trim() === '') return []
    const [, , skew = 0, size = 0, x = 0, y = 0] = item.transform as number[]
    const letters = Math.hypot(skew, size)
    const look = item.fontName
    return [{ text: item.str, x, y: height - y, width: item.width, size: letters, look }]
  })
  return [...texts, ...(await drawnBullets(page, height, texts))]
}
