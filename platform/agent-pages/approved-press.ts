import type { Sent } from './outgoing'

/** One press of an agent that its user has approved, with all that follows from it. */
export class ApprovedPress {
  isPressed = false
  /** Another document has come since. */
  hasLeft = false
  /** Whether the page has sent the application since; without that none has gone out. */
  sent: Sent = 'no'

  constructor(
    private readonly onSent: () => void,
    /** What the page hasn't sent by now it doesn't send any more. */
    readonly end: () => Promise<Sent>,
  ) {}

  noteSent(sent: Sent): void {
    if (!this.isPressed || (sent !== 'yes' && this.sent !== 'no')) return
    if (this.sent === 'no' && sent !== 'no') this.onSent()
    this.sent = sent
  }
}
