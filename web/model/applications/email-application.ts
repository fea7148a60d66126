import { z } from 'zod'
import { emailPattern, HttpUrlText, PositiveInt } from '@/web/model/field-types'
import { withOther } from '@/web/model/other-words'
import { joinedRules } from '@/web/model/record-rules'
import { oneLine } from './email-mailbox'
import { RecognitionId } from './link-route'

/** A text that may be left out. */
const Text = z
  .string()
  .nullish()
  .transform((text) => text ?? '')

/** A file of the profile that can be attached. */
export const EmailMaterial = z.object({
  id: PositiveInt,
  name: z.string(),
  /** Attached unless the user chooses otherwise. */
  active: z.boolean(),
})
export type EmailMaterial = z.infer<typeof EmailMaterial>

export const MOST_ATTACHMENTS = 5

/** What goes along unless the user chooses otherwise. */
export const usualAttachments = (materials: readonly EmailMaterial[]): number[] =>
  materials
    .filter(({ active }) => active)
    .map(({ id }) => id)
    .slice(0, MOST_ATTACHMENTS)

export const EmailAttachment = z.object({
  materialId: PositiveInt,
  /** As the recipient sees it. */
  filename: oneLine(1, 180, '请填写附件名称'),
})
export type EmailAttachment = z.infer<typeof EmailAttachment>

export const EmailDraftStatus = withOther(
  z.enum([
    'DRAFT',
    'SENDING',
    'SENT',
    'FAILED',
    /** Whether it went out is not known: sending it again could send it twice. */
    'UNKNOWN',
    'CLOSED',
  ]),
  'UNKNOWN',
)
export type EmailDraftStatus = z.infer<typeof EmailDraftStatus>

/** One application by e-mail. */
export const EmailDraft = z.object({
  id: z.string().min(1).max(64),
  profileId: PositiveInt,
  status: EmailDraftStatus,
  /** Of the content. A send names the one that its user has seen. */
  revision: PositiveInt,
  /** Separated by commas or semicolons. */
  recipients: z.string(),
  subject: z.string(),
  body: z.string(),
  attachments: z.array(z.object({ materialId: PositiveInt, filename: z.string() })),
  /** What its user should check before it goes out. */
  warnings: z.array(z.string()),
  error: Text,
  /** auth_failed, recipient_…, spam, too_large; of others the error says all. */
  failureReason: Text,
  bouncedAt: z.string().nullish(),
  /** Recipients that did not get it. */
  rejected: z.array(z.string()).default([]),
  fromEmail: Text,
  sourceUrl: Text,
  sourceTitle: Text,
  companyName: Text,
  jobTitle: Text,
  /** All that the announcement names, where it names several. */
  jobTitles: z.array(z.string()).default([]),
  createdAt: z.string(),
  sentAt: z.string().nullish(),
})
export type EmailDraft = z.infer<typeof EmailDraft>

/** Neither edited nor sent any more. */
export const isLockedDraft = ({ status }: Pick<EmailDraft, 'status'>): boolean =>
  status !== 'DRAFT' && status !== 'FAILED'

type Worded = Pick<EmailDraft, 'subject' | 'body'>

/** The job that an e-mail is for, once its user has put another one into its words. */
export function jobInEmail(
  known: Worded & Pick<EmailDraft, 'jobTitle' | 'jobTitles'>,
  { subject, body }: Worded,
): string {
  const { jobTitle, jobTitles } = known
  const [before = '', ...rest] = known.subject.split(jobTitle || '\n')
  const after = rest.join(jobTitle)
  const isInPlace = rest.length > 0 && subject.startsWith(before) && subject.endsWith(after)
  const inPlace = isInPlace ? subject.slice(before.length, subject.length - after.length) : ''
  const named = [subject, body].map((text) => jobTitles.find((title) => text.includes(title)))
  return inPlace.trim() || (named.find(Boolean) ?? jobTitle)
}

export const splitRecipients = (text: string): string[] =>
  text
    .split(/[,;，；]/)
    .map((one) => one.trim())
    .filter(Boolean)

const MOST_RECIPIENTS = 5
const isAddressList = (text: string) => {
  const addresses = splitRecipients(text)
  return (
    addresses.length >= 1 &&
    addresses.length <= MOST_RECIPIENTS &&
    addresses.every((one) => emailPattern.test(one))
  )
}

/** What an author, whether rules or a model, may hand in. */
export const GeneratedEmailContent = z.object({
  recipients: z.array(z.string().regex(emailPattern)).max(MOST_RECIPIENTS),
  subject: oneLine(0, 300),
  body: z.string().max(20_000),
  attachments: z.array(EmailAttachment).max(MOST_ATTACHMENTS),
  warnings: z.array(z.string().max(300)).max(8),
  jobTitle: oneLine(0, 200),
  companyName: oneLine(0, 200),
})
export type GeneratedEmailContent = z.infer<typeof GeneratedEmailContent>

export const EmailGenerateRequest = z
  .strictObject({
    profileId: PositiveInt,
    /** Of the job hall. */
    jobId: PositiveInt.optional(),
    /** The recruitment page. */
    sourceUrl: HttpUrlText.max(4000).optional(),
    /** With it the page need not be read a second time. */
    extractTaskId: RecognitionId.optional(),
    /** What the employer asks for, or a link to it. */
    requirements: z.string().trim().min(10, '请填写招聘要求').max(20_000),
    materialIds: z.array(PositiveInt).max(MOST_ATTACHMENTS),
  })
  .superRefine(
    joinedRules(({ extractTaskId, sourceUrl }, fail) => {
      if (extractTaskId && !sourceUrl) fail('sourceUrl', '缺少招聘链接')
    }),
  )
export type EmailGenerateRequest = z.infer<typeof EmailGenerateRequest>

/** What the user has made of a draft. */
export const EmailCompose = z.strictObject({
  revision: PositiveInt,
  recipients: oneLine(0, 1500).refine(isAddressList, '请输入正确的招聘邮箱，多个地址用逗号分隔'),
  subject: oneLine(1, 300, '请填写邮件主题'),
  body: z.string().trim().min(1, '请填写正文').max(20_000),
  attachments: z.array(EmailAttachment).max(MOST_ATTACHMENTS),
})
export type EmailCompose = z.infer<typeof EmailCompose>

export const EmailSendRequest = z.strictObject({
  revision: PositiveInt,
  /** Nothing is sent without its user's word. */
  confirmed: z.literal(true),
})

export const EmailCloseRequest = z.strictObject({
  ids: z.array(z.string().min(1).max(64)).min(1).max(50),
})
