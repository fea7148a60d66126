import { shortcutText } from './client-settings'

interface Named {
  label: string
  key: string
  shift?: boolean
}

/** What the desktop client does at a key, as its menu, its palette and its buttons name it. */
const commands = {
  newConversation: { label: '新对话', key: 'N' },
  openBatch: { label: '批量投递', key: 'N', shift: true },
  openPalette: { label: '命令面板', key: 'K' },
} satisfies Record<string, Named>

export type ClientCommand = keyof typeof commands
export const clientCommands: Record<ClientCommand, Named> = commands
export const clientCommandNames = Object.keys(commands) as ClientCommand[]

/** As the user's computer writes it. */
export function keysOf(command: ClientCommand, platform: string): string {
  const { key, shift } = clientCommands[command]
  return shortcutText(platform, key, shift)
}
