import { detectMimeType } from 'nodemailer/lib/mime-funcs'
import { readAnnouncement } from '@/platform/server/announcements/read-announcement'
import { readByRules } from '@/platform/server/announcements/read-by-rules'
import { Refusal } from '@/platform/server/http/envelope'
import { resource } from '@/platform/server/http/resource'
import type { Letter, MailLogin } from '@/platform/server/mail/letter'
import { describeProfiles } from '@/platform/server/profiles/rules'
import type {
  EmailAttachment,
  EmailDraft,
  EmailGenerateRequest,
  GeneratedEmailContent,
} from '@/web/model/applications/email-application'
import {
  isLockedDraft,
  jobInEmail,
  splitRecipients,
} from '@/web/model/applications/email-application'
import { emailApplicationCalls, emailApplicationPushes } from '@/web/model/calls/email-applications'
import { serverErrorCodes } from '@/web/model/error-codes'
import type { StoredDraft, StoredMailbox } from './kinds'
import { createEmailAuthor, withModelText } from './model-author'
import { showAsApplied, takeBackApplied } from './sent-positions'
import { wantedFirst } from './wanted-job'
import { writeEmail } from './write-email'

const isAsWritten = ({ status, revision }: StoredDraft) => status === 'DRAFT' && revision === 1

const SECOND = 1_000
const MINUTE = 60 * SECOND
const WRITING_TIME = 4 * SECOND
/** An attempt of which nothing was heard so long has an unknown end. */
const DOUBT_AFTER = 3 * MINUTE
/** After an e-mail was sent, its mailbox is looked into for what came back. */
const BOUNCE_LOOKS = [
  20 * SECOND,
  3 * MINUTE,
  15 * MINUTE,
  60 * MINUTE,
  6 * 60 * MINUTE,
  24 * 60 * MINUTE,
]

/** The same for each try at this content: whoever gets it twice sees that it is one. */
const headOf = ({ id, revision, fromEmail, recipients, subject }: EmailDraft) => ({
  id: `<${id}.${revision}@${fromEmail.split('@').at(-1)}>`,
  to: splitRecipients(recipients),
  subject,
})

const isSame = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b)

