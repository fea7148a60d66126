import type { EmailMailbox } from '@/web/model/applications/email-mailbox'

/** A mailbox with the code that opens it to programs. */
export interface MailLogin extends Pick<EmailMailbox, 'email' | 'host' | 'port'> {
  code: string
}

export interface Letter {
  /** The same for each try, so that mail programs know a second copy. */
  id: string
  senderName: string
  to: string[]
  subject: string
  text: string
  attachments: { filename: string; content: Buffer; contentType: string }[]
}
