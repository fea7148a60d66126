import { onScopeDispose, type Ref, ref, shallowRef, toRaw, watch } from 'vue'
import { createFence } from '@/web/core/fence'
import { useTracking } from '@/web/core/tracking/use-tracking'
import type { ResumeDocument } from '@/web/model/resume/document'
import {
  createResumeRenderClient,
  type RenderResult,
  type ResumeRenderClient,
} from '@/web/resume-renderer'
import { renderFailureText } from './render-failure'

const TYPING_PAUSE = 250

/** Keeps a printed page in step with the document, a moment behind whoever types. */
export function useLivePreview(
  document: Ref<ResumeDocument | undefined>,
  createClient: () => ResumeRenderClient = createResumeRenderClient,
) {
  const { track } = useTracking()
  const result = shallowRef<RenderResult>()
  const rendering = ref(false)
  const error = ref('')
  /** Counts the changes; the result shows the document as it was at `renderedRevision`. */
  const revision = ref(0)
  const renderedRevision = ref(-1)

  const renders = createFence()
  let client: ResumeRenderClient | undefined
  let timer: ReturnType<typeof setTimeout> | undefined

  async function render() {
    clearTimeout(timer)
    if (!document.value) return
    const current = renders.enter()
    const rendered = revision.value
    rendering.value = true
    error.value = ''
    try {
      const answer = await start().render(toRaw(document.value))
      if (!current()) return
      result.value = answer
      renderedRevision.value = rendered
      const { template } = document.value.metadata
      void track({ eventType: 'resume_pdf_generated', metadata: { template } })
    } catch (failure) {
      if (!current()) return
      error.value = renderFailureText(failure)
      dropClient()
    } finally {
      if (current()) rendering.value = false
    }
  }

  /** The worker takes a moment to start, which loading the document can use. */
  const start = () => (client ??= createClient())

  function dropClient() {
    client?.close()
    client = undefined
  }

  function cancel() {
    renders.enter()
    clearTimeout(timer)
    dropClient()
    rendering.value = false
  }

  watch(
    document,
    () => {
      revision.value++
      clearTimeout(timer)
      timer = setTimeout(render, TYPING_PAUSE)
    },
    { deep: true },
  )
  onScopeDispose(cancel)

  return { result, rendering, error, revision, renderedRevision, render, start, cancel }
}
