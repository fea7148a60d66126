export { register, unregisterAll } from './global-shortcuts'
export { showBadge } from './launcher-badge'
export { notify } from './notices'
export { SystemTray } from './tray'
