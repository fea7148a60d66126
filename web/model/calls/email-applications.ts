import { z } from 'zod'
import {
  EmailCloseRequest,
  EmailCompose,
  EmailDraft,
  EmailGenerateRequest,
  EmailMaterial,
  EmailSendRequest,
} from '@/web/model/applications/email-application'
import {
  EmailMailbox,
  MailboxBindRequest,
  MailboxSelectRequest,
} from '@/web/model/applications/email-mailbox'
import { QueryPositiveInt } from '@/web/model/field-types'
import type { CallTable, PushTable } from './call'

const OfProfile = z.object({ profileId: QueryPositiveInt })

/** An author thinks, and a mail server answers, as long as they like. */
const patience = 90_000

/** Applications by e-mail, and the mailboxes that they go out from. */
export const emailApplicationCalls = {
  /** The profile's own. */
  mailbox: {
    method: 'GET',
    path: '/email-applications/mailbox',
    query: OfProfile,
    result: EmailMailbox.nullish(),
  },
  /** All that the account has verified. */
  mailboxes: {
    method: 'GET',
    path: '/email-applications/mailboxes',
    result: z.array(EmailMailbox),
  },
  selectMailbox: {
    method: 'POST',
    path: '/email-applications/mailbox/select',
    body: MailboxSelectRequest,
    result: EmailMailbox,
  },
  bind: {
    method: 'POST',
    path: '/email-applications/mailbox',
    body: MailboxBindRequest,
    result: EmailMailbox,
    patience: 40_000,
  },
  unbind: { method: 'DELETE', path: '/email-applications/mailbox', once: true, query: OfProfile },
  materials: {
    method: 'GET',
    path: '/email-applications/materials',
    query: OfProfile,
    result: z.array(EmailMaterial),
  },
  /** Without a profile: those of all of them. */
  list: {
    method: 'GET',
    path: '/email-applications',
    query: OfProfile.partial(),
    result: z.array(EmailDraft),
  },
  get: { method: 'GET', path: '/email-applications/:id', result: EmailDraft },
  generate: {
    method: 'POST',
    path: '/email-applications',
    body: EmailGenerateRequest,
    result: EmailDraft,
    patience,
  },
  /** Keeps what was edited; what it answers can be sent. */
  preview: {
    method: 'POST',
    path: '/email-applications/:id/preview',
    body: EmailCompose,
    result: EmailDraft,
    patience,
  },
  close: {
    method: 'POST',
    path: '/email-applications/close',
    body: EmailCloseRequest,
    result: z.array(EmailDraft),
  },
  /** Answers when the attempt is over. */
  send: {
    method: 'POST',
    path: '/email-applications/:id/send',
    body: EmailSendRequest,
    result: EmailDraft,
    patience,
  },
} satisfies CallTable

export const emailApplicationPushes = {
  /** It has gone out, come back, or nobody knows. */
  changed: { channel: 'email-application:*', event: 'UPDATE', payload: EmailDraft },
} satisfies PushTable
