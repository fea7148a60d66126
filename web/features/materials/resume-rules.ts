import { sanitizeDashboardPath } from '@/web/core/entry/dashboard-path'
import { resumeFileExtensions, resumeMimeTypes } from '@/web/core/resume-file-types'
import type { Material } from '@/web/model/profiles/material'
import { latestResume, mostMegabytes } from '@/web/model/profiles/material-rules'

/** How MaterialUploadDialog takes a résumé, wherever it is asked for. */
export const resumeUpload = {
  kind: 'resume',
  title: '上传简历',
  triggerLabel: '上传简历',
  confirmLabel: '开始解析',
  get accept() {
    return resumeFileExtensions()
  },
  get allowedMimeTypes() {
    return resumeMimeTypes()
  },
  maxSizeMb: mostMegabytes.resume,
} as const

/** The page of the workbench to return to, or null: the workbench's own start is no such page. */
export function safeNextPath(value: unknown): string | null {
  const path = sanitizeDashboardPath(value)
  return path && /^\/dashboard\/[\w-]/.test(path) ? path : null
}

export function isLatestResume(materials: readonly Material[], materialId: number): boolean {
  const ids = materials.filter(({ type }) => type === 'resume').map(({ id }) => id ?? 0)
  return materialId === Math.max(0, ...ids)
}

/** The résumé that applications attach: the one chosen by hand, else the latest. */
export function preApplyResumeId(
  resumes: readonly Material[],
  chosen: { activeResumeId: number | null; activeResumePinned: boolean },
): number | null {
  return chosen.activeResumePinned ? chosen.activeResumeId : (latestResume(resumes)?.id ?? null)
}
