export { createShutdown } from './shutdown'
