import { computed, onScopeDispose, ref, watch } from 'vue'
import type { ResumeDocument } from '@/web/model/resume/document'
import type { ResumeTemplateId } from '@/web/model/resume/templates'
import {
  createResumeRenderClient,
  type RenderResult,
  type ResumeRenderClient,
} from '@/web/resume-renderer'
import { usePdfWorker } from './pdf-worker'

/** Kept while the editor is open: the gallery comes and goes with its tab. */
export interface ThumbnailCache {
  /** The document, without its template, that the images show. */
  source: string
  images: Partial<Record<ResumeTemplateId, string>>
}

interface Sources {
  data: () => ResumeDocument
  cache: () => ThumbnailCache
  /** Shows the document as it is now, with its own template. */
  preview: () => RenderResult | undefined
}

const WIDTH = 130
/** Cards are a little wider, and most screens finer. */
const PIXEL_RATIO = 2.5
const PAUSE = 50

/** Draws the user's own résumé in each template that comes into view, one at a time. */
export function useThumbnails({ data, cache, preview }: Sources) {
  const worker = usePdfWorker()
  const busy = ref(false)
  const error = ref('')
  const source = computed(() => {
    const { metadata, ...content } = data()
    return JSON.stringify({ ...content, metadata: { ...metadata, template: undefined } })
  })

  let generation = 0
  let running = 0
  let inProgress: ResumeTemplateId | undefined
  let queue: ResumeTemplateId[] = []
  let client: ResumeRenderClient | undefined

  function startAnew() {
    generation++
    client?.close()
    client = undefined
    queue = []
    inProgress = undefined
  }

  watch(
    source,
    (text) => {
      startAnew()
      error.value = ''
      const known = cache()
      if (known.source !== text) Object.assign(known, { source: text, images: {} })
    },
    { immediate: true },
  )
  onScopeDispose(startAnew)

  function ask(template: ResumeTemplateId) {
    if (cache().images[template] || inProgress === template || queue.includes(template)) return
    queue.push(template)
    void work()
  }

  async function work() {
    if (running === generation) return
    const turn = generation
    const isCurrent = () => turn === generation
    running = turn
    busy.value = true
    try {
      while (isCurrent() && queue.length > 0) {
        inProgress = queue.shift()!
        if (cache().images[inProgress]) continue
        const image = await draw(inProgress)
        if (!isCurrent()) return
        cache().images[inProgress] = image
        await new Promise((resolve) => setTimeout(resolve, PAUSE))
      }
    } catch {
      if (isCurrent()) error.value = '部分缩略图暂时无法生成，仍可选择模板查看完整预览。'
    } finally {
      if (running === turn) {
        running = 0
        inProgress = undefined
        busy.value = false
      }
    }
  }

  async function draw(template: ResumeTemplateId) {
    const known = data().metadata.template === template ? preview() : undefined
    const { blob } = known ?? (await print(template))
    const { openPdf, startDrawing } = await import('./pdf-pages')
    const task = await openPdf(worker, blob)
    try {
      const { task: drawing, canvas } = await startDrawing(
        await task.promise,
        1,
        WIDTH,
        PIXEL_RATIO,
      )
      await drawing.promise
      return canvas.toDataURL('image/png')
    } finally {
      void task.destroy()
    }
  }

  function print(template: ResumeTemplateId) {
    const document = JSON.parse(source.value) as ResumeDocument
    document.metadata.template = template
    client ??= createResumeRenderClient()
    return client.render(document)
  }

  return { ask, busy, error, source }
}
