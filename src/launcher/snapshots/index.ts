export { createAgentSource } from './source'
