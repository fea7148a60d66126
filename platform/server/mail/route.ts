import type { ConnectionOptions } from 'node:tls'

/** How a server is reached. */
interface Reach {
  host: string
  port: number
  tls?: ConnectionOptions
}
/** Leads to the servers of the world, or to the one that stands for them all. */
export type Route = (host: string, port: number) => Promise<Reach>
