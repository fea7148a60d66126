import { z } from 'zod'
import { CountInt } from '@/web/model/field-types'

/** Tells search engines of a public page whose content has changed. */
export const UrlSubmissionRequest = z.object({
  path: z.string().min(1).max(2048),
  /** Of the page's content. */
  fingerprint: z.string().min(1).max(256),
  priority: z.number().int().min(0).max(80).optional(),
})
export type UrlSubmissionRequest = z.infer<typeof UrlSubmissionRequest>

export const UrlSubmissionResult = z.object({
  /** Put up for checking by this request, not yet submitted. */
  queued: CountInt,
  /** All that wait to be checked or submitted. */
  pending: CountInt,
})
export type UrlSubmissionResult = z.infer<typeof UrlSubmissionResult>

export const UrlSubmissionStatus = z.object({
  pending: CountInt,
  retrying: CountInt,
  failed: CountInt,
  /** Received by the search engine, which does not mean indexed. */
  accepted: CountInt,
  lastAttemptAt: z.string().nullable(),
  lastSubmittedAt: z.string().nullable(),
  lastAcceptedAt: z.string().nullable(),
  lastHttpStatus: z.number().int().nullable(),
})
export type UrlSubmissionStatus = z.infer<typeof UrlSubmissionStatus>
