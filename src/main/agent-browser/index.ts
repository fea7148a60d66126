export { type AgentBrowserParts, createAgentBrowser } from './agent-browser'
export type { AgentRequest, AgentRun, RouterParts } from './command-router'
