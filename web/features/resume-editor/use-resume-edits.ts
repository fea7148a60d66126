import { useEventListener } from '@vueuse/core'
import { computed, onScopeDispose, type Ref, ref, toRaw, watch } from 'vue'
import type { ResumeDocument } from '@/web/model/resume/document'
import type { resumeDrafts } from './resume-drafts'
import type { ResumeSource } from './use-resume-source'

const TYPING_PAUSE = 500

/** Notices what is edited and keeps it in the browser, a moment behind whoever types. */
export function useResumeEdits(parts: {
  document: Ref<ResumeDocument | undefined>
  source: Ref<ResumeSource>
  /** Counts the document's changes. */
  revision: Ref<number>
  drafts: ReturnType<typeof resumeDrafts>
}) {
  const { document, source, revision, drafts } = parts
  /** As loaded, or as downloaded since. */
  const settledRevision = ref(0)
  const isEdited = computed(() => revision.value > settledRevision.value)
  const isKept = ref(true)

  let timer: ReturnType<typeof setTimeout> | undefined
  function keep(): void {
    if (timer === undefined) return
    stopWaiting()
    if (document.value) isKept.value = drafts.keep(source.value, toRaw(document.value))
  }
  function stopWaiting() {
    clearTimeout(timer)
    timer = undefined
  }
  watch(revision, () => {
    if (!isEdited.value) return
    clearTimeout(timer)
    timer = setTimeout(keep, TYPING_PAUSE)
  })
  useEventListener(window, 'pagehide', keep)
  onScopeDispose(keep)

  return {
    isEdited,
    isKept,
    keep,
    /** Nothing would be lost now. */
    settle: () => void (settledRevision.value = revision.value),
    /** The document is as it came: taking it in was no edit. */
    begin: () => {
      stopWaiting()
      settledRevision.value = revision.value
    },
  }
}
