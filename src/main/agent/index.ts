export { type Agent, createAgent } from './agent'
export { hasLibraries, packagedAgent, startProcess, workspaceAgent } from './worker-process'
