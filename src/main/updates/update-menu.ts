import type { ApplicationMenu, MenuItem } from '@/platform/shell'
import type { WorkbenchUpdateState } from './update-states'
import type { WorkbenchUpdater } from './workbench-updater'

const CHECK = 'check-updates'
const RESTART = 'restart-workbench'

/** The menu's entries for updates, until `showInMenu` says otherwise. */
export const updateEntries = (
  includesAgent: boolean,
  updater: () => Pick<WorkbenchUpdater, 'manual' | 'offer'> | null,
): MenuItem[] => [
  { id: CHECK, label: '检查更新…', click: () => void updater()?.manual() },
  {
    id: RESTART,
    label: includesAgent ? '重启启用更新…' : '重启启用新界面…',
    visible: false,
    click: () => void updater()?.offer(true),
  },
]

export function showInMenu(menu: ApplicationMenu, { status }: WorkbenchUpdateState): void {
  const [check, restart] = [menu.item(CHECK), menu.item(RESTART)]
  const isChecking = status === 'checking'
  if (check) {
    check.enabled = !isChecking
    check.label = isChecking ? '正在检查更新…' : '检查更新…'
  }
  if (restart) restart.visible = status === 'ready'
}
