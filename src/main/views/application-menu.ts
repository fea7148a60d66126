import type { MenuItem } from '@/platform/shell'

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

/** On macOS the application's own menu comes first and is named after it. */
export function applicationMenu(
  appName: string,
  platform: NodeJS.Platform,
  /** The entries that look for updates and bring them in. */
  updates: readonly MenuItem[],
): MenuItem[] {
  const quit: MenuItem = { role: 'quit', label: '退出岚舟' }
  return platform === 'darwin'
    ? [
        { label: appName, items: [...updates, { separator: true }, { role: 'hide' }, quit] },
        editing,
        { label: '窗口', items: [{ role: 'minimise' }, { role: 'fullScreen' }] },
      ]
    : [
        { label: '文件', items: [...updates, quit] },
        editing,
        {
          label: '窗口',
          items: [{ role: 'minimise' }, { role: 'close' }, { role: 'fullScreen' }],
        },
      ]
}
