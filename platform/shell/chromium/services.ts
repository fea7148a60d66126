import type { BridgeCall } from '@/platform/shell/port'
import type { Relayed } from './loopback'

/** A key press as the protocol sends it. */
export interface StrayKey {
  key: string
  code: string
  windowsVirtualKeyCode: number
  modifiers: number
}

/** What pages need of the shell around them. */
export interface Services {
  readonly userAgent: { text: string; changed: boolean }
  /** The client's own schemes that pages of this partition can reach. */
  schemesOf(partition: string): string[]
  /** Where a request to such a scheme really goes. */
  redirect(request: Relayed, headers: Record<string, string>): { url: string; headers: unknown }
  answer(bridge: string, call: BridgeCall): unknown
  shortcutKeys(): string[]
  onShortcut(keys: string): void
  /** Gives a key to the page that it was meant for. */
  passKey(page: string | null | undefined, key: StrayKey): void
}
