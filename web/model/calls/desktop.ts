import { z } from 'zod'
import { SkillSet } from '@/web/model/agent-skill'
import { JsonObject, TextOrNumber } from '@/web/model/field-types'
import { ProfileRecord } from '@/web/model/profile-record'
import {
  SiteExperienceNote,
  SiteNoteCreate,
  SiteNoteReadRequest,
  SiteNoteSearch,
  SiteNoteSearchResult,
  SiteNoteUpdate,
  SiteNoteWindow,
} from '@/web/model/site-note'
import { ApplicationTask } from '@/web/model/task'
import { TaskMessage } from '@/web/model/task-message'
import { DesktopApplicationRegistration } from '@/web/model/task-requests'
import type { CallTable } from './call'

/** What the client tells of an application; `stopped` says that its user interrupted it. */
export const StateReport = ApplicationTask.pick({
  status: true,
  error: true,
  attention: true,
  submissionConfirmation: true,
  pendingSubmission: true,
  company: true,
  jobPosition: true,
})
  .partial()
  .extend({ stopped: z.boolean().optional() })

const MessageRow = TaskMessage.omit({ taskId: true }).extend({ step: z.number().int().optional() })

/** The files of an application's profile. */
export const AssetManifest = z.object({
  attachments: z.array(
    z.object({
      id: TextOrNumber,
      name: z.string(),
      ossPath: z.string().optional(),
      type: z.string().nullish(),
      description: z.string().nullish(),
      downloadPath: z.string(),
    }),
  ),
})

const at = '/desktop-agent/applications'

/** The server's copies of the applications that run in a desktop client. */
export const desktopApplicationCalls = {
  register: {
    method: 'POST',
    path: at,
    body: DesktopApplicationRegistration,
    result: ApplicationTask,
  },
  assets: { method: 'GET', path: `${at}/:id/assets`, result: AssetManifest },
  /** `digest` names the file's content. */
  asset: { method: 'GET', path: `${at}/:id/assets/:digest`, bytes: true },
  report: { method: 'PATCH', path: `${at}/:id/state`, body: StateReport, result: ApplicationTask },
  saveMessages: {
    method: 'POST',
    path: `${at}/:id/messages`,
    body: z.object({ rows: z.array(MessageRow) }),
  },
  noteSubmission: {
    method: 'POST',
    path: `${at}/:id/submission`,
    body: z.object({ url: z.string().max(2000) }),
  },
  succeed: {
    method: 'POST',
    path: `${at}/:id/succeeded`,
    body: z.object({ submittedUrl: z.string().nullish(), note: z.string().nullish() }),
  },
  close: { method: 'POST', path: `${at}/:id/close`, result: ApplicationTask },
  /** The agent has done its part. */
  completeService: {
    method: 'POST',
    path: `${at}/:id/service-completed`,
    body: z.object({ url: z.string().nullish(), note: z.string().nullish() }),
  },
  pendingReviews: {
    method: 'POST',
    path: `${at}/:id/review/pending`,
    result: z.array(z.unknown()),
  },
  confirmReview: { method: 'POST', path: `${at}/:id/review/confirmed` },
  record: { method: 'POST', path: `${at}/:id/recording`, body: z.unknown() },
  finishRecording: { method: 'POST', path: `${at}/:id/recording/finish`, body: z.unknown() },
  trace: { method: 'POST', path: `${at}/:id/trace/chunk`, body: z.unknown() },
  finishTrace: { method: 'POST', path: `${at}/:id/trace/finish`, body: z.unknown() },
} satisfies CallTable

const Facts = z.object({ items: z.array(JsonObject) })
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
    body: z.object({ patch: JsonObject }),
    result: z.object({ profile: ProfileRecord }),
  },
  facts: { method: 'GET', path: '/desktop-agent/user-facts', result: Facts },
  rememberFacts: { method: 'POST', path: '/desktop-agent/user-facts', body: Facts },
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

/** What agents learned of recruiting sites; all users' agents share it. */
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
    bytes: true,
  },
  apply: { method: 'POST', path: `${at}/:id/llm/chat/completions`, body: z.unknown(), bytes: true },
} satisfies CallTable