export const emailApplicationRoutes = resource(emailApplicationCalls, (parts) => {
  const { store, clock, later, state, links, mail, events } = parts
  const { mailboxes, emailDrafts, materials, profiles } = store
  const author = parts.realModel && createEmailAuthor(parts.realModel, parts.log)
  const now = () => new Date(clock.now()).toISOString()
  const pause = (ms: number) => new Promise<void>((done) => void clock.after(ms, done))

  const mailboxOf = (uid: number, profileId: number) =>
    mailboxes.of(uid).find(({ profileIds }) => profileIds.includes(profileId))

  /** A profile sends from one mailbox; the one before stays verified. */
  function release(uid: number, profileId: number) {
    const mailbox = mailboxOf(uid, profileId)
    const profileIds = mailbox?.profileIds.filter((id) => id !== profileId)
    return mailbox && mailboxes.change(mailbox, { profileIds })
  }

  /** Also for who isn't looking at it. */
  function changeAndTell(draft: StoredDraft, changes: Partial<StoredDraft>): StoredDraft {
    const changed = emailDrafts.change(draft, changes)
    events.push(draft.uid, emailApplicationPushes.changed, changed, draft.id)
    return changed
  }

  const planDoubt = later.deed('email.doubt', (id) => {
    const draft = emailDrafts.find(id)
    if (draft?.status !== 'SENDING') return
    changeAndTell(draft, {
      status: 'UNKNOWN',
      error: '发送中断，请到发件箱确认是否已发出，不要重复发送',
    })
  })
  const planBounceLook = later.deed('email.bounce', (id) => {
    lookForBounce(id).catch((error: unknown) => parts.log(String(error)))
  })

  function planNextLook(draft: StoredDraft) {
    const passed = Math.max(0, clock.now() - Date.parse(draft.sentAt ?? ''))
    const next = BOUNCE_LOOKS.find((after) => after > passed)
    if (next) planBounceLook(next - passed, draft)
  }

  function noteBounce(draft: StoredDraft, rejected: string[]) {
    const lost = new Set([...draft.rejected, ...rejected])
    if (splitRecipients(draft.recipients).every((one) => lost.has(one))) {
      takeBackApplied(parts, draft)
    }
    changeAndTell(draft, {
      status: 'FAILED',
      failureReason: 'recipient_bounced',
      error: `${rejected.join('、')} 退回了邮件，请核对地址`,
      bouncedAt: now(),
      rejected,
    })
  }

  async function lookForBounce(id: string) {
    const draft = emailDrafts.find(id)
    const mailbox = draft && mailboxes.of(draft.uid).find(({ email }) => email === draft.fromEmail)
    if (draft?.status !== 'SENT' || !mailbox) return
    const letter = { ...headOf(draft), sentAt: Date.parse(draft.sentAt ?? '') }
    // An inbox that can't be read, perhaps only now, is asked again.
    const rejected = await mail.findBounced(loginOf(mailbox), letter).catch(() => [])
    store.together(() => {
      if (emailDrafts.find(id)?.status !== 'SENT') return
      if (rejected.length === 0) planNextLook(draft)
      else noteBounce(draft, rejected)
    })
  }

  function attachmentsOf(uid: number, profileId: number, ids: number[]): EmailAttachment[] {
    return [...new Set(ids)].map((id) => {
      const { name, profileIds } = materials.own(uid, id)
      if (!profileIds.includes(profileId)) throw new Refusal(409, `「${name}」不在当前档案里`)
      return { materialId: id, filename: name.slice(0, 180) }
    })
  }

  /** What the job, the page or the pasted text asks for. */
  async function openingOf(asked: EmailGenerateRequest) {
    const { jobId, sourceUrl, extractTaskId, requirements } = asked
    const job = jobId === undefined ? undefined : state.jobs.get(jobId)
    if (jobId !== undefined && job?.status !== 'open') {
      throw new Refusal(409, '这个岗位已停止招聘，请选择其他岗位', {
        code: serverErrorCodes.JOB_NOT_OPEN,
      })
    }
    if (job) {
      const read = readByRules(requirements)
      const { company: employer, title, applyEmails, emailSubjectRule } = job
      const emails = applyEmails.length > 0 ? applyEmails : read.emails
      const emailSubject = emailSubjectRule ?? ''
      return { opening: { ...read, employer, jobTitles: [title], emails, emailSubject }, title: '' }
    }
    if (!sourceUrl) return { opening: await readAnnouncement(parts, requirements), title: '' }
    const page = await links.read(sourceUrl, extractTaskId)
    if (page.method !== 'email') {
      throw new Refusal(422, '这个链接里没有找到投递邮箱，请粘贴招聘原文')
    }
    return { opening: page, title: page.title }
  }

  /** The account's draft, while it can still be changed. */
  function ownOpen(uid: number, id: string) {
    const draft = emailDrafts.own(uid, id)
    if (draft.status === 'CLOSED') throw new Refusal(409, '这封邮件已关闭，不会发送')
    if (isLockedDraft(draft)) throw new Refusal(409, '这封邮件已经发出，不能再改')
    return draft
  }

  /** The employer already has an e-mail of the user's for this job. */
  const isSent = (uid: number, { recipients, jobTitle }: GeneratedEmailContent) =>
    emailDrafts
      .of(uid)
      .filter((draft) => draft.jobTitle === jobTitle && isLockedDraft(draft))
      .filter(({ status }) => status !== 'CLOSED')
      .some((draft) => splitRecipients(draft.recipients).some((one) => recipients.includes(one)))

  /** Who looks at a job's e-mail once more, or pastes its link again, finds one to send, not two. */
  const findUntouched = (uid: number, { profileId, jobId, sourceUrl }: EmailGenerateRequest) =>
    emailDrafts
      .of(uid)
      .filter((draft) =>
        jobId ? draft.jobId === jobId : sourceUrl && draft.sourceUrl === sourceUrl,
      )
      .find((draft) => draft.profileId === profileId && isAsWritten(draft))

  const loginOf = ({ email, host, port, sealedCode }: StoredMailbox): MailLogin => ({
    email,
    host,
    port,
    code: store.seal.open(sealedCode) ?? '',
  })

  function letterOf(draft: StoredDraft, { displayName }: StoredMailbox): Letter {
    const attachments = draft.attachments.map(({ materialId, filename }) => {
      const { name, file } = materials.own(draft.uid, materialId)
      const content = store.files.read(file)
      if (!content) throw new Refusal(409, `附件「${name}」读不出来，请重新上传`)
      return { filename, content: Buffer.from(content), contentType: detectMimeType(name) }
    })
    return { ...headOf(draft), senderName: displayName, text: draft.body, attachments }
  }

  return {
    mailbox: ({ uid, query: { profileId } }) => mailboxOf(uid, profileId) ?? null,
    mailboxes: ({ uid }) => mailboxes.of(uid),
    selectMailbox({ uid, body: { profileId, mailboxId } }) {
      profiles.own(uid, profileId)
      release(uid, profileId)
      const mailbox = mailboxes.own(uid, mailboxId)
      return mailboxes.change(mailbox, { profileIds: [...mailbox.profileIds, profileId] })
    },
    async bind({ uid, body }) {
      const { profileId, email, host, port, displayName = '', authorizationCode } = body
      profiles.own(uid, profileId)
      // Providers print it in groups.
      const code = authorizationCode.replaceAll(/\s/g, '')
      const reason = await mail.refusedLogin({ email, host, port, code })
      if (reason) throw new Refusal(422, reason)
      return store.together(() => {
        profiles.own(uid, profileId)
        release(uid, profileId)
        const isThis = (one: { email: string }) => one.email.toLowerCase() === email.toLowerCase()
        const known = mailboxes.of(uid).find(isThis)
        const id = known?.id ?? crypto.randomUUID()
        const profileIds = [...(known?.profileIds ?? []), profileId]
        const sealedCode = store.seal.close(code)
        return mailboxes.put({ id, uid, email, host, port, displayName, profileIds, sealedCode })
      })
    },
    unbind({ uid, query: { profileId } }) {
      const mailbox = release(uid, profileId)
      if (mailbox?.profileIds.length === 0) mailboxes.drop(mailbox)
    },
    materials({ uid, query: { profileId } }) {
      profiles.own(uid, profileId)
      const active = describeProfiles(parts, uid).find(({ id }) => id === profileId)?.activeResumeId
      return materials
        .of(uid)
        .filter(({ profileIds }) => profileIds.includes(profileId))
        .map(({ id, name }) => ({ id, name, active: id === active }))
        .toSorted((a, b) => Number(b.active) - Number(a.active))
    },

    list: ({ uid, query: { profileId } }) =>
      emailDrafts
        .of(uid)
        .filter((draft) => profileId === undefined || draft.profileId === profileId)
        .toReversed(),
    get: ({ uid, id }) => emailDrafts.own(uid, id),
    async generate({ uid, body }) {
      const { profileId, jobId, sourceUrl, materialIds, requirements } = body
      const profile = profiles.own(uid, profileId)
      const { record } = profile
      const { opening: read, title } = await openingOf(body)
      const jobTitles = wantedFirst(read.jobTitles, profile)
      const opening = { ...read, jobTitles }
      const text = sourceUrl ? JSON.stringify(opening) : requirements
      const written = author && record && (await author(text, record, jobTitles[0]))
      if (!author) await pause(WRITING_TIME)
      return store.together(() => {
        profiles.own(uid, profileId)
        const attachments = attachmentsOf(uid, profileId, materialIds)
        const own = writeEmail(opening, record, attachments)
        const email = written ? withModelText(own, written) : own
        const { recipients, warnings, ...content } = email
        const again = isSent(uid, email) ? ['你已经给这个岗位发过投递邮件，确认后会再发一封'] : []
        return emailDrafts.put({
          id: findUntouched(uid, body)?.id ?? crypto.randomUUID(),
          uid,
          profileId,
          status: 'DRAFT',
          revision: 1,
          ...content,
          jobTitles: jobTitles.length > 1 ? jobTitles : [],
          warnings: [...again, ...warnings].slice(0, 8),
          recipients: recipients.join(', '),
          fromEmail: mailboxOf(uid, profileId)?.email,
          jobId,
          sourceUrl,
          sourceTitle: title,
          createdAt: now(),
        })
      })
    },
    preview({ uid, id, body: { revision, ...edited } }) {
      const draft = ownOpen(uid, id)
      const mailbox = mailboxOf(uid, draft.profileId)
      if (!mailbox) throw new Refusal(409, '请先绑定发件邮箱')
      attachmentsOf(
        uid,
        draft.profileId,
        edited.attachments.map(({ materialId }) => materialId),
      )
      const { recipients, subject, body, attachments } = draft
      const isKept = isSame(edited, { recipients, subject, body, attachments })
      // An answer that was lost on its way is asked for again under the revision before.
      if (revision !== draft.revision && !isKept) {
        throw new Refusal(409, '这封邮件在别的窗口改过', { code: 'REVISION_CHANGED' })
      }
      // After a bounce it is another e-mail: the report about the first one still lies in the inbox.
      const isNew = !isKept || Boolean(draft.bouncedAt)
      return emailDrafts.change(draft, {
        ...edited,
        jobTitle: jobInEmail(draft, edited),
        revision: draft.revision + (isNew ? 1 : 0),
        status: 'DRAFT',
        fromEmail: mailbox.email,
        error: '',
        failureReason: '',
        bouncedAt: null,
        rejected: [],
      })
    },
    close: ({ uid, body: { ids } }) =>
      [...new Set(ids)]
        .flatMap((id) => emailDrafts.find(id) ?? [])
        .filter((draft) => draft.uid === uid && !isLockedDraft(draft))
        .map((draft) => emailDrafts.change(draft, { status: 'CLOSED' })),
    async send({ uid, id, body: { revision } }) {
      const known = emailDrafts.own(uid, id)
      if (known.revision !== revision) {
        throw new Refusal(409, '这封邮件在别的窗口改过，请核对后再发送', {
          code: 'REVISION_CHANGED',
        })
      }
      // Asked twice, or again after a lost answer: it goes out once.
      if (isLockedDraft(known) && known.status !== 'CLOSED') return known
      const mailbox = mailboxOf(uid, known.profileId)
      if (!mailbox) throw new Refusal(409, '请先绑定发件邮箱')
      const sending = { status: 'SENDING', fromEmail: mailbox.email } as const
      const letter = letterOf({ ...ownOpen(uid, id), ...sending }, mailbox)
      const draft = emailDrafts.change(known, sending)
      planDoubt(DOUBT_AFTER, draft)
      const outcome = await mail.send(loginOf(mailbox), letter)
      return store.together(() => {
        later.callOff(draft)
        const sentAt = outcome.status === 'SENT' ? now() : null
        const after = changeAndTell(draft, { ...outcome, sentAt })
        if (sentAt) {
          planNextLook(after)
          showAsApplied(parts, after)
        }
        return after
      })
    },
  }
})
