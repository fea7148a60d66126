export { register, unregisterAll } from './global-shortcuts'
export { showBadge } from './launcher-badge'
export { SystemTray } from './tray'
