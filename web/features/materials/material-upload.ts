import type { MaterialType } from '@/web/model/profiles/material'

/** What is asked for, and how, where files are uploaded in a dialog. */
export interface MaterialUpload {
  kind: MaterialType
  title: string
  description: string
  triggerLabel: string
  confirmLabel: string
  /** Extensions with their dots; none accepts every file */
  accept: readonly string[]
  allowedMimeTypes?: readonly string[] | undefined
  maxSizeMb: number
  requireDescription?: boolean
  defaultDescription?: string | undefined
  tips?: readonly string[] | undefined
  /** Each uploaded file is linked to it */
  profileId?: number | null | undefined
  multiple?: boolean
}
