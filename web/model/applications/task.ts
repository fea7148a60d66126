import { z } from 'zod'
import { asItCame, DateTime, ifKnown, UrlText, UuidText } from '@/web/model/field-types'
import { withOther } from '@/web/model/other-words'
import { AttentionTodo } from './attention'

/** Waiting to run; agent working; waiting for the user; submitted; ended. */
export const TaskStatus = z.enum(['QUEUED', 'RUNNING', 'IDLE', 'SUCCEEDED', 'CLOSED'])
export type TaskStatus = z.infer<typeof TaskStatus>

export const QueueReason = z.enum(['capacity', 'earlier', 'busy'])
export type QueueReason = z.infer<typeof QueueReason>

export const TaskClosedReason = z.enum(['user', 'error', 'browser_expired'])
export type TaskClosedReason = z.infer<typeof TaskClosedReason>

export const CloudBrowserProvider = z.enum(['huoshan', 'scalebox', 'ppio'])
export type CloudBrowserProvider = z.infer<typeof CloudBrowserProvider>

export const BrowserProvider = z.enum([...CloudBrowserProvider.options, 'desktop'])
export type BrowserProvider = z.infer<typeof BrowserProvider>

export const ViewerType = z.enum(['vnc', 'neko'])
export type ViewerType = z.infer<typeof ViewerType>

/** The last step, which the user has to do by hand. */
export const PendingSubmission = z.object({
  kind: withOther(z.enum(['captcha', 'manual_submit']), 'manual_submit'),
  instructions: z.string().trim().min(1).max(500),
})
export type PendingSubmission = z.infer<typeof PendingSubmission>

/**
 * Approval that the agent asked for; without an `operation` it means `submit`. "received" asks whether a site
 * has got what was sent to it, and sends it again where it hasn't.
 */
export const SubmissionConfirmation = z.object({
  id: UuidText,
  summary: z.string(),
  operation: withOther(
    z.enum(['submit', 'save', 'irreversible', 'received']),
    'irreversible',
  ).optional(),
  consequences: z.string().optional(),
  actionDetails: z.string().optional(),
  status: z.enum(['pending', 'approved']),
})
export type SubmissionConfirmation = z.infer<typeof SubmissionConfirmation>

export const ApplicationTask = z.object({
  id: z.string(),
  uid: z.number(),
  profileId: z.number().nullish(),
  positionId: z.number().nullish(),
  /** The link the task was created with. */
  url: UrlText.nullish(),
  /** The page its browser shows now. */
  activePageUrl: z.string().nullish(),
  company: z.string().nullish(),
  jobPosition: z.string().nullish(),
  status: asItCame(TaskStatus),
  queueReason: ifKnown(QueueReason),
  closedReason: ifKnown(TaskClosedReason),
  error: z.string().nullish(),
  submittedUrl: z.string().nullish(),
  submissionNote: z.string().nullish(),
  pendingSubmission: PendingSubmission.nullable(),
  attention: AttentionTodo.nullable(),
  submissionConfirmation: SubmissionConfirmation.nullish(),
  /** Time of review changes the user has not read yet. */
  reviewUnreadAt: DateTime.nullable().default(null),
  /** When the agent reported the main filling as done. */
  serviceCompletedAt: DateTime.nullish(),
  serviceCompletionNote: z.string().nullish(),
  browserProvider: ifKnown(BrowserProvider),
  viewerType: ifKnown(ViewerType),
  viewUrl: z.string().nullish(),
  cdpEndpoint: z.string().nullish(),
  browserId: z.string().nullish(),
  browserExpiresAt: DateTime.nullish(),
  lastMessageAt: DateTime.nullish(),
  lastMessagePreview: z.string().nullish(),
  createdAt: DateTime,
  updatedAt: DateTime,
})
export type ApplicationTask = z.infer<typeof ApplicationTask>
/** As it travels: times are texts. */
export type ApplicationTaskInput = z.input<typeof ApplicationTask>
