import { createPost } from './post'
import type { Route } from './route'
import type { KeptMail, MailSink } from './sink'

const MOST_KEPT = 200

const toTheWorld: Route = async (host, port) => ({ host, port })

/** Sends e-mails, or keeps on this computer what would have gone out. */
export function createMail(sendsForReal = false) {
  let sink: Promise<MailSink> | undefined
  let kept: KeptMail[] = []
  const keep = (mail: KeptMail) => void (kept = [mail, ...kept].slice(0, MOST_KEPT))
  const toTheSink: Route = async (host, port) => {
    sink ??= import('./sink').then(({ startMailSink }) => startMailSink(keep))
    return (await sink).route(host, port)
  }

  return {
    ...createPost(sendsForReal ? toTheWorld : toTheSink),
    sendsForReal,
    /** What would have gone out, newest first. */
    kept: () => kept,
    close: async () => (await sink)?.close(),
  }
}

export type Mail = ReturnType<typeof createMail>
