import type { ServerParts } from '@/platform/server/parts'
import { askServer } from '@/platform/server/task-agent/ask-server'
import type { AgentCommand } from '@/web/model/agent-commands'
import { agentRequest } from '@/web/model/agent-requests'
import { assertAgentAction } from '@/web/model/agent-roles'

/** One turn of the assistant. */
export interface CoachTurn {
  sessionId: string
  epoch: string
  /** Its login for the model and the server. */
  token: string
}

/** Carries out what the assistant wants done outside its own process. */
export function createCoachCommands({ address }: Pick<ServerParts, 'address'>) {
  function callTool({ sessionId: id, token }: CoachTurn, { name, args }: AgentCommand) {
    const asking = { id, kind: 'conversation', serverTask: false, profileId: null } as const
    return askServer(address(), token, agentRequest('tools.invoke', asking, { name, args }))
  }

  return {
    async carryOut(turn: CoachTurn, command: AgentCommand): Promise<unknown> {
      assertAgentAction('conversation', command.action)
      switch (command.action) {
        case 'coach_tool':
          return callTool(turn, command)
        default:
          throw new Error('不支持这项操作')
      }
    },
  }
}
