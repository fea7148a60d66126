import { z } from 'zod'
import { ApplicationTask, TaskStatus } from '@/web/model/applications/task'
import { TaskMessage } from '@/web/model/applications/task-message'
import { DesktopApplicationRegistration } from '@/web/model/applications/task-requests'
import { RecordingChunk, RecordingFinish } from '@/web/model/client/desktop-recording'
import { TextOrNumber } from '@/web/model/field-types'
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
  .extend({ status: TaskStatus })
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
    heavy: true,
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
  record: { method: 'POST', path: `${at}/:id/recording`, body: RecordingChunk, heavy: true },
  finishRecording: {
    method: 'POST',
    path: `${at}/:id/recording/finish`,
    body: RecordingFinish,
  },
  trace: { method: 'POST', path: `${at}/:id/trace/chunk`, body: z.unknown(), heavy: true },
  finishTrace: { method: 'POST', path: `${at}/:id/trace/finish`, body: z.unknown() },
} satisfies CallTable
