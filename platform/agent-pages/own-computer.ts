import { lookup } from 'node:dns/promises'
import { hostname, networkInterfaces } from 'node:os'
import { setTimeout as sleep } from 'node:timers/promises'

const FOUND_WITHIN = 2000

/** All by which a page may call this computer, however it writes its numbers. */
export function ownNames(): string[] {
  const addresses = Object.values(networkInterfaces()).flatMap((all) => all ?? [])
  const numbers = addresses.map(({ address }) => address)
  const names = [
    ...['localhost', '*.localhost', hostname()].flatMap((name) => [name, `${name}.`]),
    '127.*',
    '0.0.0.0',
    '::',
    '::1',
    '::ffff:*',
  ]
  return [...new Set([...names, ...numbers])]
}

const isCalled = (host: string) => (name: string) =>
  name.startsWith('*')
    ? host.endsWith(name.slice(1))
    : name.endsWith('*')
      ? host.startsWith(name.slice(0, -1))
      : host === name.toLowerCase()

/** Also by a name that only leads there; one that nobody knows leads nowhere. */
async function isOwnComputer(url: string): Promise<boolean> {
  if (!URL.canParse(url)) return false
  const host = new URL(url).hostname.replaceAll(/^\[|\]$|\.$/g, '')
  const names = ownNames()
  if (names.some(isCalled(host))) return true
  const found = lookup(host, { all: true }).catch(() => [])
  const addresses = await Promise.race([found, sleep(FOUND_WITHIN, [], { ref: false })])
  return addresses.some(({ address }) => names.some(isCalled(address)))
}

const portOf = ({ port, protocol }: URL) => port || (protocol === 'https:' ? '443' : '80')

interface OwnComputer {
  /** Addresses of the product's own servers, which no page may open. */
  servers: readonly string[]
  /** Sites here that any page may open, as in 127.0.0.1:8080. */
  sites: readonly string[]
  isOwn?: (url: string) => Promise<boolean>
}

/** Whether what stands at `from` may lead to the address. */
export type MayLead = (from: string, to: string) => Promise<boolean>

/**
 * Whatever else runs on this computer trusts who asks from here, and an agent would read it. So only what is
 * of this computer itself leads to it, as recruiting sites of tests do, and nothing to the product's servers.
 */
export function createLeading({ servers, sites, isOwn = isOwnComputer }: OwnComputer): MayLead {
  return async (from, to) => {
    if (!(await isOwn(to))) return true
    const url = new URL(to)
    const ports = await Promise.all(
      servers.map(async (server) => (await isOwn(server)) && portOf(new URL(server))),
    )
    if (ports.includes(portOf(url))) return false
    return sites.includes(url.host) || isOwn(from)
  }
}
