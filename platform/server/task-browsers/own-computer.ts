import { createLeading, ownNames } from '@/platform/agent-pages'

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

/** The same for documents, by whatever name: anybody's domain may lead here. */
export const createOpening =
  (server: () => string, sites: readonly string[] | undefined) =>
  async (url: string): Promise<boolean> => {
    const mayLead = createLeading({ servers: [server()], sites: sites ?? [] })
    return mayLead(sites ? '' : server(), url)
  }
