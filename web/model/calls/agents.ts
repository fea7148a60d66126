import { z } from 'zod'
import { AskFirst } from '@/web/model/agents/agent-commands'
import { SkillSet } from '@/web/model/agents/agent-skill'
import { FormField } from '@/web/model/agents/cloud-commands'
import {
  SiteExperienceNote,
  SiteNoteCreate,
  SiteNoteReadRequest,
  SiteNoteSearch,
  SiteNoteSearchResult,
  SiteNoteUpdate,
  SiteNoteWindow,
} from '@/web/model/agents/site-note'
import { KeptFact } from '@/web/model/applications/kept-facts'
import { JsonObject } from '@/web/model/field-types'
import { ProfileRecord } from '@/web/model/profiles/profile-record'
import type { CallTable } from './call'

const Facts = z.object({ items: z.array(JsonObject) })
/** The user's own words, in which what an agent writes for them has to stand, where its client tells them. */
export const OwnWords = { said: z.array(z.string()).optional() }
/** With them goes what was said since strangers were last read (`talkIn`); earlier clients don't tell. */
export const Conversation = z.object({
  ...OwnWords,
  talk: z.array(z.string()).optional(),
  /** Nobody else was read in all of the conversation. */
  isPrivate: z.boolean().optional(),
  /** What they have said to what they were shown. */
  exchanges: z.array(z.object({ shown: z.string(), said: z.string() })).optional(),
})

const ProfileWindow = z.object({
  taskId: z.string().optional(),
  section: z.string().optional(),
  offset: z.coerce.number().int().min(0).optional(),
})

/** What agents read and write for their users besides the application itself. */
export const agentCalls = {
  skills: { method: 'GET', path: '/desktop-agent/skills', result: SkillSet },
  profile: {
    method: 'GET',
    path: '/desktop-agent/profiles/:id',
    query: ProfileWindow,
    result: z.object({ id: z.number(), name: z.string(), form: ProfileRecord.nullable() }),
  },
  patchProfile: {
    method: 'POST',
    path: '/desktop-agent/profiles/:id/patch',
    body: z.object({ patch: JsonObject, ...OwnWords }),
    result: z.union([z.object({ profile: ProfileRecord }), AskFirst]),
  },
  /** What the user has answered to a form and wants kept. */
  keepFacts: {
    method: 'POST',
    path: '/desktop-agent/profiles/:id/facts',
    body: z.object({ taskId: z.string(), facts: z.array(KeptFact).min(1).max(50) }),
    result: z.object({ profile: ProfileRecord, told: z.string().optional() }),
  },
  /**
   * What the user has told one application in its conversation, and right before. `fields` are those of its form.
   * `told` says what is kept of it, if anything is.
   */
  keepTold: {
    method: 'POST',
    path: '/desktop-agent/profiles/:id/told',
    body: z.object({
      taskId: z.string(),
      text: z.string().max(50_000),
      before: z.string().optional(),
      fields: z.array(FormField.pick({ name: true, options: true })).optional(),
    }),
    result: z.object({ profile: ProfileRecord.nullable(), told: z.string() }),
  },
  facts: { method: 'GET', path: '/desktop-agent/user-facts', result: Facts },
  rememberFacts: {
    method: 'POST',
    path: '/desktop-agent/user-facts',
    body: Facts.extend(OwnWords),
    result: AskFirst.nullish(),
  },
  /** People read these two. */
  reportSite: { method: 'POST', path: '/desktop-agent/site-feedback', body: JsonObject },
  draftSkill: { method: 'POST', path: '/desktop-agent/skill-drafts', body: JsonObject },
  callTool: {
    method: 'POST',
    path: '/desktop-agent/tools/:name',
    body: z.record(z.string(), z.unknown()),
    result: z.unknown(),
  },
} satisfies CallTable

/** What an account's agents learned of recruiting sites; nobody else's agents read it. */
export const siteNoteCalls = {
  create: {
    method: 'POST',
    path: '/desktop-agent/memories',
    body: SiteNoteCreate,
    result: SiteExperienceNote,
  },
  edit: {
    method: 'PATCH',
    path: '/desktop-agent/memories/:id',
    body: SiteNoteUpdate.omit({ id: true }),
    result: SiteExperienceNote,
  },
  read: {
    method: 'POST',
    path: '/desktop-agent/memories/read',
    body: SiteNoteReadRequest,
    result: SiteNoteWindow,
  },
  search: {
    method: 'POST',
    path: '/desktop-agent/memories/search',
    body: SiteNoteSearch,
    result: SiteNoteSearchResult,
  },
} satisfies CallTable

/** The model that agents talk to, in the usual shape of such services. */
export const modelCalls = {
  route: {
    method: 'GET',
    path: '/desktop-agent/model',
    result: z.object({ provider: z.string(), model: z.string() }),
  },
  assist: {
    method: 'POST',
    path: '/desktop-agent/assistant/llm/chat/completions',
    body: z.unknown(),
    heavy: true,
    bytes: true,
  },
  apply: {
    method: 'POST',
    path: '/desktop-agent/applications/:id/llm/chat/completions',
    body: z.unknown(),
    heavy: true,
    bytes: true,
  },
} satisfies CallTable
