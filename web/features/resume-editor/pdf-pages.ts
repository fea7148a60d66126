import { getDocument, PDFWorker, VerbosityLevel } from 'pdfjs-dist/legacy/build/pdf.mjs'

export type PdfTask = ReturnType<typeof getDocument>
export type PdfFile = Awaited<PdfTask['promise']>
export type PdfDrawing = ReturnType<Awaited<ReturnType<PdfFile['getPage']>>['render']>

/** The file's text and pictures are read in the given worker. */
export async function openPdf(port: Worker, blob: Blob): Promise<PdfTask> {
  const data = await blob.arrayBuffer()
  const verbosity = VerbosityLevel.ERRORS
  const task = getDocument({ data, verbosity, worker: PDFWorker.create({ port, verbosity }) })
  // Nobody waits for a file that a newer one has overtaken.
  task.promise.catch(() => {})
  return task
}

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
  const task = source.render({ canvas, viewport, transform })
  // Nobody waits for a page that a newer one has overtaken.
  task.promise.catch(() => {})
  return { task, canvas, height: viewport.height }
}
