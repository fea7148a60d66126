import { type ClientCommand, clientCommands, keysOf } from '@/web/model/client/client-commands'
import { shortcutText } from '@/web/model/client/client-settings'
import type { ShellBridge } from '@/web/model/client/desktop-bridges'
import type { SectionKey } from '@/web/model/client/desktop-preferences'
import type { ShellFrame } from '@/web/model/client/desktop-state'
import { SECTIONS } from '@/web/model/client/sections'

export interface Command {
  id: string
  label: string
  hint: string
  /** Null opens the batch dialog. */
  run: ((client: ShellBridge) => Promise<unknown>) | null
}

export const keys = (command: ClientCommand) => keysOf(command, navigator.platform)

const runs: Record<Exclude<ClientCommand, 'openPalette'>, Command['run']> = {
  newConversation: (client) => client.newConversation(),
  openBatch: null,
}
const ownCommands = (Object.keys(runs) as (keyof typeof runs)[]).map((id): Command => ({
  id,
  label: clientCommands[id].label,
  hint: keys(id),
  run: runs[id],
}))

const sections = Object.keys(SECTIONS) as SectionKey[]

/** The frame shows applications beside the conversations, so they are no section of their own. */
const frameSections = sections.filter((section) => section !== 'applications')

const sectionCommands = frameSections.map((section): Command => ({
  id: section,
  label: SECTIONS[section].title,
  hint: shortcutText(navigator.platform, String(sections.indexOf(section) + 1)),
  run: (client) => client.section(section),
}))

/** What the palette offers for a search. */
export function findCommands({ tasks }: Pick<ShellFrame, 'tasks'>, search: string): Command[] {
  const all: Command[] = [
    ...ownCommands,
    ...sectionCommands,
    ...tasks
      .filter(({ archived }) => !archived)
      .map(({ id, title, kind }) => ({
        id,
        label: title,
        hint: kind === 'application' ? '投递任务' : '对话',
        run: (client: ShellBridge) => client.task(id),
      })),
  ]
  return all.filter(({ label }) => label.toLowerCase().includes(search.trim().toLowerCase()))
}
