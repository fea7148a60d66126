export { applicationMenu } from './application-menu'
export { createBrowserKeys } from './browser-keys'
export { createBringBack } from './bring-back'
export { linkTarget, openInSystem } from './link-target'
export { createMenuCommands, type MenuCommands } from './menu-commands'
export { createMainWindow, showWindow } from './main-window'
export { createOpenWorkbench } from './open-workbench'
export {
  chatUrlOf,
  createChatView,
  createWorkbenchView,
  WORKBENCH_PARTITION,
} from './workbench-views'
