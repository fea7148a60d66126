import { createSharedComposable } from '@vueuse/core'
import { onScopeDispose } from 'vue'

/** Starts with the editor, so that it is ready when the first page has been printed. */
export const usePdfWorker = createSharedComposable(() => {
  const worker = new Worker(new URL('pdfjs-dist/legacy/build/pdf.worker.mjs', import.meta.url), {
    type: 'module',
  })
  onScopeDispose(() => worker.terminate())
  return worker
})
