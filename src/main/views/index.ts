export { applicationMenu } from './application-menu'
export { createBringBack } from './bring-back'
export { linkTarget, openInSystem } from './link-target'
export { createMainWindow, showWindow } from './main-window'
export {
  chatUrlOf,
  createChatView,
  createWorkbenchView,
  WORKBENCH_PARTITION,
} from './workbench-views'
