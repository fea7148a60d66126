import { z } from 'zod'
import { JsonObject, PositiveInt } from '@/web/model/field-types'
import { SkillName } from './agent-skill'
import { SiteNoteCreate, SiteNoteReadRequest, SiteNoteSearch, SiteNoteUpdate } from './site-note'

const anything = z.looseObject({})

/**
 * What agents may ask of the server, by name, with what they hand over. They never choose a route:
 * the client knows the one request that each operation stands for.
 */
export const agentOperations = {
  'profile.read': z.object({
    /** Left out, it is the task's own. */
    id: PositiveInt.optional(),
    section: z.string().max(40).optional(),
    offset: z.int().min(0).optional(),
  }),
  'profile.patch': z.object({ id: PositiveInt.nullable(), patch: JsonObject }),
  'research.google_search': z.object({ query: z.string().min(1) }),
  'tools.invoke': z.object({ name: z.string(), args: anything }),
  'facts.list': z.object({}),
  'facts.remember': z.object({ items: z.array(JsonObject).min(1) }),
  'memory.search': SiteNoteSearch,
  'memory.read': SiteNoteReadRequest,
  'memory.create': SiteNoteCreate,
  'memory.update': SiteNoteUpdate,
  'messages.save': z.object({ rows: z.array(anything) }),
  'feedback.record': anything,
  'skill.draft': z.object({
    skill: SkillName,
    domain: z.string(),
    url: z.string().optional(),
    summary: z.string(),
    markdown: z.string(),
    evidence: JsonObject.default({}),
  }),
  'service.completed': z.object({
    url: z.string(),
    note: z.string().max(500).describe('填写了哪些内容，一句话'),
  }),
  'review.enabled': anything,
  'review.enable': anything,
  'review.capture': anything,
  'review.publish': anything,
  'review.confirmed': anything,
  'review.upload': anything,
  'review.verify': anything,
  'captcha.answers.read': anything,
  'captcha.answers.record': anything,
  'captcha.solve': anything,
  'captcha.log.read': anything,
  'captcha.log.mutate': anything,
} satisfies Record<string, z.ZodType>

export type AgentOperation = keyof typeof agentOperations
export type OperationInput<Name extends AgentOperation> = z.input<(typeof agentOperations)[Name]>

/** As it arrives from an agent: nothing is checked yet. */
export type OperationFields<Name extends AgentOperation> = {
  readonly [Field in keyof OperationInput<Name>]?: unknown
}
