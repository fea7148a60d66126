import { once } from 'node:events'
import { createInterface } from 'node:readline'
import { connect } from 'node:tls'
import PostalMime from 'postal-mime'
import type { Letter, MailLogin } from './letter'
import type { Route } from './route'

const PORT = 995
const SECOND = 1_000
const PATIENCE = 20 * SECOND
/** Of the inbox, newest first. */
const MOST_READ = 50

/** Providers name the two servers alike. */
const inboxHost = (smtpHost: string) =>
  smtpHost === 'smtp.office365.com' ? 'outlook.office365.com' : smtpHost.replace(/^smtp\b/, 'pop')

/** Reads an inbox over POP3, which all usual providers speak. */
async function openInbox({ email, host, code }: MailLogin, route: Route) {
  const { tls, ...server } = await route(inboxHost(host), PORT)
  const socket = connect({ servername: server.host, ...server, ...tls })
  socket.setTimeout(PATIENCE, () => socket.destroy(new Error('The inbox does not answer')))
  // It also ends the lines, which whoever waits for one is told.
  socket.on('error', () => {})
  await once(socket, 'secureConnect')
  // Message by message in the encoding it has: bytes stay bytes.
  socket.setEncoding('latin1')
  const lines = createInterface({ input: socket, crlfDelay: Infinity })[Symbol.asyncIterator]()

  async function next(): Promise<string> {
    const { value, done } = await lines.next()
    if (done) throw new Error('The inbox has closed the connection')
    return value
  }
  async function ask(command?: string): Promise<string> {
    if (command) socket.write(`${command}\r\n`)
    const answer = await next()
    if (!answer.startsWith('+OK')) throw new Error(`The inbox answers ${answer}`)
    return answer
  }
  async function read(command: string): Promise<Buffer> {
    await ask(command)
    const text: string[] = []
    for (let line = await next(); line !== '.'; line = await next()) {
      text.push(line.replace(/^\./, ''))
    }
    return Buffer.from(text.join('\r\n'), 'latin1')
  }

  await ask()
  await ask(`USER ${email}`)
  await ask(`PASS ${code}`)
  return {
    count: async () => Number((await ask('STAT')).split(' ')[1]),
    head: (place: number) => read(`TOP ${place} 0`),
    whole: (place: number) => read(`RETR ${place}`),
    close: () => socket.end('QUIT\r\n'),
  }
}

const POSTMASTER = /mailer-daemon|postmaster/i
const NOT_FINAL = /^Action:\s*(?:delayed|relayed|delivered|expanded)/im
const FAILED = /^Final-Recipient:[^;\n]*;\s*<?([^\s>]+)/gim

/** What identifies a letter in the report of a server that could not deliver it. */
export interface SentLetter extends Pick<Letter, 'id' | 'to' | 'subject'> {
  /** Epoch milliseconds. */
  sentAt: number
}

/** The letter's recipients that a postmaster's message tells of. */
export async function bouncedIn(message: Buffer, { id, to, subject, sentAt }: SentLetter) {
  const report = await PostalMime.parse(message, {
    attachmentEncoding: 'utf8',
    forceRfc822Attachments: true,
  })
  const files = report.attachments.map(({ content }) => content as string)
  const all = [report.text, report.html, ...files].join('\n')
  // Some providers quote no more than the subject. Their dates know no fractions of a second.
  const isLater = Date.parse(report.date ?? '') >= Math.floor(sentAt / SECOND) * SECOND
  const isAboutIt = all.includes(id) || (isLater && all.includes(subject))
  if (!isAboutIt || NOT_FINAL.test(all)) return []
  const failed = [...all.matchAll(FAILED)].map(([, address = '']) => address.toLowerCase())
  return to.filter((address) =>
    failed.length > 0 ? failed.includes(address.toLowerCase()) : all.includes(address),
  )
}

/** Looks for a letter that came back. Of other people's messages only the head is read. */
export async function findBounced(
  login: MailLogin,
  letter: SentLetter,
  route: Route,
): Promise<string[]> {
  const inbox = await openInbox(login, route)
  try {
    const count = await inbox.count()
    for (let place = count; place > Math.max(0, count - MOST_READ); place--) {
      const { from } = await PostalMime.parse(await inbox.head(place))
      if (!POSTMASTER.test(`${from?.address} ${from?.name}`)) continue
      const bounced = await bouncedIn(await inbox.whole(place), letter)
      if (bounced.length > 0) return bounced
    }
    return []
  } finally {
    inbox.close()
  }
}
