import { z } from 'zod'
import { DateTime, PositiveInt } from '@/web/model/field-types'

export const SkillName = z
  .string()
  .trim()
  .min(1)
  .max(64)
  .regex(/^[a-z0-9]+(?:-[a-z0-9]+)*$/, 'skill 名称只能用小写字母、数字和连字符')

/** It stands unquoted in the front matter of the skill file, where these would change its sense. */
const frontMatterSyntax = /\s#|: |^[-?:,[\]{}#&*!|>'%@"`]/

/** The one sentence an agent sees in its catalogue: what the skill covers and when to load it. */
export const SkillDescription = z
  .string()
  .trim()
  .min(1)
  .max(500)
  .refine((text) => !/[\r\n]/.test(text), '简介只能写一行')
  .refine((text) => !frontMatterSyntax.test(text), '简介里不能有「 #」「: 」，也不能以符号开头')

const BODY_LENGTH = 20000

/** Markdown of the skill file after its front matter. */
export const SkillBody = z
  .string()
  .max(BODY_LENGTH, `正文超过 ${BODY_LENGTH} 字：先删掉被取代或重复的写法再保存`)
  .refine((text) => text.trim() !== '', '正文不能为空')

const ReviewNote = z.string().trim().max(300).default('')

export const AgentSkill = z.object({
  name: z.string(),
  description: z.string(),
  body: z.string(),
  version: z.number(),
  updatedAt: DateTime,
})
export type AgentSkill = z.infer<typeof AgentSkill>

export const SkillSummary = AgentSkill.omit({ body: true }).extend({
  /** Drafts that wait for review. */
  pendingDrafts: z.number(),
})
export type SkillSummary = z.infer<typeof SkillSummary>

export const SkillVersionSource = z.enum(['import', 'create', 'edit', 'draft', 'rollback'])
export type SkillVersionSource = z.infer<typeof SkillVersionSource>

export const SkillVersion = z.object({
  id: z.number(),
  skill: z.string(),
  version: z.number(),
  source: SkillVersionSource,
  draftId: z.number().nullable(),
  note: z.string(),
  reviewer: z.string().nullable(),
  createdAt: DateTime,
})
export type SkillVersion = z.infer<typeof SkillVersion>

export const SkillDetail = AgentSkill.extend({ versions: z.array(SkillVersion) })
export type SkillDetail = z.infer<typeof SkillDetail>

const content = { description: SkillDescription, body: SkillBody, note: ReviewNote }

export const SkillCreate = z.object({ name: SkillName, ...content })
export type SkillCreate = z.infer<typeof SkillCreate>

/** `expectedVersion` is the one the editor saw; a skill changed since is refused. */
export const SkillEdit = z.object({ expectedVersion: PositiveInt, ...content })
export type SkillEdit = z.infer<typeof SkillEdit>

export const SkillRollback = z.object({ expectedVersion: PositiveInt, toVersion: PositiveInt })
export type SkillRollback = z.infer<typeof SkillRollback>

/** What every agent run receives. */
export const SkillSet = z.object({
  /** Digest of the names and versions; unchanged, the local skill folder needs no rewrite. */
  revision: z.string(),
  skills: z.array(AgentSkill.pick({ name: true, description: true, body: true })),
})
export type SkillSet = z.infer<typeof SkillSet>
