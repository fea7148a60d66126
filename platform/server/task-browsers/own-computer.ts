import { hostname, networkInterfaces } from 'node:os'

/** All by which a page may call this computer, however it writes its numbers. */
function ownNames(): string[] {
  const addresses = Object.values(networkInterfaces()).flatMap((all) => all ?? [])
  const numbers = addresses.map(({ address }) => address)
  const names = [
    'localhost',
    '*.localhost',
    hostname(),
    '127.*',
    '0.0.0.0',
    '::',
    '::1',
    '::ffff:*',
  ]
  return [...new Set([...names, ...numbers])]
}

/**
 * A page may lead an agent's browser to whatever else runs on this computer, by a link as by a redirect, and
 * the agent would read it. None of that is found there but the `sites`, each with its port; where those aren't
 * named, all is but this server itself.
 */
export function withoutOwnComputer(server: string, sites: readonly string[] | undefined): string {
  const port = new URL(server).port
  const closed = ownNames().map((name) => `MAP ${name}${sites ? '' : `:${port}`} ~NOTFOUND`)
  const open = (sites ?? []).map((site) => `MAP ${site} ${site}`)
  return `--host-resolver-rules=${[...open, ...closed].join()}`
}
