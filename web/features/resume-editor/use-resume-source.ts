import { onScopeDispose, ref } from 'vue'
import { failureText } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import { defaultResumeData } from '@/web/model/resume/blank'
import type { ResumeDocument } from '@/web/model/resume/document'
import { normalizeResume } from '@/web/model/resume/normalize'
import { resumeDraftApi } from './resume-draft-api'
import type { resumeDrafts } from './resume-drafts'

export function blankResume(): ResumeDocument {
  const document = normalizeResume(structuredClone(defaultResumeData))
  const { page, typography } = document.metadata
  page.locale = 'zh-CN'
  Object.assign(typography.body, { fontFamily: 'Noto Sans SC', fontWeights: ['400', '700'] })
  Object.assign(typography.heading, { fontFamily: 'Noto Sans SC', fontWeights: ['700'] })
  return document
}

/** A profile's id; null for a résumé that begins empty. */
export type ResumeSource = number | null

/** Where the document comes from: what was edited before goes on, else its source begins it. */
export function useResumeSource(drafts: Pick<ReturnType<typeof resumeDrafts>, 'find'>) {
  const document = ref<ResumeDocument>()
  /** While another source loads it is the one that was asked for. */
  const source = ref<ResumeSource>(null)
  const loading = ref(true)
  const error = ref('')
  /** The document holds edits of before. */
  const isResumed = ref(false)

  const loads = createFence()
  let request: AbortController | undefined
  let documentSource: ResumeSource = null

  async function fetchResume(id: ResumeSource, signal: AbortSignal) {
    if (id === null) return blankResume()
    const { data } = await resumeDraftApi.draft({ id }, { signal, silent: true })
    return normalizeResume(data)
  }

  /**
   * False when a later load or the end has overtaken it. A failed one leaves the document alone.
   * `anew` leaves out what was edited before.
   */
  async function load(wanted: ResumeSource, { anew = false } = {}): Promise<boolean> {
    const current = loads.enter()
    request?.abort()
    request = new AbortController()
    source.value = wanted
    loading.value = true
    error.value = ''
    try {
      const edited = anew ? null : drafts.find(wanted)
      const loaded = edited ?? (await fetchResume(wanted, request.signal))
      if (!current()) return false
      document.value = loaded
      isResumed.value = edited !== null
      documentSource = wanted
    } catch (failure) {
      if (!current()) return false
      error.value = failureText(failure, '读取档案失败')
      if (document.value) source.value = documentSource
    }
    loading.value = false
    return true
  }

  onScopeDispose(() => {
    loads.enter()
    request?.abort()
  })

  return { document, source, loading, error, isResumed, load }
}
