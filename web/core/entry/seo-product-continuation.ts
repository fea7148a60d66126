import { z } from 'zod'
import { guardedStorage } from '@/web/core/guarded-storage'
import { PositiveInt } from '@/web/model/field-types'
import { fnv1a } from '@/web/model/hash'
import { readPath, sanitizeDashboardPath } from './dashboard-path'

export const seoApplyOrderExperimentId = 'seo-apply-order-20261110-v2'

/** Log in first, or prepare the résumé first. */
export const SeoApplyOrder = z.enum(['auth_first', 'resume_first'])
export type SeoApplyOrder = z.infer<typeof SeoApplyOrder>

export const assignSeoApplyOrderVariant = (subjectId: string): SeoApplyOrder =>
  fnv1a(`${seoApplyOrderExperimentId}:${subjectId}`) % 1_000 < 500 ? 'auth_first' : 'resume_first'

/** The application that the public site hands over to the workbench after the login. */
export const SeoProductContinuation = z
  .object({
    ownerUid: PositiveInt,
    jobId: PositiveInt,
    redirect: z.string(),
    profileId: PositiveInt.nullable(),
    materialId: PositiveInt.nullable(),
    quick: z.boolean(),
    experiment: z
      .object({
        id: z.enum([seoApplyOrderExperimentId, 'seo-apply-order-20261110-v1']),
        variant: SeoApplyOrder,
      })
      .nullable(),
  })
  .refine(({ redirect, jobId }) => leadsToJob(redirect, jobId))
  .refine(({ profileId, materialId }) => materialId === null || profileId !== null)
export type SeoProductContinuation = z.infer<typeof SeoProductContinuation>

const startPath = (jobId: number) => `/dashboard/apply-job/${jobId}`

function leadsToJob(redirect: string, jobId: number): boolean {
  if (!sanitizeDashboardPath(redirect)) return false
  const { pathname, searchParams } = readPath(redirect)
  return pathname === startPath(jobId) && searchParams.get('from') === 'seo'
}

const stored = guardedStorage('seo_product_continuation', SeoProductContinuation)

/** Throws a text for the user when the record is invalid or cannot be kept. */
export function saveSeoProductContinuation(record: SeoProductContinuation): void {
  const valid = SeoProductContinuation.safeParse(record).data
  if (!valid) throw new Error('投递目标无效，请重新选择岗位')
  if (!stored.write(valid, valid.ownerUid)) throw new Error('浏览器无法保存投递目标，请重试')
}

export function readSeoProductContinuation(
  uid: number | null | undefined,
): SeoProductContinuation | null {
  if (!uid) return null
  const found = stored.read(uid)
  // Another user's goal must not wait in this tab.
  if (!found) stored.clear()
  return found
}

export const clearSeoProductContinuation = (): void => stored.clear()

export const isSeoApplyJobContinuation = (
  continuation: SeoProductContinuation | null,
  path: string,
): boolean => continuation !== null && path === startPath(continuation.jobId)
