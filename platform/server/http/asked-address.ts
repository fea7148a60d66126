import type { IncomingMessage } from 'node:http'

/** What a request asks for. Any page can send any line here, also one that is no address by itself. */
export const askedAddress = ({ url = '/' }: IncomingMessage): URL =>
  new URL(`http://server/${url.replace(/^\/+/, '')}`)
