import { z } from 'zod'
import {
  DateTime,
  JsonObject,
  PositiveInt,
  QueryPositiveInt,
  queryPositiveInt,
} from '@/web/model/field-types'
import { AgentSkill, SkillEdit, SkillName } from './agent-skill'

export const SkillDraftStatus = z.enum(['PENDING', 'APPROVED', 'REJECTED'])
export type SkillDraftStatus = z.infer<typeof SkillDraftStatus>

/** A change to a skill that an agent proposes. */
export const SkillDraft = z.object({
  id: z.number(),
  /** The user whose task produced it. */
  uid: z.number(),
  taskId: z.string().nullable(),
  skill: z.string(),
  domain: z.string(),
  url: z.string().nullable(),
  summary: z.string(),
  markdown: z.string(),
  evidence: JsonObject,
  model: z.string().nullable(),
  status: SkillDraftStatus,
  reviewer: z.string().nullable(),
  reviewNote: z.string().nullable(),
  reviewedAt: DateTime.nullable(),
  /** The skill version it became. */
  appliedVersion: z.number().nullable(),
  createdAt: DateTime,
})
export type SkillDraft = z.infer<typeof SkillDraft>

/** The body is the whole one after merging the draft. */
export const SkillDraftApprove = SkillEdit.extend({
  /** Null when the draft makes a new skill. */
  expectedVersion: PositiveInt.nullable(),
})
export type SkillDraftApprove = z.infer<typeof SkillDraftApprove>

export const SkillDraftApproval = z.object({ draft: SkillDraft, skill: AgentSkill })
export type SkillDraftApproval = z.infer<typeof SkillDraftApproval>

export const SkillDraftReject = z.object({
  note: z.string('请写驳回原因').trim().min(1, '请写驳回原因').max(300),
})
export type SkillDraftReject = z.infer<typeof SkillDraftReject>

export const SkillDraftListQuery = z.object({
  status: SkillDraftStatus.optional(),
  skill: SkillName.optional(),
  page: QueryPositiveInt.default(1),
  pageSize: queryPositiveInt(100).default(20),
})
export type SkillDraftListQuery = z.infer<typeof SkillDraftListQuery>

export const SkillDraftList = z.object({
  items: z.array(SkillDraft),
  total: z.number(),
  page: z.number(),
  pageSize: z.number(),
})
export type SkillDraftList = z.infer<typeof SkillDraftList>
