import { type Canvas, createCanvas, loadImage } from '@napi-rs/canvas'
import type { PDFPageProxy } from 'pdfjs-dist/legacy/build/pdf.mjs'
import type { Page } from '@/platform/server/resumes/pages/read-pages'
import { evenedOut, scaleAt } from './narrowing'
import { textOfPicture } from './picture-text'
import { createRecognition, type Recognition, scaleWithin } from './recognition'
import { rulesSeenOn } from './seen-rules'
import { straightened } from './straight'
import { upright } from './upright'

/** Pages are measured in points. */
const PAGE_WIDTH = 595
/** More takes memory, but reads no better. */
const LONGEST_SIDE = 2600
/** 180 dots an inch: small print is read well, and no better with more. */
const SCALE = 2.5

let recognition: Promise<Recognition> | undefined

type Seen = Pick<Page, 'texts' | 'rules'>

async function seenOn(canvas: Canvas, width: number): Promise<Seen> {
  const known = await (recognition ??= createRecognition())
  const { page: standing, strips, lean } = await upright(canvas, known)
  const page = straightened(standing, strips, lean)
  const scale = width / page.width
  const { texts, narrowing } = await textOfPicture(page, known)
  const laid = evenedOut(texts, narrowing)
  const rules = rulesSeenOn(page, texts, laid)
  return {
    texts: texts.map((text) => ({
      ...text,
      x: laid(text).x * scale,
      y: laid(text).y * scale,
      width: (text.width * scale) / scaleAt(narrowing, text.y),
      // Pages of one document are pictured from various distances.
      size: Math.round(text.size * scale + 0.1),
    })),
    rules: rules.map(({ x, end, y, bottom }) => ({
      x: x * scale,
      end: end * scale,
      y: y * scale,
      bottom: bottom * scale,
    })),
  }
}

/** A résumé that is a photo or a screenshot. */
export async function pageOfPicture(bytes: Uint8Array): Promise<Page> {
  const picture = await loadImage(bytes)
  const scale = scaleWithin(LONGEST_SIDE, picture)
  const canvas = createCanvas(picture.width * scale, picture.height * scale)
  const context = canvas.getContext('2d')
  context.imageSmoothingQuality = 'high'
  context.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return { ...(await seenOn(canvas, PAGE_WIDTH)), width: PAGE_WIDTH }
}

/** What stands on a page that tells of no text: scans, and letters that are drawn. */
export async function seeDrawnPage(page: PDFPageProxy): Promise<Seen> {
  const viewport = page.getViewport({ scale: SCALE })
  const canvas = createCanvas(Math.ceil(viewport.width), Math.ceil(viewport.height))
  await page.render({ canvas: canvas as never, viewport }).promise
  return seenOn(canvas, viewport.width / SCALE)
}
