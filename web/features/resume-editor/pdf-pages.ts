import { createSharedComposable } from '@vueuse/core'
import { getDocument, PDFWorker, VerbosityLevel } from 'pdfjs-dist/legacy/build/pdf.mjs'
import { onScopeDispose } from 'vue'
import { usePdfWorker } from './pdf-worker'

export type PdfTask = ReturnType<typeof getDocument>
export type PdfFile = Awaited<PdfTask['promise']>
export type PdfDrawing = ReturnType<Awaited<ReturnType<PdfFile['getPage']>>['render']>

/** One worker for the preview and the thumbnails, as long as one of them is shown. */
export const usePdfFiles = createSharedComposable(() => {
  const port = usePdfWorker()
  const worker = new PDFWorker({ port: port as unknown as null, verbosity: VerbosityLevel.ERRORS })
  onScopeDispose(() => worker.destroy())

  return {
    async open(blob: Blob): Promise<PdfTask> {
      const data = await blob.arrayBuffer()
      return getDocument({ data, worker, verbosity: VerbosityLevel.ERRORS })
    },
  }
})

/** Draws beside the screen: what is shown stays whole until the new page is ready. */
export async function startDrawing(
  file: PdfFile,
  page: number,
  width: number,
  pixelRatio = 1,
): Promise<{ task: PdfDrawing; canvas: HTMLCanvasElement; height: number }> {
  const source = await file.getPage(page)
  const scale = width / source.getViewport({ scale: 1 }).width
  const viewport = source.getViewport({ scale })
  const canvas = document.createElement('canvas')
  canvas.width = Math.ceil(viewport.width * pixelRatio)
  canvas.height = Math.ceil(viewport.height * pixelRatio)
  const transform = [pixelRatio, 0, 0, pixelRatio, 0, 0]
  return { task: source.render({ canvas, viewport, transform }), canvas, height: viewport.height }
}
