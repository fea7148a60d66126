import { WorkbenchReply } from '@/web/model/agents/agent-commands'
import type { AgentOperation, OperationInput } from '@/web/model/agents/agent-operations'
import { outcomeOf, type ToolOutcome, type ToolParts } from './tools'

const ANSWER_LENGTH = 24_000

const failure = (text: string): ToolOutcome => ({ text, isError: true })

function readReply(answer: unknown): ToolOutcome {
  const reply = WorkbenchReply.parse(answer)
  if ('unauthenticated' in reply) return failure('登录已过期，请用户重新登录')
  if ('refused' in reply) return failure('账户状态不允许这项操作')
  if ('unsupported' in reply) return failure('当前服务不支持这个工具，本轮不要再调用')
  if ('rejected' in reply) return failure(reply.rejected)
  const outcome = outcomeOf(reply.result)
  const { text } = outcome
  if (text.length <= ANSWER_LENGTH) return outcome
  return { text: `${text.slice(0, ANSWER_LENGTH)}\n（内容过长，其余部分已省略）` }
}

/** An operation of the application's agent on the server. */
export const callServer = async <Name extends AgentOperation>(
  { ask }: Pick<ToolParts, 'ask'>,
  op: Name,
  input: OperationInput<Name>,
): Promise<ToolOutcome> => readReply(await ask({ ...input, action: 'agent_api', op }))

/** A tool of the job assistant. */
export const callCoach = async (
  { ask }: Pick<ToolParts, 'ask'>,
  name: string,
  args: object,
): Promise<ToolOutcome> => readReply(await ask({ action: 'coach_tool', name, args }))
