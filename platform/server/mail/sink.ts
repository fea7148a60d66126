import { once } from 'node:events'
import type { AddressInfo, Server } from 'node:net'
import { createInterface } from 'node:readline'
import { buffer } from 'node:stream/consumers'
import { createServer as createTlsServer } from 'node:tls'
import PostalMime from 'postal-mime'
import { generate } from 'selfsigned'
import {
  SMTPServer,
  type SMTPServerDataStream,
  type SMTPServerOptions,
  type SMTPServerSession,
} from 'smtp-server'
import type { Route } from './route'

/*
 * In place of the mail servers of the world: it speaks as they do, and keeps what it is given. An
 * address at one of these domains shows what can go wrong; every other one takes its mail.
 */
const domains = {
  /** A sender whose code holds for one login. A new one lasts. */
  lockedOut: 'expired-mail.example',
  /** Refuses at once. */
  unknown: 'closed-hr.example',
  /** Takes it, and sends it back. */
  moved: 'yuanfan-press.example',
  /** Leaves without a word once it has the text. */
  silent: 'silent-hr.example',
}
const MOST_BYTES = 20 * 1024 * 1024
const MOST_LINKS = 5

const isAt = (domain: string, address: string) => address.toLowerCase().endsWith(`@${domain}`)
const refusal = (responseCode: number, message: string) =>
  Object.assign(new Error(message), { responseCode })

export interface KeptMail {
  id: number
  /** Epoch milliseconds. */
  at: number
  from: string
  to: string[]
  bytes: Buffer
}

/** As a server reports that nobody takes the mail at an address. */
const bounceOf = (address: string, { from, bytes }: KeptMail) =>
  Buffer.from(
    [
      `From: Mail Delivery System <MAILER-DAEMON@${domains.moved}>`,
      `To: ${from}`,
      `Date: ${new Date().toUTCString()}`,
      'Subject: Undelivered Mail Returned to Sender',
      'MIME-Version: 1.0',
      'Content-Type: multipart/report; report-type=delivery-status; boundary=report',
      '',
      '--report',
      'Content-Type: text/plain; charset=utf-8',
      '',
      `<${address}>: mailbox disabled`,
      '--report',
      'Content-Type: message/delivery-status',
      '',
      `Final-Recipient: rfc822; ${address}`,
      'Action: failed',
      'Status: 5.2.1',
      '',
      '--report',
      'Content-Type: text/rfc822-headers',
      '',
      bytes.toString('latin1').split('\r\n\r\n')[0],
      '--report--',
      '',
    ].join('\r\n'),
  )

const listen = async (server: Server): Promise<number> => {
  server.unref()
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  return (server.address() as AddressInfo).port
}

/** What each account's inbox holds, over POP3. */
function createInboxServer(
  certificate: { key: string; cert: string },
  inboxes: Map<string, Buffer[]>,
) {
  return createTlsServer(certificate, (socket) => {
    socket.on('error', () => {})
    const say = (line: string) => socket.write(`${line}\r\n`)
    const show = (message: string) =>
      say(`+OK\r\n${message.replaceAll(/^\./gm, '..').replace(/(?:\r\n)?$/, '\r\n')}.`)
    let inbox: Buffer[] = []
    say('+OK')
    createInterface({ input: socket, crlfDelay: Infinity }).on('line', (line) => {
      const [command, given = ''] = line.split(' ')
      const message = inbox[Number(given) - 1]?.toString('latin1') ?? ''
      if (command === 'USER') inbox = inboxes.get(given.toLowerCase()) ?? []
      if (command === 'STAT') say(`+OK ${inbox.length} 0`)
      else if (command === 'TOP') show(`${message.split('\r\n\r\n')[0]}\r\n\r\n`)
      else if (command === 'RETR') show(message)
      else say('+OK')
      if (command === 'QUIT') socket.end()
    })
  })
}

/** The mail servers of the world on this computer: no e-mail leaves it. */
export async function startMailSink(keep: (mail: KeptMail) => void) {
  const name = [{ name: 'commonName', value: 'localhost' }]
  const { private: key, cert } = await generate(name, { keyType: 'ec', algorithm: 'sha256' })
  const inboxes = new Map<string, Buffer[]>()
  const firstCodes = new Map<string, string>()
  let lastId = 0

  async function take(
    stream: SMTPServerDataStream,
    { id: session, envelope }: SMTPServerSession,
  ): Promise<void> {
    const bytes = await buffer(stream)
    if (stream.sizeExceeded) throw refusal(552, 'Message too large')
    const { text = '' } = await PostalMime.parse(bytes)
    const links = text.match(/https?:\/\//g) ?? []
    if (links.length > MOST_LINKS) throw refusal(554, '5.7.1 Looks like spam')

    const from = envelope.mailFrom ? envelope.mailFrom.address : ''
    const to = envelope.rcptTo.map(({ address }) => address)
    const mail = { id: ++lastId, at: Date.now(), from, to, bytes }
    keep(mail)
    const bounces = to.filter((one) => isAt(domains.moved, one)).map((one) => bounceOf(one, mail))
    inboxes.set(from.toLowerCase(), [...(inboxes.get(from.toLowerCase()) ?? []), ...bounces])
    if (!to.some((address) => isAt(domains.silent, address))) return
    const connections = servers.flatMap((server) => [...server.connections])
    connections.find((one) => one.id === session)?.close()
  }

  const options: SMTPServerOptions = {
    key,
    cert,
    size: MOST_BYTES,
    disableReverseLookup: true,
    closeTimeout: 100,
    onAuth({ username = '', password }, _session, answer) {
      const code = (password ?? '').replaceAll(/\s/g, '')
      const isUsed = isAt(domains.lockedOut, username) && firstCodes.get(username) === code
      if (!firstCodes.has(username)) firstCodes.set(username, code)
      // As the usual providers make them.
      if (isUsed || !/^[a-z\d]{16}$/i.test(code)) answer(refusal(535, 'Login fail'))
      else answer(null, { user: username })
    },
    onRcptTo({ address }, _session, answer) {
      answer(isAt(domains.unknown, address) ? refusal(550, '5.1.1 User unknown') : null)
    },
    onData(stream, session, answer) {
      take(stream, session).then(() => answer(null, 'OK'), answer)
    },
  }
  const servers = [new SMTPServer({ ...options, secure: true }), new SMTPServer(options)]
  for (const server of servers) server.on('error', () => {})
  const inboxServer = createInboxServer({ key, cert }, inboxes)
  const [secure, plain] = await Promise.all(servers.map(({ server }) => listen(server)))
  const ports = new Map([
    [465, secure],
    [587, plain],
    [995, await listen(inboxServer)],
  ])

  return {
    route: (async (_, port) => ({
      host: '127.0.0.1',
      port: ports.get(port)!,
      tls: { ca: cert, servername: 'localhost' },
    })) satisfies Route,
    close() {
      inboxServer.close()
      for (const server of servers) server.close()
    },
  }
}

export type MailSink = Awaited<ReturnType<typeof startMailSink>>
