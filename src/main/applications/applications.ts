import type { RouterParts } from '@/src/main/agent-browser'
import { type AgentApiParts, createAgentApi } from './agent-api'
import { type AppliedParts, createRecordSucceeded } from './applied'
import { createNameAfterPage, type NamingParts } from './name-after-page'
import { type ConfirmationParts, createRespondConfirmation } from './respond-confirmation'
import { createStartApplication, type StartParts } from './start-application'
import { type BatchParts, createStartBatch } from './start-batch'
import { createTaskHook, type TaskHookParts } from './task-hook'

export type ApplicationParts = StartParts &
  BatchParts &
  ConfirmationParts &
  AgentApiParts &
  TaskHookParts &
  NamingParts &
  AppliedParts

/** Applications from their start to the confirmed end, and what their agents do beyond their pages. */
export function createApplications(parts: ApplicationParts) {
  const startApplication = createStartApplication(parts)
  const agentApi = createAgentApi(parts)
  const taskHook = createTaskHook(parts)
  const recordSucceeded = createRecordSucceeded(parts)
  const business: RouterParts['business'] = {
    startApplication,
    callAssistantTool: ({ name, args }, { task }) =>
      agentApi({ action: 'agent_api', op: 'tools.invoke', name, args }, task),
    callServer: (command, { task }) => agentApi(command, task),
    noteOnTask: (command, { task }) => taskHook(task, command),
  }
  return {
    startApplication,
    startBatch: createStartBatch(parts),
    respondConfirmation: createRespondConfirmation(parts, recordSucceeded),
    recordSucceeded,
    business,
    nameAfterPage: createNameAfterPage(parts),
  }
}
export type Applications = ReturnType<typeof createApplications>
