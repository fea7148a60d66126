/** A busy page tells of an input some time after it. */
const TOLD_WITHIN = 300

/** Whose hand was the last to do something in a page and its windows: what they send follows from that. */
export class LastHand {
  isUsers = false
  #agentsUntil = -Infinity

  /** An input of the agent's may still be on its way into the page. */
  get isAgentsNow(): boolean {
    return performance.now() < this.#agentsUntil
  }

  /** To look and to wait is to do nothing. */
  noteAgents(): void {
    this.isUsers = false
    this.#agentsUntil = performance.now() + TOLD_WITHIN
  }

  /** Answers false where a page has taken the agent's own input for its user's. */
  noteUsers(): boolean {
    this.isUsers = !this.isAgentsNow
    return this.isUsers
  }
}
