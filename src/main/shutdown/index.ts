export { createShutdown, type ShutdownParts } from './shutdown'
