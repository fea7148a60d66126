import type { MenuItem } from '@/platform/shell'
import { clientCommandNames, clientCommands } from '@/web/model/client/client-commands'
import { SectionKey } from '@/web/model/client/desktop-preferences'
import { SECTIONS } from '@/web/model/client/sections'
import type { MenuCommands } from './menu-commands'

const editing: MenuItem = {
  label: '编辑',
  items: [
    { role: 'undo' },
    { role: 'redo' },
    { separator: true },
    { role: 'cut' },
    { role: 'copy' },
    { role: 'paste' },
    { role: 'selectAll' },
  ],
}

function fileEntries({ openSection, ...commands }: MenuCommands) {
  const entry = (label: string, keys: string, click: () => void): MenuItem => ({
    label,
    shortcut: `CommandOrControl+${keys}`,
    click,
  })
  return [
    ...clientCommandNames.flatMap((name) => {
      const { label, key, shift } = clientCommands[name]
      const run = commands[name]
      return run ? [entry(label, shift ? `Shift+${key}` : key, run)] : []
    }),
    { separator: true } as const,
    ...SectionKey.options.map((key, at) =>
      entry(SECTIONS[key].title, String(at + 1), () => openSection(key)),
    ),
    entry('设置', ',', () => openSection('settings')),
  ]
}

/** On macOS the application's own menu comes first and is named after it. */
export function applicationMenu(
  appName: string,
  platform: NodeJS.Platform,
  commands: MenuCommands,
  /** The entries that look for updates and bring them in. */
  updates: readonly MenuItem[],
): MenuItem[] {
  const file = fileEntries(commands)
  const quit: MenuItem = { label: '退出岚舟', click: commands.quit }
  return platform === 'darwin'
    ? [
        {
          label: appName,
          items: [
            { role: 'about' },
            ...updates,
            { separator: true },
            { role: 'hide' },
            { role: 'hideOthers' },
            { separator: true },
            quit,
          ],
        },
        { label: '文件', items: file },
        editing,
        { label: '窗口', items: [{ role: 'minimise' }, { role: 'zoom' }, { role: 'fullScreen' }] },
      ]
    : [
        { label: '文件', items: [...file, { separator: true }, ...updates, quit] },
        editing,
        {
          label: '窗口',
          items: [{ role: 'minimise' }, { role: 'close' }, { role: 'fullScreen' }],
        },
      ]
}
