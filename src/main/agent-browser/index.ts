export { createAgentBrowser } from './agent-browser'
export type { AgentRun, RouterParts } from './command-router'
