export { createMemoryShell, type MemoryShell, type MemoryShellOptions } from './shell'
export { MemoryPage, MemoryView } from './page'
export { MemoryPartition } from './partition'
export { MemoryWindow } from './window'
