import { type InjectionKey, type Ref, shallowRef } from 'vue'
import { hasControlCharacter } from '@/web/core/entry/dashboard-path'
import { parseUrl } from '@/web/core/parse-url'
import { settings } from '@/web/core/settings'

export interface ExperimentArm {
  id: string
  variant: string
}

export const seoFlowVersion = 'seo-apply-lite-20261110-v3'

/** The apply-order experiment of the visitor, for the components inside; assigned once the job is known. */
export const seoApplyOrderKey: InjectionKey<Readonly<Ref<ExperimentArm | null>>> =
  Symbol('seo-apply-order')
/** True inside the one-click application of a public job page. */
export const seoProductFlowKey: InjectionKey<boolean> = Symbol('seo-product-flow')

export interface SeoEmbedFlow {
  jobId: number
  redirect: string
  preview: boolean
}

/** The one-click application that a public job page shows in a frame; null for any other query. */
export function parseSeoEmbedFlow(query: string, enabled: boolean): SeoEmbedFlow | null {
  const search = new URLSearchParams(query)
  const flow = search.get('flow')
  const redirect = search.get('redirect') ?? ''
  if (!enabled || search.has('callback') || search.get('embed') !== '1') return null
  if (flow !== 'seo-apply' && flow !== 'seo-view') return null

  const id = /^\/dashboard\/apply-job\/([1-9]\d*)\?/.exec(redirect)?.[1]
  if (!id || redirect.includes('\\') || hasControlCharacter(redirect)) return null
  const target = parseUrl(redirect, settings.siteOrigin)
  const isWhole = target?.pathname === `/dashboard/apply-job/${id}`
  if (!isWhole || target.searchParams.get('from') !== 'seo') return null
  const jobId = Number(id)
  return Number.isSafeInteger(jobId) ? { jobId, redirect, preview: flow === 'seo-view' } : null
}

export interface SeoJobSelection {
  jobId: number
  /** A résumé chosen before the login. */
  file: File | null
  quick: boolean
  ownerUid: number | null
  experiment: ExperimentArm | null
}

function createSeoJobSelection() {
  const value = shallowRef<SeoJobSelection | null>(null)
  return {
    value,
    select(
      jobId: number,
      file: File | null,
      quick = false,
      experiment = value.value?.jobId === jobId ? value.value.experiment : null,
    ): void {
      value.value = { jobId, file, quick, experiment, ownerUid: null }
    },
    /** Another user's selection is dropped. */
    bind(uid: number): void {
      const held = value.value
      if (!held) return
      const isForeign = held.ownerUid !== null && held.ownerUid !== uid
      value.value = isForeign ? null : { ...held, ownerUid: uid }
    },
    /** The file has been uploaded. */
    consumed(jobId: number, uid: number): void {
      const held = value.value
      if (held?.jobId === jobId && held.ownerUid === uid) value.value = { ...held, file: null }
    },
    clear(): void {
      value.value = null
    },
  }
}

/** The job of the one-click application, held while the visitor logs in. */
export const seoJobSelection = createSeoJobSelection()
