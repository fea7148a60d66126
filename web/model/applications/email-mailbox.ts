import { z } from 'zod'
import { emailPattern, PositiveInt } from '@/web/model/field-types'

// eslint-disable-next-line no-control-regex -- these are what is refused
const CONTROL_CHARACTERS = /[\u0000-\u001F\u007F]/

/** Ends up in an e-mail's head, where a line break would begin another field. */
export const oneLine = (least: number, most: number, whenShort?: string) =>
  z
    .string()
    .trim()
    .min(least, whenShort)
    .max(most)
    .refine((text) => !CONTROL_CHARACTERS.test(text), '不能包含换行或控制字符')

/** 465 speaks SSL, 587 STARTTLS. */
export const SmtpPort = z.union([z.literal(465), z.literal(587)])

/** A verified mailbox that application e-mails go out from. Never holds its authorisation code. */
export const EmailMailbox = z.object({
  id: z.string().min(1).max(100),
  email: z.string(),
  host: z.string(),
  port: SmtpPort,
  displayName: z
    .string()
    .nullish()
    .transform((name) => name ?? ''),
})
export type EmailMailbox = z.infer<typeof EmailMailbox>

export const MailboxBindRequest = z.strictObject({
  email: z.string().trim().max(254).regex(emailPattern, '邮箱格式不正确'),
  host: oneLine(3, 253),
  port: SmtpPort,
  /** Lets other programs send from the mailbox; not the password of its owner's login. */
  authorizationCode: z.string().min(1, '请输入 SMTP 授权码').max(500),
  displayName: oneLine(0, 80).optional(),
  profileId: PositiveInt,
})
export type MailboxBindRequest = z.infer<typeof MailboxBindRequest>

export const MailboxSelectRequest = z.strictObject({
  profileId: PositiveInt,
  mailboxId: z.string().min(1).max(100),
})
