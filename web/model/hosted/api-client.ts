import { z } from 'zod'
import { UtcDateTime } from '@/web/model/field-types'

const Name = z.string().trim().min(1)
const Contact = z.string().trim().max(200).optional()
const RequestsPerSecond = z.number().int().min(1).max(200)
const RecommendConcurrency = z.number().int().min(1).max(20)
const Note = z.string().trim().max(500).optional()

/** A client of the open interface. */
export const ApiClientInput = z.object({
  name: Name.max(100),
  contact: Contact,
  qps: RequestsPerSecond.default(5),
  recommendConcurrency: RecommendConcurrency.default(2),
  note: Note,
})
export type ApiClientInput = z.infer<typeof ApiClientInput>

// Without defaults: an edit of the name must not reset the limits.
export const ApiClientUpdate = z.object({
  name: Name.max(100).optional(),
  contact: Contact,
  qps: RequestsPerSecond.optional(),
  recommendConcurrency: RecommendConcurrency.optional(),
  note: Note,
  status: z.enum(['active', 'suspended']).optional(),
})
export type ApiClientUpdate = z.infer<typeof ApiClientUpdate>

export const ApiKeyScope = z.enum(['jobs:read', 'recommendations:write'])
export type ApiKeyScope = z.infer<typeof ApiKeyScope>

export const ApiKeyCreate = z.object({
  name: Name.max(60),
  scopes: z
    .array(ApiKeyScope)
    .min(1)
    .default([...ApiKeyScope.options]),
  /** Addresses or ranges that may use the key; empty: any. */
  ipAllowlist: z.array(z.string().trim().min(1).max(64)).max(50).default([]),
  expiresAt: UtcDateTime.optional(),
})
export type ApiKeyCreate = z.infer<typeof ApiKeyCreate>
