/** Which agent program runs, and what there is to fall back to when it does not come up. */
export interface AgentSource {
  /** Newer agents may have been downloaded. */
  readonly enabled: boolean
  /** "bundled" for the installer's own agent without a release of its own. */
  readonly version: string
  /** Of the main process's own code that came with the agent. */
  readonly shellVersion: string
  /** Marks the agent as starting and answers its folder. */
  beginBoot(): string | Promise<string>
  confirmBoot(): void
  /** Gives the agent up; false when there is no other one. */
  rollback(): boolean | Promise<boolean>
  /** Switches to a download that was made for this main process; true when there was one. */
  activatePending(shellVersion: string): boolean | Promise<boolean>
}

/** The installer's own agent, always. */
export function installedAgent(folder: string): AgentSource {
  return {
    enabled: false,
    version: 'bundled',
    shellVersion: '',
    beginBoot: () => folder,
    confirmBoot: () => {},
    rollback: () => false,
    activatePending: () => false,
  }
}
