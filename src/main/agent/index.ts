export { type Agent, type AgentDuties, createAgent } from './agent'
export type { AgentSource } from './agent-source'
export type { CommandRequest } from './command-queue'
export { hasLibraries, packagedAgent, startProcess, workspaceAgent } from './worker-process'
