export { createMemoryShell, type MemoryShellOptions } from './shell'
export { MemoryPage } from './page'
