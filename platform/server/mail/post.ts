import { Readable } from 'node:stream'
import MailComposer from 'nodemailer/lib/mail-composer'
import SMTPConnection from 'nodemailer/lib/smtp-connection'
import { findBounced, type SentLetter } from './bounces'
import type { Letter, MailLogin } from './letter'
import {
  isForNow,
  isRefusedLogin,
  type MailError,
  type Outcome,
  outcomeOf,
  wordsOf,
} from './outcome'
import type { Route } from './route'

const CONNECTING = 15_000
const SILENCE = 60_000

/** Both `bytes` and whether anything has been asked for of it. */
function textOf(bytes: Buffer) {
  const state = { isOnItsWay: false }
  const stream = Readable.from(
    (function* read() {
      state.isOnItsWay = true
      yield bytes
    })(),
  )
  return { state, stream }
}

const compose = ({ senderName, to, attachments, ...letter }: Letter, email: string) =>
  new MailComposer({
    from: { name: senderName, address: email },
    to: to.map((address) => ({ name: '', address })),
    subject: letter.subject,
    text: letter.text,
    attachments,
    messageId: letter.id,
    disableFileAccess: true,
    disableUrlAccess: true,
  })
    .compile()
    .build()

/** Speaks with mail servers as the user's mail program does. */
export function createPost(route: Route) {
  /** Signs in; whatever fails there, or later, is thrown by `during`. */
  async function signIn({ email, host, port, code }: MailLogin) {
    const connection = new SMTPConnection({
      ...(await route(host, port)),
      secure: port === 465,
      requireTLS: true,
      connectionTimeout: CONNECTING,
      greetingTimeout: CONNECTING,
      socketTimeout: SILENCE,
    })
    const broken = new Promise<never>((_, fail) => connection.on('error', fail))
    broken.catch(() => {})
    const during = <Result>(
      act: (done: (error?: Error | null, result?: Result) => void) => void,
    ): Promise<Result> =>
      Promise.race([
        broken,
        new Promise<Result>((resolve, reject) => {
          act((error, result) => (error ? reject(error) : resolve(result as Result)))
        }),
      ])
    try {
      await during((done) => connection.connect(done))
      await during((done) => connection.login({ user: email, pass: code }, done))
    } catch (error) {
      connection.close()
      throw error
    }
    return { connection, during }
  }

  return {
    /** Why the mailbox's server refuses the login; nothing when it is fine. */
    async refusedLogin(login: MailLogin): Promise<string | undefined> {
      try {
        const { connection } = await signIn(login)
        connection.quit()
        return undefined
      } catch (error) {
        const { responseCode, response = '' } = error as MailError
        if (isRefusedLogin(error as MailError)) {
          return '邮箱服务器拒绝了登录：请检查邮箱地址，并填写授权码（不是邮箱的登录密码）'
        }
        return isForNow(responseCode)
          ? `邮箱服务器暂时不让登录，请稍后重试${wordsOf(response)}`
          : `连不上 SMTP 服务器 ${login.host}，请检查地址和端口`
      }
    },
    /** Tries once, and tells what became of it. */
    async send(login: MailLogin, letter: Letter): Promise<Outcome> {
      const bytes = await compose(letter, login.email)
      const { state, stream } = textOf(bytes)
      try {
        const { connection, during } = await signIn(login)
        const envelope = { from: login.email, to: letter.to, size: bytes.length }
        try {
          const { rejected } = await during<{ rejected: string[] }>((done) =>
            connection.send(envelope, stream, done),
          )
          return { status: 'SENT', rejected }
        } finally {
          connection.quit()
        }
      } catch (error) {
        const outcome = outcomeOf(error as MailError, state.isOnItsWay)
        const isRecipients = outcome.failureReason?.startsWith('recipient_')
        return { ...outcome, rejected: isRecipients ? letter.to : [] }
      }
    },
    /** Which recipients' servers have sent the letter back to the mailbox. */
    findBounced: (login: MailLogin, letter: SentLetter) => findBounced(login, letter, route),
  }
}
