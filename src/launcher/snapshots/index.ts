export { createAgentSource, type SnapshotSourceOptions } from './source'
